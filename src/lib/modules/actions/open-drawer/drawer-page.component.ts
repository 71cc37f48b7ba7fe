/*
 * Shows a page inside an overlay and closes that overlay when TransferService emits on
 * closeDrawer. The page comes from the data of the overlay reference, which the template, kept in
 * the framework folder, can read.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { OverlayPageData } from '#lib/actions/framework/open-overlay-page';
import { DialogNameDirective } from '#lib/dynamic/pages/dialog-name.directive';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { PageBasicComponent } from '#variant/dynamic/pages/page-basic/page-basic.component';

/** A page in the drawer of a browser, which closes when the drawer is told to. */
@Component({
  selector: 'app-drawer-page',
  imports: [DialogNameDirective, PageBasicComponent],
  templateUrl: '../framework/overlay-page.html',
  host: { style: '--page-end: 0; display: contents' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DrawerPageComponent {
  private readonly overlayRef = inject<OverlayRef<OverlayPageData>>(OverlayRef);
  protected readonly data = this.overlayRef.data;

  constructor() {
    // takeUntilDestroyed without an argument needs an injection context, so the subscription
    // belongs in the constructor. It ends with the component, and a later closeDrawer no longer
    // reaches this overlay.
    inject(TransferService)
      .closeDrawer.pipe(takeUntilDestroyed())
      .subscribe(() => this.overlayRef.close());
  }
}
