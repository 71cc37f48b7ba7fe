/*
 * Adds the class for text wrap and the label's style to the shared label, for use on the web. The
 * wrap class is added once, on init.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { OnInit } from '@angular/core';
import { addTextWrapClass } from '#lib/elements/framework/style-classes';
import { LabelCommonComponent } from './label.component.common';

@Component({
  selector: 'app-label-cmp',
  templateUrl: './label.component.web.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LabelComponent extends LabelCommonComponent implements OnInit {
  ngOnInit(): void {
    addTextWrapClass(this.elementDefinition);
  }

  /** Runs of text have styles of their own, and none from the label. */
  protected get classes(): string {
    // The fallback turns both a label with runs and one without a style into an empty class.
    return (this.runs.length === 0 && this.elementDefinition.style) || '';
  }
}
