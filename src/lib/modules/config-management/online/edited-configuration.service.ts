import { inject, Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { ConfigStyleService } from '#lib/config-management/loading/appearance/config-style.service';
import { ConfigTranslationService } from '#lib/config-management/loading/appearance/config-translation.service';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { ConfigVersion, ProjectConfiguration } from '#lib/documents/config-document';
import { replaceProjectStyles } from '#lib/dynamic/pages/dynamic-page/project-styles';
import { refreshEditedSettings } from './edited-settings';
import { RecordedParts } from './recorded-parts';
import { isSameConfiguration } from './same-configuration';

/** Puts changed configurations in the place of the one that is edited, with all that shows it. */
@Injectable({ providedIn: 'root' })
export class EditedConfigurationService {
  /** Counts the configurations that were put in place. */
  revision = 0;
  /** Emits when forms have to take over what was not changed in them. */
  readonly replaced = new Subject<void>();

  private readonly reload = inject(ConfigReloadService);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly styles = inject(ConfigStyleService);
  private readonly translations = inject(ConfigTranslationService);
  private readonly recordedParts = inject(RecordedParts);

  /** Takes a configuration that an edit has changed. The page has to be shown again. */
  install(configuration: ProjectConfiguration): void {
    const before = StaticConfig.getWholeConfig();
    this.revision++;
    (StaticConfig.config.configVersion as ConfigVersion).configRaw = configuration;
    if (configuration.translations !== before.translations) {
      this.translations.setTranslations(configuration.translations);
    }
    if (configuration.css !== before.css) {
      // An older version has no classes, and is there again when the edit that brought some is dropped.
      this.styles.createCssStrings(configuration.css ?? {});
    }
    if (configuration.globalConfig !== before.globalConfig) {
      readStyleSheets(configuration.globalConfig);
    }
    if (configuration.css !== before.css || configuration.globalConfig !== before.globalConfig) {
      const { cssString, globalConfigDecoded } = StaticConfig.config;
      replaceProjectStyles(cssString.web, globalConfigDecoded?.globalCss.web ?? '');
    }
  }

  /** Takes what somebody else made of the configuration. What is typed stays, and so does the page on screen. */
  replace(configuration: ProjectConfiguration): void {
    const edited = StaticConfig.getWholeConfig();
    if (isSameConfiguration(configuration, this.recordedParts.of(edited))) {
      return;
    }
    const typed = this.recordedParts.keepTyped(configuration);
    // The tests are edited in place, and nowhere else.
    const tests = structuredClone(typed.tests);
    typed.tests = tests && Object.assign(edited.tests ?? {}, tests);
    this.install(typed);
    this.recordedParts.noteAll(configuration);
    if (!isSame(configuration.globalConfig, edited.globalConfig)) {
      refreshEditedSettings(edited.globalConfig, configuration.globalConfig);
    }
    // Phones that follow have not got what others changed.
    StaticOnlineConfig.partSendSinceLastComplet = Infinity;
    this.replaced.next();
    this.showChanges(edited, typed);
  }

  /** Leaves the page alone when it looks as before: somebody may be trying it out. */
  private showChanges(before: ProjectConfiguration, after: ProjectConfiguration): void {
    const { currentRoute } = StaticConfig.currentState.value;
    const shown = before.pages.find(({ object }) => object.route === currentRoute);
    const page =
      after.pages.find(({ object }) => object.id === shown?.object.id) ??
      after.pages.find(({ object }) => object.route === currentRoute);
    const parts = ['globalConfig', 'css', 'translations'] as const;
    if (isSame(shown, page) && parts.every((part) => isSame(before[part], after[part]))) {
      StaticConfig.configLoading.next('fullReloaded');
      return;
    }
    if (page?.object.route !== currentRoute) {
      this.restorePage(page?.object.route ?? null);
    }
    this.showPageAgain();
  }

  showPageAgain(): void {
    const { configCode, config, currentDbName } = StaticConfig;
    if (this.localStorage.getSavedState().projectCode !== configCode) {
      // The first page of the project has not opened yet.
      this.localStorage.saveState({
        projectCode: configCode,
        projectTag: config.configInfo?.tag ?? null,
        pageData: null,
        nonPersistedStoreData: null,
        flows: null,
        history: null,
        databaseName: currentDbName ?? null,
      });
    }
    this.reload.reloadCurrentPage();
  }

  /** Says which page is shown next. */
  restorePage(route: string | null): void {
    const state = this.localStorage.getSavedState();
    const pageData = route === null ? null : { ...state.pageData, currentRoute: route };
    this.localStorage.saveState({ ...state, pageData });
  }
}

/** Pages take the project's own style sheets from the settings as they were loaded. */
function readStyleSheets(settings: ProjectConfiguration['globalConfig']): void {
  const { globalConfigDecoded } = StaticConfig.config;
  if (globalConfigDecoded) {
    const { globalCss } = StaticDecoder.configDecodeRec<ProjectGlobalConfig>(settings, true);
    globalConfigDecoded.globalCss = globalCss;
  }
}

function isSame(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
