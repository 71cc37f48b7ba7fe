import type { AbstractControl } from '@angular/forms';

/** A control that knows whether its form was submitted: some errors show only then. */
export type SubmittableControl = AbstractControl & {
  submitted?: boolean;
  controls?: SubmittableControls;
};

type SubmittableControls = SubmittableControl[] | Record<string, SubmittableControl>;

/** Marks every control below the group, those of nested groups and lists included. */
export function markFormGroupSubmitted(group: { controls: SubmittableControls }): void {
  for (const control of Object.values(group.controls)) {
    control.submitted = true;
    if (control.controls) {
      markFormGroupSubmitted({ controls: control.controls });
    }
  }
}
