/*
 * Draws a thumbnail above the name of the file and leaves the space below to whatever the parent
 * component puts inside the tag. A short text replaces the picture when there is no address or
 * when it can't be loaded.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';

/** A media file: what it shows, what it is called, and below it what can be done with it. */
@Component({
  selector: 'app-asset-card',
  template: `
    <span class="thumbnail">
      @if (address && !isBroken) {
        <img loading="lazy" alt="" [src]="address" (error)="isBroken = true" />
      } @else {
        <span class="quiet">Pas d'aperçu</span>
      }
    </span>
    <span class="mono quiet cut" [title]="name">{{ name }}</span>
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--s2);
      min-width: 0;
    }
    .thumbnail {
      display: grid;
      place-items: center;
      height: 120px;
      padding: var(--s2);
      border-radius: 4px;
      background: var(--surface-low);
    }
    img {
      max-width: 100%;
      max-height: 104px;
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetCardComponent {
  @Input({ required: true }) name!: string;
  /**
   * Empty means that there is nothing to preview, and no image is requested.
   */
  @Input() address = '';
  /**
   * Raised by the image's `error` event.
   */
  protected isBroken = false;
}
