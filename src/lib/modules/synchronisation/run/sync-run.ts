import type { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import type { SqlDatabase } from '#platform';
import type { QueryService } from '#variant/actions/http/query.service';
import type { Addresses } from './addresses';

/** How many documents or files a synchronisation works on at a time: a phone fails with a thousand. */
const AT_A_TIME = 6;

/** What belongs to one synchronisation, from the press to its report. */
export interface RunParts {
  sync: Synchronization;
  /** The client with the credentials of the run. */
  query: QueryService;
  addresses: Addresses;
  /** The database of the run. It stays the same when another one is opened. */
  database: SqlDatabase | null;
  /** Says why the run must end when the user, the project or the database has changed. */
  findChange(): string | undefined;
}

/** One synchronisation. After a failure it begins nothing new, and lets end what is under way. */
export class SyncRun {
  readonly sync: Synchronization;
  readonly query: QueryService;
  readonly addresses: Addresses;
  /** Whether the back end has given any table. */
  hasExchanged = false;
  private failure: { error: unknown } | null = null;

  constructor(private readonly parts: RunParts) {
    this.sync = parts.sync;
    this.query = parts.query;
    this.addresses = parts.addresses;
  }

  get database(): SqlDatabase {
    if (!this.parts.database) {
      throw new Error('Database is not instanciated');
    }
    return this.parts.database;
  }

  /** Fails when nothing new may begin. */
  check(): void {
    if (this.failure) {
      throw this.failure.error;
    }
    this.checkOwner();
  }

  /** Fails when the application belongs to another user or project by now. */
  checkOwner(): void {
    const change = this.parts.findChange();
    if (change) {
      this.fail(new Error(change));
      throw new Error(change);
    }
  }

  /** The first failure is the one that counts. */
  fail(error: unknown): void {
    this.failure ??= { error };
  }

  /** Works on the items side by side, a few at a time. Answers, or fails, when all work has ended. */
  async forEach<Item>(
    items: Iterable<Item>,
    work: (item: Item) => Promise<unknown>,
  ): Promise<void> {
    const remaining = items[Symbol.iterator]();
    const workOn = async () => {
      for (let next = remaining.next(); !next.done; next = remaining.next()) {
        this.check();
        await work(next.value);
      }
    };
    await this.all(Array.from({ length: AT_A_TIME }, workOn));
  }

  /** Answers, or fails, when every work has ended. */
  async all(works: Promise<unknown>[]): Promise<void> {
    await Promise.all(works.map((work) => work.catch((error: unknown) => this.fail(error))));
    this.check();
  }
}
