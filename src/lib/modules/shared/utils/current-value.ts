import { connect, delay, takeLast, takeUntil } from 'rxjs';
import type { MonoTypeOperatorFunction } from 'rxjs';

/** Emits the last value of a stream that ends, or the one that it has by now when it goes on. */
export function currentValue<Value>(): MonoTypeOperatorFunction<Value> {
  return connect((values) => values.pipe(takeUntil(values.pipe(delay(0))), takeLast(1)));
}
