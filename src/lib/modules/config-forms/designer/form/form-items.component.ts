/*
 * Answers what the template asks while it draws a list of form items: whether an item is shown,
 * which text or mark it carries, which part its inner items edit. The questions in the definitions
 * go through `part.ask`, so the answers depend on the part being edited. The only state kept here
 * is which panels have been opened.
 */
import { NgComponentOutlet, NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { FieldComponent } from '#lib/config-forms/designer/fields/field.component';
import { HelpComponent } from '#lib/config-forms/designer/fields/help.component';
import type { EditedPart } from './edited-part';
import type { FormItem, InnerDefinition, NoteDefinition, PanelDefinition } from './form-definition';
import { ModelSelectionComponent } from './model-selection.component';
import { PieceListComponent } from './piece-list.component';
import { RecordListComponent } from './record-list.component';
import { SinglePieceComponent } from './single-piece.component';
import { TextListComponent } from './text-list.component';

/** Draws the items of a form, and those of the pieces and records in it. */
@Component({
  selector: 'app-form-items',
  imports: [
    HelpComponent,
    FieldComponent,
    ModelSelectionComponent,
    NgComponentOutlet,
    NgTemplateOutlet,
    PieceListComponent,
    RecordListComponent,
    SinglePieceComponent,
    TextListComponent,
  ],
  templateUrl: './form-items.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class FormItemsComponent {
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) items!: readonly FormItem[];

  /**
   * Holds the definition objects themselves, so a panel counts as opened only while the same
   * object comes back. The layouts cached by piece name provide for that.
   */
  private readonly openedPanels = new Set<PanelDefinition>();

  /**
   * Any truthy answer shows the item: `row || col` with row 0 and col 2 gives 2, with both 0 it
   * gives 0 and hides it.
   */
  protected isShown({ shownWhen }: Pick<PanelDefinition, 'shownWhen'>): boolean {
    return !shownWhen || !!this.part.ask(shownWhen);
  }

  protected textOf({ text }: NoteDefinition): string | undefined {
    return typeof text === 'string' ? text : this.part.ask(text);
  }

  protected innerOf({ property }: InnerDefinition): EditedPart {
    return this.part.part(this.part.read(property) as object);
  }

  protected markOf({ mark }: PanelDefinition): string | undefined {
    return mark && this.part.ask(mark);
  }

  protected isOpen(panel: PanelDefinition): boolean {
    return !panel.isClosed || this.openedPanels.has(panel);
  }

  /**
   * Closing removes nothing, so `isOpen` stays true for a panel once it was opened.
   */
  protected toggle(panel: PanelDefinition, event: Event): void {
    if ((event.target as HTMLDetailsElement).open) {
      this.openedPanels.add(panel);
    }
  }
}
