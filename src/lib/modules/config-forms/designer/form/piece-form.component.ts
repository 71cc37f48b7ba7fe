/*
 * Lays the panels of a form out in two columns and hands each field the piece to edit. The columns
 * are put together when an input changes, from the common panels and those of the given form, and
 * the template then walks through them.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { OnChanges } from '@angular/core';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { FieldComponent } from '#lib/config-forms/designer/fields/field.component';
import { elementPanels, questionPanels } from './common-panels';
import type { FormDefinition, PanelDefinition } from './form-definition';
import type { OpenPiece } from './open-piece';

/** Draws the form of an element: the panels of its kind, after those that all elements have. */
@Component({
  selector: 'app-piece-form',
  imports: [FieldComponent],
  template: `
    @for (column of columns; track $index) {
      <div>
        @for (panel of column; track panel) {
          <details class="panel" [open]="!isCommon(panel)">
            <summary>{{ panel.title }}</summary>
            @for (field of panel.fields; track field) {
              <app-field [piece]="piece" [field]="field" />
            }
          </details>
        }
      </div>
    }
  `,
  host: { class: 'cols' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PieceFormComponent implements OnChanges {
  @Input({ required: true }) piece!: OpenPiece;
  @Input({ required: true }) form!: FormDefinition;

  protected columns: (readonly PanelDefinition[])[] = [];

  ngOnChanges(): void {
    const { elementType } = this.piece.definition as ElementDefinitionAbstract;
    // The common panels lead the left column. The right one starts with the question panels, but
    // only for an element of type "question".
    this.columns = [
      [...elementPanels, ...this.form.left],
      [...(elementType === 'question' ? questionPanels : []), ...this.form.right],
    ];
  }

  /**
   * Compares by identity, which works because the columns hold the very objects of elementPanels.
   * Such panels start closed and all others open, the question panels included.
   */
  protected isCommon(panel: PanelDefinition): boolean {
    return elementPanels.includes(panel);
  }
}
