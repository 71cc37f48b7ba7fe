import { debounceTime, lastValueFrom, take, timeout } from 'rxjs';
import type { Observable } from 'rxjs';
import { TIMERS } from '#lib/shared/timers';

/** The last value of the stream. One that never ends follows a value: the first that stays counts. */
export function readValue<Value>(values: Observable<Value>): Promise<Value | undefined> {
  const lasting = values.pipe(
    timeout({ first: TIMERS.longestSilence }),
    debounceTime(TIMERS.lastingValue),
    take(1),
  );
  return lastValueFrom(lasting, { defaultValue: undefined });
}
