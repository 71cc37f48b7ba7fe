/*
 * Surrounds the configured page with what belongs to a phone: the project's styles for the system,
 * the back key, the device's events and a drawer. The base class finds, decodes and shows the
 * page, and its fields inject the services that the set-up here uses. A request for a drawer comes
 * from the transfer service, which fills the drawer's page and opens it; a page without a menu
 * takes the request back instead. The subscriptions to the device and the transfer service share
 * one parent and end with the component.
 */
import {
  ChangeDetectionStrategy,
  Component,
  NgZone,
  ViewChild,
  ViewContainerRef,
  inject,
} from '@angular/core';
import { Subscription } from 'rxjs';
import type { PageData } from '#lib/config-forms/definitions/context';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { onBackPress } from '#lib/dynamic/navigation/on-back-press';
import { warnDesigner } from '#lib/shared/log/warn-designer';
import { PageBasicComponent } from '#variant/dynamic/pages/page-basic/page-basic.component';
import { PageScrollViewComponent } from '#variant/dynamic/pages/page-scroll-view/page-scroll-view.component';
import { DialogNameDirective } from '#lib/dynamic/pages/dialog-name.directive';
import { isPageUnseen } from '#lib/dynamic/pages/paint-once';
import { LogWriter } from '#variant/shared/log/log-writer';
import { platform, translateNativeStyles } from '#platform';
import { BackItemComponent } from './back-item.component';
import { BrokenPageComponent } from './broken-page.component';
import { DynamicPageCommonComponent } from './dynamic-page.component.common';
import { PageHeadingDirective } from './page-heading.directive';
import { replaceProjectStyles } from './project-styles';
import { SideDrawerComponent } from './side-drawer.component';

/** Shows the configured page that the address names, with what a phone puts around it. */
@Component({
  selector: 'app-dynamic-page',
  imports: [
    BackItemComponent,
    BrokenPageComponent,
    DialogNameDirective,
    PageBasicComponent,
    PageHeadingDirective,
    PageScrollViewComponent,
    SideDrawerComponent,
  ],
  templateUrl: './dynamic-page.component.phone.html',
  styleUrl: './dynamic-page.component.phone.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DynamicPageComponent extends DynamicPageCommonComponent {
  /**
   * Undefined until a drawer is first asked for. Closing does not clear it, so the last content
   * stays until the next request.
   */
  drawerPage?: PageBaseDefinition;
  drawerPageData = {} as PageData;
  readonly drawerCurrentRoute = 'tmp';
  /** There while the page has a menu. */
  @ViewChild(SideDrawerComponent) drawerComponent?: SideDrawerComponent;

  /**
   * Field initialisers run before the rest of the constructor, so addProjectStyles can already
   * read this.
   */
  protected readonly isAndroid = platform.device.description.os === 'Android';
  private readonly vcRef = inject(ViewContainerRef);
  private readonly listeners = new Subscription();

  constructor() {
    super();
    this.addProjectStyles();
    this.followDevice();
    this.followDrawer();
  }

  override ngOnInit(): void {
    // Comes before the base method, because the route gives its parameters as soon as that method
    // subscribes, and a page may be shown from within that call.
    this.backButtonService.setVcRef(this.vcRef);
    super.ngOnInit();
  }

  override ngOnDestroy(): void {
    this.listeners.unsubscribe();
    super.ngOnDestroy();
  }

  getDrower(): SideDrawerComponent | undefined {
    return this.drawerComponent;
  }

  /** Also answers the back key, where a phone has one. */
  goBackiOS(): void {
    // Whoever has left a page by "Save" needs no second way back.
    if (!isPageUnseen()) {
      this.backButtonService.navigateBack();
    }
  }

  /** The next back press is for the page again. */
  protected leaveDrawer(): void {
    this.transferService.closeAllDrawer();
  }

  private addProjectStyles(): void {
    // Without a decoded global configuration the global styles become an empty text, which still
    // replaces those of the project before.
    const { cssString, globalConfigDecoded } = StaticConfig.config;
    const system = this.isAndroid ? 'android' : 'ios';
    replaceProjectStyles(
      translateNativeStyles(cssString[system]),
      translateNativeStyles(globalConfigDecoded?.globalCss[system] ?? ''),
    );
  }

  /**
   * Call it from the constructor only: inject works nowhere later in the component's life.
   */
  private followDevice(): void {
    const { device } = platform;
    onBackPress(() => this.goBackiOS());
    this.listeners.add(
      device.orientationChange.subscribe(() =>
        this.transferService.sendDynamicEvent({ type: 'OrientationChange' }),
      ),
    );
    // The device looks again and again, and the page has nothing to show of it.
    const lowMemory = inject(NgZone).runOutsideAngular(() =>
      device.lowMemory.subscribe(() => {
        LogWriter.writeLog('Info', 'LOW MEMORY !');
        console.warn('LOW MEMORY !');
      }),
    );
    // runOutsideAngular returns what its callback returns, so this subscription ends with the
    // others although it was made outside the zone.
    this.listeners.add(lowMemory);
  }

  private followDrawer(): void {
    this.listeners.add(
      this.transferService.openDrawer.subscribe((page) => {
        if (this.drawerComponent) {
          // A new object for each opening, so that values from the former drawer do not turn up in
          // this one.
          this.drawerPageData = {} as PageData;
          this.drawerPage = page;
          // Does nothing to a drawer that is open already: a second request then only changes the
          // content.
          this.drawerComponent.open();
        } else {
          warnDesigner(`Phones show no drawer on the page ${this.currentRoute}: it has no menu`);
          this.leaveDrawer();
        }
      }),
    );
    // Without a menu there is nothing to close. The drawer notes that it is closed before its
    // dialog closes, so this does not count as the user leaving it.
    this.listeners.add(
      this.transferService.closeDrawer.subscribe(() => this.drawerComponent?.close()),
    );
  }
}
