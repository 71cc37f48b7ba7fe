import type { Databases, SqlDatabase } from '../platform';
import { lockForTab, tryLockForTab } from '../tab-lock';
import { SqliteDatabase } from './sqlite-database';
import { SqliteEngine } from './sqlite-engine';

const ROOT = 'databases';

interface Existence {
  name: string;
  exists: boolean;
}

interface OpenDatabase {
  database: SqlDatabase;
  /** Closes it in the turn that the caller has. */
  close(): Promise<void>;
}

/** SQLite in a worker, each database in a folder of its own in the private files of this origin. */
export class SqliteDatabases implements Databases {
  private readonly engine = new SqliteEngine();
  private readonly known = new Set<string>();
  private readonly opened = new Map<string, Promise<OpenDatabase>>();
  private readonly turns = new Map<string, Promise<unknown>>();
  private openings = 0;
  private otherTabs: BroadcastChannel | null = null;

  /** Learns which databases exist, now and whenever another tab makes or removes one. */
  async load(): Promise<void> {
    if (!isSecureContext) {
      return;
    }
    this.otherTabs = new BroadcastChannel(ROOT);
    this.otherTabs.onmessage = ({ data }: MessageEvent<Existence>) => this.learn(data);
    for await (const folder of (await this.root()).keys()) {
      this.known.add(decodeURIComponent(folder));
    }
  }

  exists(name: string): boolean {
    return this.known.has(name);
  }

  names(): string[] {
    return [...this.known];
  }

  /** A database that is open already is given again. */
  async open(name: string): Promise<SqlDatabase> {
    let opening = this.opened.get(name);
    if (!opening) {
      opening = this.inTurn(name, () => this.openNow(name));
      this.opened.set(name, opening);
      opening.catch(() => this.opened.delete(name));
    }
    return (await opening).database;
  }

  async remove(name: string): Promise<void> {
    const opened = this.opened.get(name);
    this.opened.delete(name);
    this.note({ name, exists: false });
    try {
      await this.inTurn(name, async () => {
        await (await opened)?.close();
        await this.removeNow(name);
      });
    } catch (error) {
      this.note({ name, exists: true });
      throw error;
    }
  }

  private async openNow(name: string): Promise<OpenDatabase> {
    if (!isSecureContext) {
      throw new Error(
        `Databases can only be kept at an address that begins with https, not at ${origin}`,
      );
    }
    // Without this the browser may drop the data when its disk runs full. It need not be answered.
    void navigator.storage.persist();
    const unlock = await lockForTab(lockName(name));
    const opening = ++this.openings;
    const folder = `${ROOT}/${folderName(name)}`;
    try {
      const engineUrl = new URL('sqlite3.wasm', document.baseURI).href;
      await this.engine.ask({ kind: 'open', opening, folder, engineUrl });
    } catch (error) {
      unlock();
      throw error;
    }
    this.note({ name, exists: true });
    const close = async () => {
      await this.engine.ask({ kind: 'close', opening });
      await unlock();
    };
    const database = new SqliteDatabase(name, {
      run: (statements, isTransaction) =>
        this.engine.ask({ kind: 'run', opening, statements, isTransaction }),
      close: () => {
        this.opened.delete(name);
        return this.inTurn(name, close);
      },
    });
    return { database, close };
  }

  private note(existence: Existence): void {
    this.learn(existence);
    this.otherTabs?.postMessage(existence);
  }

  private learn({ name, exists }: Existence): void {
    if (exists) {
      this.known.add(name);
    } else {
      this.known.delete(name);
    }
  }

  private async removeNow(name: string): Promise<void> {
    const unlock = await tryLockForTab(lockName(name));
    if (!unlock) {
      throw new Error(`The database ${name} is open in another tab`);
    }
    try {
      await (await this.root()).removeEntry(folderName(name), { recursive: true });
    } finally {
      unlock();
    }
  }

  /** Opening, closing and removing the same database wait for each other. */
  private inTurn<T>(name: string, work: () => Promise<T>): Promise<T> {
    const previous = this.turns.get(name) ?? Promise.resolve();
    const turn = previous.then(work, work);
    this.turns.set(name, turn);
    return turn;
  }

  private async root(): Promise<FileSystemDirectoryHandle> {
    const files = await navigator.storage.getDirectory();
    return files.getDirectoryHandle(ROOT, { create: true });
  }
}

function lockName(name: string): string {
  return `database ${name}`;
}

function folderName(name: string): string {
  return encodeURIComponent(name);
}
