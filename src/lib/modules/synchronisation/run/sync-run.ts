import type { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import { TIMERS } from '#lib/shared/timers';
import type { SqlDatabase } from '#platform';
import type { QueryService } from '#variant/actions/framework/http/query.service';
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
  /** Before the back end was asked for its documents. */
  readonly startedAt = Date.now();
  /** Whether the back end has given any table. */
  hasExchanged = false;
  /** The tables whose back end asks which fields this device knows. */
  readonly tablesWithFields = new Set<string>();
  /** The fields of each table that no document of the back end names. */
  readonly unnamedFields = new Map<string, string[]>();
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

  /**
   * Finds out what became of documents that have left. It can only be known until others change them, so this tries
   * a few times, also after a failure of the run.
   */
  async findOut(work: () => Promise<unknown>): Promise<void> {
    for (const pause of TIMERS.beforeLostAnswers) {
      await new Promise((resolve) => setTimeout(resolve, pause));
      if (this.parts.findChange()) {
        return;
      }
      try {
        await work();
        return;
      } catch (error) {
        console.warn('It is not known yet what became of sent documents', error);
      }
    }
  }

  /** The first failure is the one that counts. */
  fail(error: unknown): void {
    this.failure ??= { error };
  }

  /** Works on the items side by side, a few at a time. Answers, or fails, when all work has ended. */
  async forEach<Item>(
    items: Iterable<Item> | AsyncIterable<Item>,
    work: (item: Item) => Promise<unknown>,
  ): Promise<void> {
    const remaining = takeEach(items);
    const workOn = async () => {
      for await (const item of remaining) {
        this.check();
        await work(item);
      }
    };
    await this.all(Array.from({ length: AT_A_TIME }, workOn));
  }

  /** Answers what all works have answered when every one has ended, or fails then. */
  async all<Results extends unknown[]>(works: {
    [Index in keyof Results]: Promise<Results[Index]>;
  }): Promise<Results> {
    const results = await Promise.all(
      works.map((work) => work.catch((error: unknown) => this.fail(error))),
    );
    this.check();
    return results as Results;
  }
}

/** Several may take from it at a time. It ends for all of them when one fails. */
async function* takeEach<Item>(items: Iterable<Item> | AsyncIterable<Item>): AsyncGenerator<Item> {
  yield* items;
}
