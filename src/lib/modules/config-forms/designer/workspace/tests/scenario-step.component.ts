/*
 * Shows the fields of one test step and writes every change straight into the object it was given.
 * Which fields exist comes from the tables in `step-fields`; `read` and `write` serve them all by
 * property name. Deleting and duplicating are left to the parent, which owns the list of steps.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TestStep } from '#lib/documents/config-document';
import { KIND_FIELDS, TARGET_FIELDS } from './step-fields';
import type { StepField } from './step-fields';

/**
 * Shared by all instances, so that no two steps on the page get the same `id`.
 */
let stepCount = 0;

/** Edits one step of a scenario in place. */
@Component({
  selector: 'app-scenario-step-cmp',
  templateUrl: './scenario-step.component.html',
  styleUrl: './scenario-step.component.css',
  host: { '[class.disabled]': '!step.enabled' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ScenarioStepComponent {
  @Input({ required: true }) step!: TestStep;
  @Output() readonly delete = new EventEmitter<TestStep>();
  @Output() readonly duplicate = new EventEmitter<TestStep>();

  protected state: 'closed' | 'opened' = 'closed';
  protected readonly columns = [KIND_FIELDS, TARGET_FIELDS];
  protected readonly id = `step-${stepCount++}`;

  protected read({ property }: StepField): string {
    // `??` keeps an index of 0 visible as '0'; only null and undefined become an empty field.
    return String(this.step[property] ?? '');
  }

  protected write({ property }: StepField, value: string): void {
    // The value must be stored first, because `onTypeChange` reads the new type from the step.
    Object.assign(this.step, { [property]: value });
    if (property === 'type') {
      this.onTypeChange();
    }
  }

  protected removeStep(): void {
    this.delete.emit(this.step);
  }

  protected duplicateStep(): void {
    this.duplicate.emit(this.step);
  }

  /** Only a step that runs SQL says for which project. */
  private onTypeChange(): void {
    if (this.step.type === 'sql') {
      this.step.projectCode = StaticConfig.configCode;
    } else {
      delete this.step.projectCode;
    }
  }
}
