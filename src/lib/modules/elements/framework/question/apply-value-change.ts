import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { EvalService } from '#lib/dynamic/expressions/eval.service';

/** Emits what to store for a new value. When the expression fails, the user's value stays. */
export function applyValueChange(
  { valueChange }: { valueChange: string | null },
  value: unknown,
  evalService: EvalService,
): Observable<unknown> {
  const stored = valueChange ? evalService.evaluate(valueChange, { __value__: value }) : null;
  return stored ?? of(value);
}
