/*
 * Connects a field definition to the part being edited: it reads the value from the part, hands
 * changes back to it, and switches between the piece's own value and the one it follows. The
 * component stores no value of its own, so several fields on the same property show the same
 * state. Definitions may contain functions, which the part is asked to evaluate.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { FieldDefinition } from '#lib/config-forms/designer/form/form-definition';
import type { EditedPart } from '#lib/config-forms/designer/form/edited-part';
import { followOrigin, followOriginTogether } from '#lib/config-forms/designer/form/follow-origin';
import { ChoiceFieldComponent } from './choice-field.component';
import { HelpComponent } from './help.component';
import { ParentBoxComponent } from './parent-box.component';
import { StyleFieldComponent } from './style-field.component';
import { TextFieldComponent } from './text-field.component';
import { TranslationFieldComponent } from './translation-field.component';

/**
 * Shared by all fields and never reset, so that two of them can't get the same id.
 */
let fieldCount = 0;

/** A line of a form: the label of a property, its control, and a mark while it is not saved. */
@Component({
  selector: 'app-field',
  imports: [
    ChoiceFieldComponent,
    HelpComponent,
    ParentBoxComponent,
    StyleFieldComponent,
    TextFieldComponent,
    TranslationFieldComponent,
  ],
  templateUrl: './field.component.html',
  host: {
    class: 'row',
    '[class.stacked]': 'label.length > 42 || field.kind === "css"',
    '[class.is-changed]': 'part.isChanged(field.property)',
    '[class.modelled]': 'field.isModelled',
  },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class FieldComponent {
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) field!: FieldDefinition;

  /** A property may stand in several fields. */
  protected readonly id = `field-${fieldCount++}`;

  protected get label(): string {
    const { label } = this.field;
    return typeof label === 'string' ? label : this.part.ask(label);
  }

  protected get value(): unknown {
    return this.part.read(this.field.property);
  }

  /** A field without a use-parent box can be edited, which makes the value the piece's own. */
  protected get isLocked(): boolean {
    // Two separate reasons lock a field: it follows its origin, unless it is marked isOwn, or its
    // enabledWhen condition fails. With followsWith, another property decides whether it follows.
    const { enabledWhen, isOwn, followsWith, property } = this.field;
    return (
      (!isOwn && this.part.follows(followsWith ?? property)) ||
      (!!enabledWhen && !this.part.ask(enabledWhen))
    );
  }

  protected write(value: unknown): void {
    const { property, afterChange } = this.field;
    // Has to precede the adjustment, which may depend on the new value, as when a changed type
    // makes another property obsolete.
    this.part.write(property, value);
    if (afterChange) {
      this.part.adjust(afterChange);
    }
  }

  protected follow(isFollowing: boolean): void {
    const { property, freeValues } = this.field;
    // Properties listed in freeValues start or stop following together, in place of the field's
    // own property alone.
    if (freeValues) {
      followOriginTogether(this.part, freeValues, isFollowing);
    } else {
      followOrigin(this.part, property, isFollowing);
    }
  }
}
