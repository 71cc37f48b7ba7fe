import { Subject } from 'rxjs';
import { AnsweringWorker } from '../answering-worker';
import { diskLosses } from '../disk';
import type { Databases, SqlDatabase } from '../platform';
import { lockForTab, tryLockForTab } from '../tab-lock';
import type { Unlock } from '../tab-lock';
import { compileProgram } from './compile-program';
import { DATABASES_FOLDER, folderName, lockName } from './database-place';
import { EARLY_OPENING, LAST_DATABASE_SETTING, takeEarly } from './early-engine';
import { SqliteDatabase } from './sqlite-database';
import type { RequestRunner } from './sqlite-database';
import type { SqliteRequest } from './sqlite-messages';
import type { SqlAnswer, SqlRequest } from './sqlite-requests';

/** After it, nobody will ask for what was opened early. In milliseconds. */
const LONGEST_START = 30_000;

const DISK_FAILURE = /refuses access/;

interface Existence {
  name: string;
  exists: boolean;
}

interface OpenDatabase {
  database: SqlDatabase;
  answer: RequestRunner;
  reopen(): Promise<unknown>;
  close(): Promise<unknown>;
}

/** SQLite in a worker, each database in a folder of its own in the private files of this origin. */
export class SqliteDatabases implements Databases {
  /** Private windows of some browsers keep nothing, either. */
  obstacle: Databases['obstacle'] = null;
  readonly emptied = new Subject<string>();
  private readonly engine = new AnsweringWorker<SqliteRequest, SqlAnswer[]>(
    () =>
      takeEarly('worker') ??
      new Worker(new URL('./sqlite.worker', import.meta.url), { type: 'module' }),
    'The database engine could not be loaded',
  );
  private readonly known = new Set<string>();
  private readonly opened = new Map<string, Promise<OpenDatabase>>();
  /** How many requests each database is open for that was closed before them. */
  private readonly lateRequests = new Map<string, number>();
  private readonly turns = new Map<string, Promise<unknown>>();
  private openings = 0;
  private program: Promise<WebAssembly.Module> | null = null;
  private otherTabs: BroadcastChannel | null = null;

  /** Learns which databases exist, now and whenever another tab makes or removes one. */
  async load(): Promise<void> {
    if (!isSecureContext) {
      this.obstacle = 'needs_https';
      return;
    }
    if (typeof WebAssembly === 'undefined') {
      this.obstacle = 'needs_webassembly';
    }
    this.otherTabs = new BroadcastChannel(DATABASES_FOLDER);
    this.otherTabs.onmessage = ({ data }: MessageEvent<Existence>) => this.learn(data);
    diskLosses.subscribe(() => this.reopenAll());
    document.addEventListener('visibilitychange', () => {
      // The application may end without another word.
      if (document.hidden && this.opened.size > 0) {
        void this.engine.ask({ kind: 'rest' }).catch(() => null);
      }
    });
    setTimeout(() => this.takeEarlyDatabase(), LONGEST_START);
    try {
      for await (const folder of (await this.root()).keys()) {
        this.known.add(decodeURIComponent(folder));
      }
    } catch (error) {
      console.error('This window has no place for databases', error);
      this.obstacle = 'needs_ordinary_window';
    }
  }

  prepare(): void {
    if (isSecureContext) {
      this.engine.prepare();
      this.loadProgram()
        .then((program) => this.engine.ask({ kind: 'prepare', program }))
        // The opening tries again, and says what went wrong.
        .catch(() => null);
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
    this.lateRequests.delete(name);
    return (await this.openOnce(name)).database;
  }

  private async openOnce(name: string): Promise<OpenDatabase> {
    const opened = this.opened.get(name);
    if (opened) {
      return opened;
    }
    const opening = this.inTurn(name, () => this.openNow(name));
    this.opened.set(name, opening);
    try {
      return await opening;
    } catch (error) {
      if (this.opened.get(name) === opening) {
        this.opened.delete(name);
      }
      throw error;
    }
  }

  async tryOut<Result>(work: (database: SqlDatabase) => Promise<Result>): Promise<Result> {
    const opening = ++this.openings;
    const program = await this.loadProgram();
    await this.engine.ask({ kind: 'open', opening, folder: null, program });
    const database = new SqliteDatabase('', (requests) =>
      this.engine.ask({ kind: 'run', opening, requests }),
    );
    return work(database).finally(() => this.engine.ask({ kind: 'close', opening }));
  }

  closeAll(): Promise<unknown> {
    return Promise.all([...this.opened.keys()].map((name) => this.close(name)));
  }

  async remove(name: string): Promise<void> {
    await this.takeAway(name, (root) => root.removeEntry(folderName(name), { recursive: true }));
  }

  async putAside(name: string): Promise<string> {
    const { moveDatabase } = await import('./move-database');
    const asideName = `${name} ${new Date().toISOString()}`;
    await this.takeAway(name, (root) => moveDatabase(root, name, asideName));
    this.note({ name: asideName, exists: true });
    return asideName;
  }

  /** Works on the files of a database that nobody uses any more. */
  private async takeAway(
    name: string,
    work: (root: FileSystemDirectoryHandle) => Promise<void>,
  ): Promise<void> {
    const closed = this.close(name);
    this.note({ name, exists: false });
    try {
      await this.inTurn(name, async () => {
        await this.takeEarlyDatabase();
        await closed;
        await this.workAlone(name, work);
      });
    } catch (error) {
      this.note({ name, exists: true });
      throw error;
    }
  }

  private close(name: string): Promise<unknown> {
    const opened = this.opened.get(name);
    this.opened.delete(name);
    return this.inTurn(name, () =>
      Promise.resolve(
        opened?.then(
          ({ close }) => close(),
          () => null,
        ),
      ),
    );
  }

  private async openNow(name: string): Promise<OpenDatabase> {
    if (this.obstacle) {
      throw new Error(`No database can be kept here: ${this.obstacle}`);
    }
    const earlyUnlock = await this.takeEarlyDatabase(name);
    const unlock = earlyUnlock ?? (await lockForTab(lockName(name)));
    const opening = earlyUnlock ? EARLY_OPENING : ++this.openings;
    const folder = `${DATABASES_FOLDER}/${folderName(name)}`;
    const reopen = async () => {
      const program = await this.loadProgram();
      return this.engine.ask({ kind: 'open', opening, folder, program });
    };
    try {
      await reopen();
    } catch (error) {
      await unlock();
      throw error;
    }
    this.note({ name, exists: true });
    localStorage.setItem(LAST_DATABASE_SETTING, name);
    let isOpen = true;
    const answer: RequestRunner = async (requests) => {
      if (!isOpen) {
        return this.answerLate(name, requests);
      }
      const answers = await this.engine.ask({ kind: 'run', opening, requests });
      if (answers.some((each) => 'failure' in each && DISK_FAILURE.test(each.failure))) {
        void this.findLoss(name);
      }
      return answers;
    };
    const close = () => {
      isOpen = false;
      return this.engine.ask({ kind: 'close', opening }).finally(unlock);
    };
    return { database: new SqliteDatabase(name, answer), answer, reopen, close };
  }

  /** Who still has something to store when all is closed needs the database only for as long as that takes. */
  private async answerLate(name: string, requests: SqlRequest[]): Promise<SqlAnswer[]> {
    if (!this.exists(name)) {
      throw new Error(`The database ${name} is gone`);
    }
    const count = this.lateRequests.get(name) ?? 0;
    if (count > 0 || !this.opened.has(name)) {
      this.lateRequests.set(name, count + 1);
    }
    try {
      return await (await this.openOnce(name)).answer(requests);
    } finally {
      const others = (this.lateRequests.get(name) ?? 0) - 1;
      if (others > 0) {
        this.lateRequests.set(name, others);
      } else if (this.lateRequests.delete(name)) {
        void this.close(name);
      }
    }
  }

  /** What the page opened before the application was there. Another database than this one is closed. */
  private async takeEarlyDatabase(name?: string): Promise<Unlock | null> {
    const early = takeEarly('database');
    const unlock = await early?.unlock;
    if (!unlock || early?.name === name) {
      return unlock ?? null;
    }
    // One that could not be opened has nothing to close, and is no concern of those that are needed.
    await this.engine.ask({ kind: 'close', opening: EARLY_OPENING }).catch(() => null);
    await unlock();
    return null;
  }

  /** The open files may be gone with the disk: what is written there would be reported, and lost. */
  private reopenAll(): void {
    this.engine.stop('The browser has closed the files of the database');
    for (const [name, opened] of this.opened) {
      opened
        .then(async ({ reopen, database }) => {
          await reopen();
          const tables = await database.select('SELECT name FROM sqlite_schema LIMIT 1');
          if (tables.length === 0) {
            this.emptied.next(name);
          }
        })
        .catch((error) => console.error('A database could not be opened again', error));
    }
  }

  /** The disk refuses what was deleted, and what it has no room for. */
  private async findLoss(name: string): Promise<void> {
    try {
      await (await this.root()).getDirectoryHandle(folderName(name));
    } catch (error) {
      if (error instanceof DOMException && error.name === 'NotFoundError') {
        this.reopenAll();
      }
    }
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

  private async workAlone(
    name: string,
    work: (root: FileSystemDirectoryHandle) => Promise<void>,
  ): Promise<void> {
    const unlock = await tryLockForTab(lockName(name));
    if (!unlock) {
      throw new Error(`The database ${name} is open in another tab`);
    }
    try {
      await work(await this.root());
    } finally {
      unlock();
    }
  }

  /** Here and not in the worker, whose script arrives meanwhile. */
  private loadProgram(): Promise<WebAssembly.Module> {
    if (!this.program) {
      this.program =
        takeEarly('program') ?? compileProgram(new URL('sqlite3.wasm', document.baseURI).href);
      this.program.catch(() => (this.program = null));
    }
    return this.program;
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
    return files.getDirectoryHandle(DATABASES_FOLDER, { create: true });
  }
}
