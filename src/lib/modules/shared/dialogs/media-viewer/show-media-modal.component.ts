/*
 * Shows one picture or video and marks the page state as media-modal meanwhile. The button, the
 * transfer service's closeModal and the user's way back all end in the close of the OverlayRef, so
 * whatever follows its closed stream runs for each of them.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { forgetWhenClosed } from '#lib/actions/framework/open-overlay-page';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';

export interface ShownMedia {
  /** Where the file lies, empty when there is none. */
  mediaPath: string;
  type: 'picture' | 'video';
}

/** Shows a picture or a video on the whole screen of a phone. */
@Component({
  selector: 'app-modal-show-media',
  imports: [TranslatePipe],
  templateUrl: './media-viewer.html',
  styleUrl: './show-media-modal.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ShowMediaModalComponent {
  private readonly overlayRef = inject<OverlayRef<ShownMedia>>(OverlayRef);
  private readonly transferService = inject(TransferService);

  readonly type = this.overlayRef.data.type;
  readonly url = this.overlayRef.data.mediaPath;

  constructor() {
    // The declared type does not hold at run time, so it is checked here, before the page state
    // changes and anything is subscribed.
    if (this.type !== 'picture' && this.type !== 'video') {
      throw new Error('type should be "picture" or "video"');
    }
    StaticConfig.currentPageSpecial.next('media-modal');
    // The service outlives the viewer, so the subscription must end with the component. Without an
    // argument, takeUntilDestroyed works only in an injection context such as this constructor.
    this.transferService.closeModal.pipe(takeUntilDestroyed()).subscribe({
      next: () => this.overlayRef.close(),
      error: (error: unknown) => console.error('error during closing modal', error),
    });
    // The modal below stays, whose form may have opened the viewer.
    this.overlayRef.left.subscribe(() => this.close());
    forgetWhenClosed(this.overlayRef.closed, this.transferService);
  }

  close(): void {
    this.overlayRef.close();
  }
}
