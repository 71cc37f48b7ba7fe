/*
 * Hosts the played application and links it to the workspace: a press on an element looks up its
 * stored piece, focuses it and shows the page tab. SimulatedPage, PageDrag and PageMark are
 * provided here, so they live as long as this component and share one map of elements to pieces;
 * the application's elements reach the same SimulatedPage under the name PageDesigner. The
 * listeners are bound once the emulator element exists. The rest answers the toolbar: branch, live
 * mode, reload and the way back.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  NgZone,
  ViewChild,
  inject,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { AppComponent } from '#lib/base/web-host/app.component';
import { UnsavedChangesService } from '#lib/config-forms/designer/form/unsaved-changes.service';
import { TABS } from '#lib/config-forms/designer/workspace/tabs';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConnectionService } from '#lib/config-management/online/connection.service';
import { getLaunchedTag } from '#lib/config-management/online/launched-tag';
import { OnlineConfigService } from '#lib/config-management/online/online-config.service';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import type { StoredPiece } from '#lib/documents/config-document';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { openPage } from '#lib/dynamic/navigation/page-address';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { PageDesigner } from '#lib/elements/framework/page-designer';
import { syncFailures } from '#lib/synchronisation/report/sync-failures';
import { GitSaveComponent } from './git-save/git-save.component';
import { PageDrag } from './page-drag';
import { PageMark } from './page-mark';
import { RemoteEmulatorComponent } from './remote-emulator.component';
import { ModeSwitchComponent } from './mode-switch.component';
import { SimulatedPage } from './simulated-page';

/** Plays the application beside the workspace. What is clicked in it opens there. */
@Component({
  selector: 'app-simulator',
  imports: [AppComponent, GitSaveComponent, ModeSwitchComponent, RemoteEmulatorComponent],
  templateUrl: './simulator.component.html',
  providers: [
    PageDrag,
    PageMark,
    SimulatedPage,
    { provide: PageDesigner, useExisting: SimulatedPage },
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SimulatorComponent {
  protected readonly parameters = inject(ConfigParametersService);
  protected readonly online = StaticOnlineConfig;
  /** The application has its own language. */
  protected readonly translations = inject(TranslateService);
  private readonly connection = inject(ConnectionService);
  private readonly onlineConfig = inject(OnlineConfigService);
  private readonly unsavedChanges = inject(UnsavedChangesService);
  private readonly reload = inject(ConfigReloadService);
  private readonly backButton = inject(BackButtonService);
  private readonly router = inject(Router);
  private readonly transfer = inject(TransferService);
  private readonly page = inject(SimulatedPage);
  protected readonly drag = inject(PageDrag);
  protected readonly mark = inject(PageMark);

  /**
   * Angular calls this whenever the query result changes, with undefined once the element is gone.
   * The last element is remembered, so that the same one never gets its listeners twice.
   */
  @ViewChild('emulator') private set emulatorElement(element: ElementRef<HTMLElement> | undefined) {
    if (element && element.nativeElement !== this.emulator) {
      this.emulator = element.nativeElement;
      // PageDrag and PageMark listen on this same element, too. `stopPropagation` in `onPress`
      // doesn't silence them, as it only keeps the event from other elements.
      this.drag.follow(this.emulator);
      this.mark.follow(this.emulator);
      // The page must not hear of a press that selects.
      for (const type of ['pointerdown', 'mousedown', 'click']) {
        this.emulator.addEventListener(type, (event) => this.onPress(event), { capture: true });
      }
    }
  }
  /**
   * While there is no frame, PageMark draws nothing.
   */
  @ViewChild('frame') private set markFrame(element: ElementRef<HTMLElement> | undefined) {
    this.mark.frame = element?.nativeElement;
  }
  private emulator?: HTMLElement;
  protected readonly syncFailures = syncFailures;
  protected syncFailure = '';

  constructor() {
    // A synchronisation works where nobody checks the page.
    const zone = inject(NgZone);
    // A failure may be reported outside Angular's zone; without `zone.run` the new text could wait
    // for some other event before it shows.
    syncFailures
      .pipe(takeUntilDestroyed())
      .subscribe((failure) => zone.run(() => (this.syncFailure = failure)));
  }

  protected get isLaunched(): boolean {
    return this.connection.isConnected && StaticConfig.configLoading.value !== 'no';
  }

  protected get projectName(): string {
    const { configInfo } = StaticConfig.config;
    // `||` rather than `??`, so that an empty name gives way to the project code, too.
    return configInfo ? `${configInfo.name || configInfo.projectCode}` : '';
  }

  protected get launchedTag(): string | undefined {
    return getLaunchedTag();
  }

  protected get isOnMaster(): boolean {
    // Without a loaded configuration this is false, whatever the branch is called.
    return !!StaticConfig.configCode && this.online.currentGitBranch === 'master';
  }

  /** From now on phones that follow get each edit, and at once all that there is. */
  protected changeLive(live: boolean): void {
    // Switching off only lowers the flag; nothing is sent then.
    StaticOnlineConfig.live = live;
    if (live) {
      void this.onlineConfig.savingLiveFull();
    }
  }

  /** Branches are chosen and made in the same place. */
  protected chooseBranch(): void {
    StaticOnlineConfig.selectedTab = TABS.versions;
    // The tab is not shown yet.
    setTimeout(() => document.getElementById('current-branch')?.focus());
  }

  protected leaveCommit(): void {
    // The reload starts only when `drop` emits; if it ends without a value, the configuration
    // stays as it is.
    this.unsavedChanges.drop().subscribe(() => this.reload.launchReload('WebSaveConfig'));
  }

  protected goBack(): void {
    this.backButton.navigateBack();
  }

  protected onRightClick(event: Event): void {
    if (!this.parameters.isRightClickEnable()) {
      event.preventDefault();
    }
    // Unlike `onPress`, a right click doesn't ask whether the page is edited: it selects in the
    // other modes as well.
    this.parameters.addElementExpended = false;
    const host = this.page.findElement(event.target);
    if (host?.closest('app-overlay')) {
      this.openPageOf(host.id);
    } else {
      this.select(event.target);
    }
  }

  /** What stands in a modal or a drawer is edited on its own page, which opens first. */
  private openPageOf(id: string): void {
    // Both are looked up before anything closes. A piece that isn't stored, or that belongs to the
    // global configuration and so has no page to open, leaves the screen as it is.
    const stored = ConfigBrowserService.getConfigPieceById(id);
    const page = ConfigBrowserService.getPageFromConfigPiece(id);
    if (stored && page && page !== 'globalConfig') {
      this.transfer.closeAllModal();
      this.transfer.closeAllDrawer();
      // The piece is focused after the navigation, so that the mark is looked for on the page that
      // shows it.
      void openPage(this.router, page.object.route).then(() => this.edit(stored));
    }
  }

  /** While the page is edited, a press selects and does nothing else. */
  private onPress(event: Event): void {
    if (!this.page.isEditing()) {
      return;
    }
    // In the capture phase this stops the event above the page, before a button in it can react.
    // The default is prevented for the click alone: preventing it on `mousedown` would also keep
    // the browser from starting a drag.
    event.stopPropagation();
    if (event.type === 'click') {
      event.preventDefault();
      this.select(event.target);
    }
  }

  private select(target: EventTarget | null): void {
    const host = this.page.findElement(target);
    // A press beside any element, or on one whose piece has no id or isn't stored, keeps the
    // current selection.
    const id = host && this.page.pieceOf(host)?.id;
    const stored = id && ConfigBrowserService.getConfigPieceById(id);
    if (stored) {
      // This comes before `edit`: PageMark scrolls to an element whose id it doesn't know yet.
      // After a press on the fifth row of a list it would otherwise jump to the first.
      this.mark.stayAt(id);
      this.edit(stored);
    }
  }

  private edit(stored: StoredPiece): void {
    StaticOnlineConfig.selectedTab = TABS.page;
    // PageMark reads the focused element at the next render and moves the frame there.
    StaticOnlineConfig.updateFocusedElement(stored);
    // In a narrow window the form stands above the phone.
    document.querySelector('.workspace')?.scrollIntoView({ behavior: 'smooth' });
  }
}
