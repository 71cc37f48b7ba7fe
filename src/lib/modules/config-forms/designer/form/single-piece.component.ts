/*
 * Edits a property that holds one piece or none. A place without an addText is never left empty: a
 * piece is made for it as soon as the inputs arrive. With an addText the property may be empty
 * until add() writes a new piece, and remove() sets it back to null.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { OnChanges, TemplateRef } from '@angular/core';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { HelpComponent } from '#lib/config-forms/designer/fields/help.component';
import { RemoveButtonComponent } from '#lib/config-forms/designer/fields/remove-button.component';
import type { EditedPart } from './edited-part';
import type { FormItem, PieceDefinition } from './form-definition';
import { layoutPart } from './form-layout';
import { generalItems } from './general-items';
import type { FormBody } from './list-item.component';

/** Shows the one child piece of a property, and adds or removes it where it may be missing. */
@Component({
  selector: 'app-single-piece',
  imports: [HelpComponent, NgTemplateOutlet, RemoveButtonComponent],
  templateUrl: './single-piece.component.html',
  host: { class: 'single' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SinglePieceComponent implements OnChanges {
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) place!: PieceDefinition;
  @Input({ required: true }) body!: TemplateRef<FormBody>;

  protected readonly generalItems = generalItems;
  protected isInformed = false;

  ngOnChanges(): void {
    const { property, addText } = this.place;
    // Checked whenever an input changes, so another part shown in the same place gets its piece
    // too.
    if (!this.part.read(property) && !addText) {
      // Nobody changed anything yet, so this alone is not worth a save.
      Object.assign(this.part.values, { [property]: this.create() });
    }
  }

  /**
   * Wraps the raw piece as a part of the edited one, so that what is typed in it reaches the same
   * form. Null and undefined both give undefined.
   */
  protected get piece(): EditedPart | undefined {
    const piece = this.part.read(this.place.property) as object | null | undefined;
    return piece ? this.part.part(piece) : undefined;
  }

  /**
   * Items named by the place win. Otherwise they are derived from the piece, so one has to be
   * there.
   */
  protected get items(): readonly FormItem[] {
    return this.place.items ?? layoutPart(this.part.read(this.place.property) as ConfigPiece);
  }

  protected add(): void {
    this.part.write(this.place.property, this.create());
  }

  protected remove(): void {
    this.part.write(this.place.property, null);
  }

  private create(): object {
    const { kind } = this.place;
    // Each call takes a new id, so a piece that is removed and added again is another piece.
    return StaticDecoder.createClass(kind, { id: ComponentUtils.generatePieceId(kind) });
  }
}
