import { ChangeDetectionStrategy, Component, Input } from '@angular/core';

/** A question mark that explains what stands beside it. */
@Component({
  selector: 'app-help',
  template: '?',
  host: { class: 'q', role: 'img', '[title]': 'text', '[attr.aria-label]': 'text' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class HelpComponent {
  @Input({ required: true }) text!: string;
}
