import { from, of } from 'rxjs';
import type { Observable } from 'rxjs';

/** A class that a kind needs to be shown or to run. It comes with the first page that names the kind. */
export class ClassOnDemand<Type> {
  /** Undefined until it has come. */
  type?: Type;
  private arrival?: Promise<Type>;

  constructor(private readonly fetchType: () => Promise<Type>) {}

  /** Fetches the class, unless it is there or on its way. After a failure the next call tries again. */
  load(): Promise<Type> {
    this.arrival ??= this.fetchType().then(
      (type) => (this.type = type),
      (error: unknown) => {
        this.arrival = undefined;
        throw error;
      },
    );
    return this.arrival;
  }

  /** Emits the class, in the same turn if it is there, then ends. */
  get(): Observable<Type> {
    return this.type === undefined ? from(this.load()) : of(this.type);
  }
}
