import { AsyncSubject, Subject } from 'rxjs';

/** An open overlay. Its content injects it; whoever opened it holds it too. */
export class OverlayRef<Data = unknown, Result = unknown> {
  private readonly result = new AsyncSubject<Result | undefined>();

  /** Emits what the overlay was closed with, nothing when the user left it, then ends. */
  readonly closed = this.result.asObservable();

  /** The user presses Escape or goes back. Whoever listens closes the overlay; otherwise it does so itself. */
  readonly left = new Subject<void>();

  constructor(readonly data: Data) {}

  close(result?: Result): void {
    this.result.next(result);
    this.result.complete();
  }
}
