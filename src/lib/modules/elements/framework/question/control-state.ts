import type { SubmittableControl } from '#lib/shared/utils/mark-form-group-submitted';

/** What a control looked like when it was last asked for. */
export class ControlState {
  private value: unknown;
  private errors?: unknown;
  private status?: string;
  private touched?: boolean;
  private dirty?: boolean;
  private submitted?: boolean;

  /** Whether the control looks different from the last time. */
  hasChanged({ value, errors, status, touched, dirty, submitted }: SubmittableControl): boolean {
    const isSame =
      value === this.value &&
      errors === this.errors &&
      status === this.status &&
      touched === this.touched &&
      dirty === this.dirty &&
      submitted === this.submitted;
    if (!isSame) {
      Object.assign(this, { value, errors, status, touched, dirty, submitted });
    }
    return !isSame;
  }
}
