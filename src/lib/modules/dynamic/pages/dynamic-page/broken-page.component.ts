import { ChangeDetectionStrategy, Component, Input } from '@angular/core';

/** Stands in place of a page whose configuration this application does not understand. */
@Component({
  selector: 'app-broken-page',
  template: `<p role="alert">La page demandée ({{ route }}) ne peut pas être affichée</p>`,
  styles: `
    p {
      margin: 20vh auto;
      max-width: 36ch;
      padding: 0 calc(2 * var(--space));
      text-align: center;
      color: var(--color-muted);
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class BrokenPageComponent {
  @Input({ required: true }) route!: string;
}
