import { Injectable, inject } from '@angular/core';
import { ConfigStyleService } from '#lib/config-management/loading/appearance/config-style.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import type { ConfigVersion, StyleClasses } from '#lib/documents/config-document';
import { OnlineConfigManagerService } from './online-config-manager.service';

/** The style classes of the project that is being edited. */
@Injectable({ providedIn: 'root' })
export class StyleClassesService {
  private readonly styles = inject(ConfigStyleService);
  private readonly manager = inject(OnlineConfigManagerService);

  /** None in a configuration that still has to be brought up to date. */
  get all(): StyleClasses {
    return StaticConfig.getWholeConfig().css ?? {};
  }

  /** Shows changed classes in the simulator. The next edit that touches styles records them. */
  change(changed: StyleClasses): void {
    const { configRaw } = StaticConfig.config.configVersion as ConfigVersion;
    configRaw.css = { ...configRaw.css, ...changed };
    this.styles.createCssStrings(configRaw.css);
  }

  /** Records the classes with the page on screen, for changes that belong to no piece. */
  saveWithStyles(): void {
    const { currentRoute } = StaticConfig.currentState.value;
    const page = ConfigBrowserService.getPage(currentRoute);
    if (page) {
      const edit = { updatePageRoute: currentRoute, pageRaw: page };
      this.manager.saveConfigRaw({ type: 'updatePageAndStyle', ...edit });
    }
  }
}
