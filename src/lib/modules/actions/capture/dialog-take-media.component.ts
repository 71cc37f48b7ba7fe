/*
 * Holds one picture or video as a Blob until the user hands it over. A chosen file and a picture
 * given to takePicture both end in show, which swaps the file and its preview URL together. save
 * then closes the overlay with the blob under the key that fits the type the overlay was opened
 * with. A picture that can't be redrawn closes the overlay without a result.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Injector,
  ViewChild,
  afterNextRender,
  inject,
} from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { showToast } from '#lib/actions/display-toast/show-toast';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { platform } from '#platform';
import type { Picture } from '#platform';
import { CameraViewComponent } from './camera-view.component';
import { whyNotKept } from './tell-not-kept';

export interface TakenMedia {
  pictureBlob?: Blob;
  videoBlob?: Blob;
}

/** Takes a picture or a video in a browser: with the camera, or from a file. */
@Component({
  selector: 'app-dialog-take-media-cmp',
  imports: [CameraViewComponent, TranslatePipe],
  templateUrl: './dialog-take-media.component.html',
  styleUrl: './dialog-take-media.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogTakeMediaComponent implements OnDestroy {
  file?: Blob;
  /** Where the preview finds the file. */
  url = '';

  protected readonly overlayRef =
    inject<OverlayRef<{ type: 'picture' | 'video' }, TakenMedia>>(OverlayRef);
  @ViewChild('saveButton') private readonly saveButton?: ElementRef<HTMLElement>;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly translateService = inject(TranslateService);
  protected readonly type = this.overlayRef.data.type;

  ngOnDestroy(): void {
    URL.revokeObjectURL(this.url);
  }

  onChange({ target }: Event): void {
    // A cleared input has an empty list, so file is undefined and show drops the earlier file as
    // well.
    const [file] = (target as HTMLInputElement).files ?? [];
    this.show(file);
  }

  /** Without a file there is nothing to hand over, and the dialog stays. */
  save(): void {
    if (this.file) {
      this.overlayRef.close(
        this.type === 'picture' ? { pictureBlob: this.file } : { videoBlob: this.file },
      );
    }
  }

  protected async takePicture(picture: Picture): Promise<void> {
    try {
      this.show(
        picture instanceof Blob
          ? picture
          : await platform.pictures.redraw(picture, { quality: 95 }),
      );
    } catch (error) {
      console.error('A picture could not be taken', error);
      showToast(this.translateService.instant(whyNotKept(error as Error)));
      this.overlayRef.close();
    }
  }

  protected show(file?: Blob): void {
    // A blob stays in memory as long as an object URL points to it, and nothing else remembers the
    // old URL once it is overwritten below.
    URL.revokeObjectURL(this.url);
    this.file = file;
    this.url = file ? URL.createObjectURL(file) : '';
    // Focus can be judged only after the template has rendered for the new file. The injector is
    // passed because this runs outside an injection context.
    afterNextRender(() => this.keepFocus(), { injector: this.injector });
  }

  /** The shutter has gone with the camera, or the button that brings it back with the picture. */
  private keepFocus(): void {
    const [dialog, save] = [this.element.closest('dialog'), this.saveButton?.nativeElement];
    // Focus falls back to the body when the focused element is removed. Anywhere else it is where
    // the user put it, and stays.
    if (document.activeElement === document.body) {
      (this.file ? save : dialog)?.focus();
    }
  }
}
