/*
 * Shows one scenario and changes it in place: its steps are added, copied, removed and reordered
 * on the object that the parent passed in. Deleting or duplicating the scenario itself is only
 * announced, since the parent owns that list. Dragging and the keyboard both end in `drop`. Where
 * a change moves the focused element, the focus is given back after the next render.
 */
import { CdkDrag, CdkDragHandle, CdkDropList, moveItemInArray } from '@angular/cdk/drag-drop';
import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Injector,
  Input,
  Output,
  afterNextRender,
  inject,
} from '@angular/core';
import type { TestScenario, TestStep } from '#lib/documents/config-document';
import { Clone } from '#lib/shared/utils/clone';
import { ScenarioStepComponent } from './scenario-step.component';

/**
 * Counts across all instances to keep each `id` unique on the page.
 */
let scenarioCount = 0;

/** Edits one scenario and its steps in place. */
@Component({
  selector: 'app-scenario-cmp',
  imports: [CdkDrag, CdkDragHandle, CdkDropList, ScenarioStepComponent],
  templateUrl: './scenario.component.html',
  styleUrl: './scenario.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ScenarioComponent {
  @Input({ required: true }) scenario!: TestScenario;
  @Output() readonly delete = new EventEmitter<TestScenario>();
  @Output() readonly duplicate = new EventEmitter<TestScenario>();

  protected isOpen = false;
  /** The steps keep what is open in them while the scenario is closed. */
  protected isBuilt = false;
  protected readonly connectionTypes = ['clearData', 'fullReinstall', 'noReset'] as const;
  protected readonly id = `scenario-${scenarioCount++}`;
  private readonly injector = inject(Injector);

  protected toggle(): void {
    this.isOpen = !this.isOpen;
    // Set on the first toggle and never reset, so closing the scenario does not discard its steps.
    this.isBuilt = true;
  }

  /** The scenario moves to its new place meanwhile, which would take the focus away. */
  protected writeOrder(input: HTMLInputElement): void {
    // The selection is read before the order changes, since moving the input in the page may lose
    // it.
    const { selectionStart, selectionEnd } = input;
    this.scenario.order = input.value;
    const restoreFocus = () => {
      input.focus();
      input.setSelectionRange(selectionStart, selectionEnd);
    };
    // This runs from an event, outside an injection context, so `afterNextRender` has to be handed
    // the injector.
    afterNextRender(restoreFocus, { injector: this.injector });
  }

  protected addStep(): void {
    this.scenario.steps.push({
      type: 'check',
      description: 'A COMPLETER ...',
      checkType: 'isDisplayed',
      targetSelectorType: 'AccessibilityId',
      targetSelector: '',
      targetSelectorIndex: 0,
      enabled: true,
    });
  }

  protected removeSenario(): void {
    this.delete.emit(this.scenario);
  }

  protected duplicateSenario(): void {
    this.duplicate.emit(this.scenario);
  }

  protected deleteStep(deleted: TestStep): void {
    // Compares by identity, so a duplicate with equal contents stays.
    this.scenario.steps = this.scenario.steps.filter((step) => step !== deleted);
  }

  protected duplicateStep(step: TestStep): void {
    // The copy is deep, so editing it leaves the original alone. It goes to the end of the list,
    // not next to its original.
    this.scenario.steps.push(Clone.deepCloneNoFunctions(step));
  }

  protected drop({ previousIndex, currentIndex }: Moved): void {
    // Moves within the same array: with steps a, b, c, a move from 0 to 2 gives b, c, a. Indexes
    // beyond the ends are clamped, so a move up from the first place changes nothing.
    moveItemInArray(this.scenario.steps, previousIndex, currentIndex);
  }

  /** The way of the keyboard. */
  protected moveStep(event: Event, previousIndex: number, currentIndex: number): void {
    // Kept now because the focus is restored later, once the step has been rendered in its new
    // place.
    const handle = event.target as HTMLElement;
    // Stops the key from also doing its usual work, such as scrolling the page.
    event.preventDefault();
    this.drop({ previousIndex, currentIndex });
    afterNextRender(() => handle.focus(), { injector: this.injector });
  }
}

/**
 * The two fields of the drag event that `drop` needs, so that the keyboard can call it with a
 * plain object.
 */
interface Moved {
  previousIndex: number;
  currentIndex: number;
}
