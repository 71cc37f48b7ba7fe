/*
 * Shows the media of a form question on a phone and lets the user mark a picture. Marking loads
 * the picture's file, hands it to the editor, writes the result to new files and then swaps the
 * new entry for the old one in the form value. One subscription holds the running edit and keeps a
 * second from starting beside it. The form value and the list of media come from the base class.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { EMPTY, Subscription, concatMap, defer } from 'rxjs';
import type { Observable } from 'rxjs';
import { holdScreen } from '#lib/actions/capture/hold-screen';
import { tellNotKept } from '#lib/actions/capture/tell-not-kept';
import { editPhoto } from '#lib/actions/photo-editor/edit-photo';
import { showToast } from '#lib/actions/display-toast/show-toast';
import { ButtonComponent } from '#lib/elements/button/button.component';
import { ShowMediaModalComponent } from '#lib/shared/dialogs/media-viewer/show-media-modal.component';
import type { ShownMedia } from '#lib/shared/dialogs/media-viewer/show-media-modal.component';
import { ErrorDisplayComponent } from '#lib/elements/framework/question/error-display.component';
import { QuestionContainerComponent } from '#lib/elements/framework/question/question-container.component';
import { QuestionLabelComponent } from '#lib/elements/framework/question/question-label.component';
import { PressDirective } from '#lib/shared/directives/press.directive';
import type { MediaAddress, MediaAddresses } from '#lib/storage/files/media-value';
import { nextFileTime } from '#lib/storage/files/file-time';
import { getPictureFiles, writePicture } from '#lib/storage/files/write-picture';
import type { PictureFiles } from '#lib/storage/files/write-picture';
import { platform } from '#platform';
import type { Picture } from '#platform';
import { FormMediaCommonComponent } from './form-media.component.common';

/**
 * Doubles as the translation key: by default ngx-translate gives back the key when it finds no
 * translation, so this text is shown then.
 */
const ONLY_THUMBNAIL = "Seule la miniature est disponible, elle n'est pas modifiable";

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
  styleUrls: ['./form-media.component.css', './form-media.component.phone.css'],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class FormMediaComponent extends FormMediaCommonComponent {
  /** The longer side of an edited picture, in pixels. */
  readonly pictureMaxDimension = 1200;

  protected readonly removalQuestion = 'Êtes-vous sûr de vouloir supprimer cette photo ?';
  protected readonly canEdit = true;
  /**
   * Starts as the closed empty subscription, so the first press passes the check in openDrawing
   * without a null test.
   */
  private editing = Subscription.EMPTY;

  /**
   * The index must exist in medias. An entry with both a thumb and a video opens as the still
   * thumb; only one with a video alone is shown as a video.
   */
  show(index: number): void {
    const { picture, thumb, video } = this.medias[index];
    const isVideo = !picture && !thumb && !!video;
    this.overlayService.open<ShownMedia>(ShowMediaModalComponent, {
      data: {
        mediaPath: String(picture ?? thumb ?? video ?? ''),
        type: isVideo ? 'video' : 'picture',
      },
      label: this.translator.translate(this.question.label),
      place: 'everywhere',
    });
  }

  /** Lets the user mark a picture, which then takes the place of the one before. */
  openDrawing(index: number): void {
    const entry = this.getCurrentFormValue()[index];
    if (!entry?.picture) {
      if (entry?.thumb) {
        this.refuseToEdit();
      }
      return;
    }
    // The subscription closes on completion and on error alike, so a refused or failed edit does
    // not block the next one.
    if (!this.editing.closed) {
      // A second press, before the editor covers the button.
      return;
    }
    this.editing = this.fileManager
      .loadLocalMediaOrInptuMedia(entry)
      .pipe(
        concatMap(({ picture }) => platform.files.read(picture?.filePath ?? '')),
        concatMap((file) => (file ? editPhoto(file) : this.refuseToEdit())),
        concatMap((edited) => this.savePicture(edited)),
      )
      .subscribe({
        next: (files) => {
          const edited = this.convertMediaTackenDataToSingleInputMedia(files);
          // The list may have changed while the editor was open.
          const list = this.getCurrentFormValue();
          // Matches by identity, so an entry removed in the meantime is not brought back. If b of
          // [a, b] is edited while c is added, the result is [a, edited, c].
          this.changeValue(list.map((each) => (each === entry ? edited : each)));
        },
        error: (error: Error) => console.log('cancel', error.message),
      });
  }

  savePicture(edited: Picture): Observable<PictureFiles> {
    // The file name is taken on subscription, when there is a picture to write. The paths are
    // handed on only after the write has ended, so the form value does not point at unfinished
    // files.
    return defer(async () => {
      const files = getPictureFiles(`pictures/${nextFileTime()}`);
      await writePicture(edited, files, this.pictureMaxDimension);
      return files;
    }).pipe(tellNotKept(this.translateService), holdScreen());
  }

  protected getThumbnail({ thumb }: MediaAddresses): MediaAddress {
    return thumb || 'assets/images/video_placeholder.png';
  }

  /**
   * The toast appears on the call itself, even when the result is dropped. Inside the edit the
   * empty stream completes without a value, so the form value stays as it is.
   */
  private refuseToEdit(): Observable<never> {
    showToast(this.translateService.instant(ONLY_THUMBNAIL));
    return EMPTY;
  }
}
