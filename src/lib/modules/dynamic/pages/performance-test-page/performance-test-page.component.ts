import { ChangeDetectionStrategy, Component, ViewContainerRef, inject } from '@angular/core';
import type { AfterViewChecked } from '@angular/core';
import type { StoredPage } from '#lib/documents/config-document';
import { onBackPress } from '#lib/dynamic/navigation/on-back-press';
import { BackItemComponent } from '#lib/dynamic/pages/dynamic-page/back-item.component';
import { DynamicPageCommonComponent } from '#lib/dynamic/pages/dynamic-page/dynamic-page.component.common';
import { PerformanceService } from '#lib/shared/utils/performance.service';
import { PageScrollViewComponent } from '#variant/dynamic/pages/page-scroll-view/page-scroll-view.component';
import { FIXTURE_PAGE } from './fixture-page';

const TIMER = 'total page loading';

/** Measures how long the player takes to bring up one heavy page, whatever the project holds. */
@Component({
  selector: 'app-perforamnce-test-page',
  imports: [BackItemComponent, PageScrollViewComponent],
  templateUrl: './performance-test-page.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PerformanceTestPageComponent
  extends DynamicPageCommonComponent
  implements AfterViewChecked
{
  /** The time was reported. */
  pageLoaded = false;

  private readonly vcRef = inject(ViewContainerRef);

  constructor() {
    super();
    PerformanceService.multipleLauch([TIMER]);
    onBackPress(() => this.goBackiOS());
  }

  override ngOnInit(): void {
    this.backButtonService.setVcRef(this.vcRef);
    this.loadPageWithLoginProtection();
  }

  ngAfterViewChecked(): void {
    if (this.page && !this.pageLoaded) {
      PerformanceService.displayResultAndContinue(TIMER);
      this.pageLoaded = true;
    }
  }

  override findPage(): StoredPage {
    return FIXTURE_PAGE;
  }

  goBackiOS(): void {
    this.backButtonService.navigateBack();
  }
}
