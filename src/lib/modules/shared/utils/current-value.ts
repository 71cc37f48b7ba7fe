import { Subject, defer, takeLast, takeUntil, tap } from 'rxjs';
import type { MonoTypeOperatorFunction } from 'rxjs';

/** Emits what comes together with the first value, then ends: a value that is followed goes on for ever. */
export function presentValues<Value>(): MonoTypeOperatorFunction<Value> {
  return (values) =>
    defer(() => {
      const end = new Subject<void>();
      return values.pipe(
        tap(() => setTimeout(() => end.next())),
        takeUntil(end),
      );
    });
}

/** Emits the last value of a stream that ends, or the one that it has by now when it goes on. */
export function currentValue<Value>(): MonoTypeOperatorFunction<Value> {
  return (values) => values.pipe(presentValues(), takeLast(1));
}
