import { connect, delay, takeLast, takeUntil } from 'rxjs';
import type { MonoTypeOperatorFunction } from 'rxjs';

/** Emits what comes together with the first value, then ends: a value that is followed goes on for ever. */
export function presentValues<Value>(): MonoTypeOperatorFunction<Value> {
  return connect((values) => values.pipe(takeUntil(values.pipe(delay(0)))));
}

/** Emits the last value of a stream that ends, or the one that it has by now when it goes on. */
export function currentValue<Value>(): MonoTypeOperatorFunction<Value> {
  return (values) => values.pipe(presentValues(), takeLast(1));
}
