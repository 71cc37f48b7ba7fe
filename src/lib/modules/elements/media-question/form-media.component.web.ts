/*
 * Shows the media of a form question in a browser, where an entry opens in a dialog and cannot be
 * marked. Thumbnails fall back to placeholder images that are requested as soon as the module
 * loads. It uses the same template and base class as the phone component.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ButtonComponent } from '#lib/elements/button/button.component';
import { DialogShowMediaComponent } from '#lib/shared/dialogs/media-viewer/dialog-show-media.component';
import { ErrorDisplayComponent } from '#lib/elements/framework/question/error-display.component';
import { QuestionContainerComponent } from '#lib/elements/framework/question/question-container.component';
import { QuestionLabelComponent } from '#lib/elements/framework/question/question-label.component';
import { PressDirective } from '#lib/shared/directives/press.directive';
import type { MediaAddress, MediaAddresses } from '#lib/storage/files/media-value';
import { FormMediaCommonComponent } from './form-media.component.common';

/** They are fetched with the component: the first video may be taken when the network has gone. */
const [VIDEO, PICTURE] = ['video_placeholder.png', 'image_placeholder.jpg'].map((name) => {
  const image = new Image();
  // Setting the source starts the request, even though the image is not in the page.
  image.src = `assets/images/${name}`;
  return image;
});

@Component({
  selector: 'app-form-media-cmp',
  imports: [
    ButtonComponent,
    ErrorDisplayComponent,
    PressDirective,
    QuestionContainerComponent,
    QuestionLabelComponent,
    TranslatePipe,
  ],
  templateUrl: './form-media.component.html',
  styleUrls: ['./form-media.component.css', './form-media.component.web.css'],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class FormMediaComponent extends FormMediaCommonComponent {
  protected readonly removalQuestion = 'Êtes-vous sûr de vouloir supprimer ce media ?';
  protected readonly canEdit = false;

  show(index: number): void {
    this.overlayService.open(DialogShowMediaComponent, {
      data: { media: this.medias[index] },
      label: this.translator.translate(this.question.label),
      width: '500px',
    });
  }

  /**
   * Does nothing, in keeping with canEdit being false here.
   */
  openDrawing(_index: number): void {}

  /**
   * A video question gets the video placeholder even if the entry has a thumb. Otherwise a missing
   * or empty thumb gives way to the picture placeholder.
   */
  protected getThumbnail({ thumb }: MediaAddresses): MediaAddress {
    return this.question.mediaType === 'video' ? VIDEO.src : thumb || PICTURE.src;
  }
}
