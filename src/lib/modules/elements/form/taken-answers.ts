import type { FormGroup } from '@angular/forms';
import type { Context } from '#lib/config-forms/definitions/context';
import { findCaptures } from '#lib/storage/files/media-in-values';
import { saysTheSame } from '#lib/storage/store/known-document';

/** What runs know of the answers of a form: those of their beginning, and those that they force into it. */
export class TakenAnswers {
  private readonly ofRuns = new WeakMap<Context, Record<string, unknown>>();

  constructor(private readonly form: FormGroup) {}

  take(run: Context): void {
    // A run may begin others with the same context.
    if (!this.ofRuns.has(run)) {
      this.ofRuns.set(run, this.form.getRawValue());
    }
  }

  takeForced(run: Context, fieldKey: string): void {
    const [key] = fieldKey.split('.');
    Object.assign(this.ofRuns.get(run) ?? {}, { [key]: this.form.getRawValue()[key] });
  }

  /** Whether the run knows all that is in the form now. */
  areAllOf(run: Context): boolean {
    const taken = this.ofRuns.get(run);
    const answers = Object.entries(this.form.getRawValue());
    return !!taken && answers.every(([key, answer]) => isSame(taken[key], answer));
  }
}

/** Two captures may say the same, and be different pictures. */
function isSame(taken: unknown, answer: unknown): boolean {
  const [before, now] = [taken, answer].map(findCaptures);
  return saysTheSame(taken, answer) && now.every((capture, index) => capture === before[index]);
}
