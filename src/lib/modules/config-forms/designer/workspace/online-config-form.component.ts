/*
 * Hosts the tabs of the designer and decides which of them can be used, from the connection and
 * the loading state of the configuration. Connection and readme are always open, a few tabs need
 * only a load that has begun, and the rest wait until it is complete. The answers are getters over
 * shared static state, read again at each check of the template, so nothing is stored here.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ConnectionService } from '#lib/config-management/online/connection.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { AssetComponent } from './assets/asset.component';
import { ConnectionComponent } from './connection/connection.component';
import { ClosedPageComponent } from './page/closed-page.component';
import { ElementConfigFormComponent } from './page/element-config-form.component';
import { PageFlowComponent } from './flows/page-flow.component';
import { LogTableComponent } from './log/log-table.component';
import { PageFormComponent } from './page/page-form.component';
import { TabCssComponent } from './css/tab-css.component';
import { ReadmeComponent } from './readme/readme.component';
import { GlobalConfigComponent } from './settings/global-config.component';
import { TABS } from './tabs';
import { TestConfigComponent } from './tests/test-config.component';
import { TranslationComponent } from './translations/translation.component';
import { VersionsTabComponent } from './versions/versions-tab.component';

/** The tabs in which the designer works. */
@Component({
  selector: 'app-online-config-form-cmp',
  imports: [
    GlobalConfigComponent,
    AssetComponent,
    ClosedPageComponent,
    ConnectionComponent,
    ElementConfigFormComponent,
    LogTableComponent,
    PageFlowComponent,
    PageFormComponent,
    ReadmeComponent,
    TabCssComponent,
    TestConfigComponent,
    TranslationComponent,
    VersionsTabComponent,
  ],
  templateUrl: './online-config-form.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OnlineConfigFormComponent {
  protected readonly tabs = TABS;
  /**
   * The class itself is handed to the template, which can reach only members of the component.
   */
  protected readonly state = StaticOnlineConfig;
  private readonly connection = inject(ConnectionService);

  protected get isLoaded(): boolean {
    // Both the first full load and a later full reload count. Being loaded implies being launched,
    // as neither state is 'no'.
    return (
      this.connection.isConnected &&
      ['fullLoaded', 'fullReloaded'].includes(StaticConfig.configLoading.value)
    );
  }

  /** A project is loaded, or about to be. */
  protected get isLaunched(): boolean {
    return this.connection.isConnected && StaticConfig.configLoading.value !== 'no';
  }

  /** While a load begins there is no project on whose versions anybody could act. */
  protected get isProjectKnown(): boolean {
    return !!StaticConfig.configCode;
  }

  protected isEnabled(tab: number): boolean {
    // A tab that is missing from this list, and is not free, waits for the full load, so a newly
    // added tab gets the strictest rule by default.
    const needsOnlyLaunch: number[] = [
      TABS.versions,
      TABS.assets,
      TABS.translations,
      TABS.flows,
      TABS.log,
    ];
    const isFree = tab === TABS.connection || tab === TABS.readme;
    // With a connection and a loading state that is neither 'no' nor one of the two full ones,
    // TABS.assets is enabled while a tab outside the list is not. Without a connection only the
    // free tabs remain.
    return isFree || (needsOnlyLaunch.includes(tab) ? this.isLaunched : this.isLoaded);
  }
}
