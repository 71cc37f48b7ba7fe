/*
 * Turns the two alignments of a label into style values for the phone. The vertical one goes onto
 * the host element, the horizontal one is there for the template.
 */
import { ChangeDetectionStrategy, Component, ViewEncapsulation } from '@angular/core';
import { LabelCommonComponent } from './label.component.common';

/**
 * Null makes Angular set no inline style, so `top` leaves the host to the style sheets, while
 * `bottom` gives `end`.
 */
const ALIGN_CONTENT = { top: null, middle: 'center', bottom: 'end' };

@Component({
  selector: 'app-label-cmp',
  templateUrl: './label.component.phone.html',
  styleUrl: './label.component.phone.css',
  host: { '[style.align-content]': 'alignContent' },
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LabelComponent extends LabelCommonComponent {
  /** Where the text starts by itself, project styles may still move it. */
  protected get textAlign(): string | null {
    const { horizontalAlignment } = this.elementDefinition;
    return horizontalAlignment === 'left' ? null : horizontalAlignment;
  }

  protected get alignContent(): string | null {
    return ALIGN_CONTENT[this.elementDefinition.verticalAlignment];
  }
}
