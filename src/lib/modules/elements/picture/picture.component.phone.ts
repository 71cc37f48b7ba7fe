/*
 * Turns the stretch, size and alignment of the definition into style values. Both getters work
 * them out anew at each access, and the placement builds on the fit.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { toLength } from '#lib/elements/framework/layout-sizes';
import { OBJECT_FITS, PictureCommonComponent } from './picture.component.common';

@Component({
  selector: 'app-picture-cmp',
  templateUrl: './picture.component.phone.html',
  styleUrl: './picture.component.phone.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PictureComponent extends PictureCommonComponent {
  protected readonly toLength = toLength;

  protected get objectFit(): string {
    // A stretch that the table lacks falls back to 'contain'.
    return OBJECT_FITS[this.elementDefinition.stretch] ?? 'contain';
  }

  /** One that is stretched or cropped takes the whole place, unless it has a size. */
  protected get placeSelf(): string {
    const { width, height, horizontalAlignment } = this.elementDefinition;
    const isFilling = ['fill', 'cover'].includes(this.objectFit);
    // With 'aspectFill', a height of '120' and no width, the result is 'center stretch'.
    const vertical = isFilling && !height ? 'stretch' : 'center';
    const horizontal = isFilling && !width ? 'stretch' : horizontalAlignment;
    return `${vertical} ${horizontal}`;
  }
}
