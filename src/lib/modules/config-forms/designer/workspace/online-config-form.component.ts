import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ConnectionService } from '#lib/config-management/online/connection.service';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';
import { ConnectionComponent } from './connection/connection.component';
import { ElementConfigFormComponent } from './page/element-config-form.component';
import { PageFormComponent } from './page/page-form.component';
import { TabCssComponent } from './css/tab-css.component';
import { TABS } from './tabs';
import { TranslationComponent } from './translations/translation.component';
import { GitComponent } from './versions/git.component';

/** The tabs in which the designer works. */
@Component({
  selector: 'app-online-config-form-cmp',
  imports: [
    ConnectionComponent,
    ElementConfigFormComponent,
    GitComponent,
    PageFormComponent,
    TabCssComponent,
    TranslationComponent,
  ],
  templateUrl: './online-config-form.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OnlineConfigFormComponent {
  protected readonly tabs = TABS;
  protected readonly state = StaticOnlineConfig;
  private readonly connection = inject(ConnectionService);

  protected get isLoaded(): boolean {
    return (
      this.connection.isConnected &&
      ['fullLoaded', 'fullReloaded'].includes(StaticConfig.configLoading.value)
    );
  }

  protected isEnabled(tab: number): boolean {
    return tab === TABS.connection || this.isLoaded;
  }
}
