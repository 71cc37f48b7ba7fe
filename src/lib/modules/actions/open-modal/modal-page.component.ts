/*
 * Shows one page in an overlay and closes it on a signal shared by all modals. The page and its
 * data arrive through the overlay reference, which is also the means to close it. On a native
 * phone, leaving the overlay is handed to the back button service instead of closing this modal
 * alone.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { OverlayPageData } from '#lib/actions/framework/open-overlay-page';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { DialogNameDirective } from '#lib/dynamic/pages/dialog-name.directive';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { Config } from '#lib/shared/config';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { PageBasicComponent } from '#variant/dynamic/pages/page-basic/page-basic.component';

/** A page in a modal, which closes when all modals are told to. */
@Component({
  selector: 'app-modal-page',
  imports: [DialogNameDirective, PageBasicComponent],
  templateUrl: '../framework/overlay-page.html',
  host: { style: '--page-end: 0; display: contents' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ModalPageComponent {
  private readonly overlayRef = inject<OverlayRef<OverlayPageData>>(OverlayRef);
  private readonly transferService = inject(TransferService);
  private readonly backButtonService = inject(BackButtonService);
  protected readonly data = this.overlayRef.data;

  constructor() {
    // Each open modal listens to the same subject, so one emission closes them all. Without an
    // argument, `takeUntilDestroyed` needs the injection context and must stay in the constructor.
    this.transferService.closeModal.pipe(takeUntilDestroyed()).subscribe(() => this.close());
    if (Config.IS_MOBILE_NATIVE) {
      // The back button of a phone clears all that is open.
      this.overlayRef.left.subscribe(() =>
        this.backButtonService.closeModalAndDrawer().subscribe(),
      );
    }
  }

  close(): void {
    console.log('modal closed');
    this.overlayRef.close();
  }
}
