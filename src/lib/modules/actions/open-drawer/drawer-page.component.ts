import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { PageBaseDefinition } from '#lib/dynamic/pages/page-base.definition';
import type { PageData } from '#lib/dynamic/services/context';
import { TransferService } from '#lib/dynamic/services/transfer.service';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { PageBasicComponent } from '#variant/dynamic/pages/page-basic/page-basic.component';

interface DrawerData {
  page: PageBaseDefinition;
  pageData: PageData;
  currentRoute: string;
}

/** A page in the drawer of a browser, which closes when the drawer is told to. */
@Component({
  selector: 'app-drawer-page',
  imports: [PageBasicComponent],
  template: `
    <app-page-basic
      level="0"
      type="PageModal"
      [pageDefinition]="data.page"
      [pageData]="data.pageData"
      [currentRoute]="data.currentRoute"
    />
  `,
  styleUrl: '../framework/overlay-page.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DrawerPageComponent {
  private readonly overlayRef = inject<OverlayRef<DrawerData>>(OverlayRef);
  protected readonly data = this.overlayRef.data;

  constructor() {
    inject(TransferService)
      .closeDrawer.pipe(takeUntilDestroyed())
      .subscribe(() => this.overlayRef.close());
  }
}
