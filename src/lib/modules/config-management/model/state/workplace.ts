import { Observable } from 'rxjs';
import type { TaskZone } from '#lib/shared/zone/follow-tasks';
import type { SqlDatabase } from '#platform';
import type { ConfigState } from './config-state';

/**
 * Where somebody works: in a project, and in a database of it. When another user signs in or another project opens, a
 * run that still goes on stays where it began. Whatever it does finds its workplace here, also after a wait.
 */
export class Workplace {
  private static readonly known = new WeakMap<object, Workplace>();
  /** Of the page on screen, and of each run that begins. */
  private static readonly present = new Workplace();

  private ownConfig!: ConfigState;
  /** Shared by all that begin before a database is open: the first one is theirs. */
  private opening: { database: SqlDatabase | null } = { database: null };
  private isApart = false;

  /** That of the run whose code is running, if there is one. */
  static get current(): Workplace {
    return getRunPlace() ?? this.present;
  }

  /** That of the run with this context. One about a form works where the form was opened. */
  static of(context: { formData?: object }): Workplace {
    const { formData = context } = context;
    const workplace = this.known.get(context) ?? this.known.get(formData) ?? this.present.copy();
    workplace.keepFor(context);
    return workplace;
  }

  /** Has whoever follows the stream hear it in his own workplace, although the run of another may cause it. */
  static hear<Value>(stream: Observable<Value>): Observable<Value> {
    return new Observable((listener) => {
      const own = getRunPlace();
      const tell = (callback: () => void) =>
        callIn(own ? new WorkplaceZone(own, getOuterZone()) : getOuterZone(), callback);
      return stream.subscribe({
        next: (value) => tell(() => listener.next(value)),
        error: (error) => tell(() => listener.error(error)),
        complete: () => tell(() => listener.complete()),
      });
    });
  }

  /** Runs what is no part of the run that causes it, such as the next page. */
  static leave<Result>(callback: () => Result): Result {
    return callIn(getOuterZone(), callback);
  }

  /** Those who begin from now on have no database until one is opened. */
  static leaveDatabase(): void {
    if (this.present.database) {
      this.present.opening = { database: null };
    }
  }

  /** A newer version of the same project counts for runs, too. */
  get config(): ConfigState {
    return this.isInOpenProject ? Workplace.present.ownConfig : this.ownConfig;
  }

  get database(): SqlDatabase | null {
    return this.opening.database;
  }

  /** Whether no other user has signed in since, and no other project has opened. */
  get isPresent(): boolean {
    return this.opensForAll && this.database?.name === Workplace.present.database?.name;
  }

  /** Whether all that begins later works in what is opened here. */
  get opensForAll(): boolean {
    return !this.isApart && this.isInOpenProject;
  }

  /** Likewise for this run, which has led its user away from there. */
  leaveDatabase(): void {
    Workplace.leaveDatabase();
    this.opening = Workplace.present.opening;
  }

  openProject(config: ConfigState): void {
    const { present } = Workplace;
    this.ownConfig = present.ownConfig = config;
    // What is still open is left when the project is there. Who has none must not get that of the next project.
    present.opening = { ...present.opening };
  }

  /** The same for a database, unless it is for this run only: others have opened theirs since. */
  openDatabase(database: SqlDatabase, isForAll = this.opensForAll): void {
    const { present } = Workplace;
    if (!isForAll) {
      if (this !== present) {
        this.opening = { database };
      }
      return;
    }
    if (present.database) {
      present.opening = { database };
    } else {
      present.opening.database = database;
    }
    this.opening = present.opening;
  }

  keepFor(owner: object): void {
    Workplace.known.set(owner, this);
  }

  copy(isApart = false): Workplace {
    return Object.assign(new Workplace(), this, { isApart });
  }

  /** Has the work find this workplace. Whoever waits for its results stays in his own. */
  follow<Value>(work: Observable<Value>): Observable<Value> {
    return Workplace.hear(
      new Observable((listener) =>
        callIn(new WorkplaceZone(this, getOuterZone()), () => work.subscribe(listener)),
      ),
    );
  }

  private get isInOpenProject(): boolean {
    return this.ownConfig.code === Workplace.present.ownConfig.code;
  }
}

/** Leads back into a workplace whatever was begun there and has waited. */
class WorkplaceZone implements TaskZone {
  constructor(
    readonly workplace: Workplace,
    readonly outer: TaskZone | null | undefined,
  ) {}

  run<Outcome>(callback: () => Outcome): Outcome {
    const work = () => callIn(this, callback);
    return this.outer ? this.outer.run(work) : work();
  }

  runGuarded<Outcome>(callback: () => Outcome): Outcome {
    const work = () => callIn(this, callback);
    return this.outer ? this.outer.runGuarded(work) : work();
  }

  expectMore(): void {
    this.outer?.expectMore();
  }
}

function getRunPlace(): Workplace | null {
  const { taskZone } = globalThis;
  return taskZone instanceof WorkplaceZone ? taskZone.workplace : null;
}

function getOuterZone(): TaskZone | null | undefined {
  const { taskZone } = globalThis;
  return taskZone instanceof WorkplaceZone ? taskZone.outer : taskZone;
}

function callIn<Result>(zone: TaskZone | null | undefined, callback: () => Result): Result {
  const { taskZone } = globalThis;
  globalThis.taskZone = zone;
  try {
    return callback();
  } finally {
    globalThis.taskZone = taskZone;
  }
}
