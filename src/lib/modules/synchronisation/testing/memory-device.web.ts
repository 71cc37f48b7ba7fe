import { platform } from '#platform';
import type { SqlDatabase } from '#platform';
import { TestDatabases } from '../../../../platform/testing/test-databases';
import { TestPlatform } from '../../../../platform/testing/test-platform';
import { eraseFiles } from './device-files';
import type { DeviceSettings } from './device-program';
import { HeadlessDevice } from './headless-device.web';

/** A headless device in Node. Its databases are real ones, in memory, and outlast the application. */
export class MemoryDevice extends HeadlessDevice {
  private databases = new TestDatabases();
  private endLife = () => {};

  override async start(settings: DeviceSettings): Promise<void> {
    let isOver = false;
    this.endLife = () => (isOver = true);
    let queue = Promise.resolve();
    const whileAlive = async <Answer>(work: () => Promise<Answer>): Promise<Answer> => {
      // As a real one does, it works on one thing after the other, and others go on meanwhile.
      queue = queue.then(() => new Promise((resolve) => setTimeout(resolve, 2)));
      await queue;
      const answer = isOver ? null : await work();
      return isOver ? new Promise(() => {}) : (answer as Answer);
    };
    new TestPlatform().reset();
    platform.databases.open = async (name): Promise<SqlDatabase> => {
      const database = await this.databases.open(name);
      return {
        name,
        select: (...query) => whileAlive(() => database.select(...query)),
        run: (...statement) => whileAlive(() => database.run(...statement)),
        transaction: (statements) => whileAlive(() => database.transaction(statements)),
      };
    };
    await super.start(settings);
  }

  /** Ends the application in the midst of its work: from now on it neither reads nor writes anything. */
  kill(): void {
    this.endLife();
  }

  /** Makes a new device of it. */
  async erase(): Promise<void> {
    eraseFiles();
    // The first one loads the engine, which takes a while.
    await this.databases.tryOut(() => Promise.resolve());
    await Promise.all(this.databases.names().map((name) => this.databases.remove(name)));
  }
}
