import { Subject, defer, takeLast, takeUntil, tap } from 'rxjs';
import type { MonoTypeOperatorFunction } from 'rxjs';

/** Emits what comes together with the first value, then ends: a value that is followed goes on for ever. */
export function presentValues<Value>(): MonoTypeOperatorFunction<Value> {
  return (values) =>
    defer(() => {
      const end = new Subject<void>();
      let timer: ReturnType<typeof setTimeout> | undefined;
      return values.pipe(
        tap({
          next: () => (timer ??= setTimeout(() => end.next())),
          // It would have the page checked for nothing.
          finalize: () => clearTimeout(timer),
        }),
        takeUntil(end),
      );
    });
}

/** Emits the last value of a stream that ends, or the one that it has by now when it goes on. */
export function currentValue<Value>(): MonoTypeOperatorFunction<Value> {
  return (values) => values.pipe(presentValues(), takeLast(1));
}
