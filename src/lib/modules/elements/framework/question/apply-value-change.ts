import { catchError, defaultIfEmpty, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { EvalService } from '#lib/dynamic/expressions/eval.service';

/** Emits what to store for a new value: when the expression fails or gives nothing, what the user chose. */
export function applyValueChange(
  { valueChange }: { valueChange: string | null },
  value: unknown,
  evalService: EvalService,
): Observable<unknown> {
  const stored = valueChange ? evalService.evaluate(valueChange, { __value__: value }) : null;
  return (stored ?? of(value)).pipe(
    defaultIfEmpty(value),
    catchError((error: unknown) => {
      console.error(`The answer stays as it is, since ${valueChange} failed`, error);
      return of(value);
    }),
  );
}
