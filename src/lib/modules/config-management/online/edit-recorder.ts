import { inject } from '@angular/core';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import type { ProjectGlobalConfig } from '#lib/config-management/global-pieces/project-global-config';
import { requireComplete } from '#lib/config-management/editing/change-record';
import type { ChangeRecord } from '#lib/config-management/editing/change-record';
import { ConfigWriterService } from '#lib/config-management/editing/config-writer.service';
import { reComputeOrders } from '#lib/config-management/editing/edit-pieces';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConfigStyleService } from '#lib/config-management/appearance/config-style.service';
import { ConfigTranslationService } from '#lib/config-management/appearance/config-translation.service';
import type {
  ConfigVersion,
  ImpactedConfig,
  ProjectConfiguration,
} from '#lib/documents/config-document';
import { ConfigLocalStorageService } from '#lib/config-management/settings/config-local-storage.service';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/tree/config-browser.service';
import { applyCommit } from '#lib/config-management/versions/apply-commit';
import { getCommitToSave } from './commit-to-save';
import { refreshEditedSettings, toEditedForm } from './edited-settings';
import { GitConsistencyService } from './git-consistency.service';
import { NoticesService } from './notices.service';
import { OnlineConfigService } from './online-config.service';

/** The one way by which edits get into the configuration. */
export abstract class EditRecorder {
  protected readonly notices = inject(NoticesService);
  protected readonly localStorage = inject(ConfigLocalStorageService);
  private readonly writer = inject(ConfigWriterService);
  private readonly online = inject(OnlineConfigService);
  private readonly consistency = inject(GitConsistencyService);
  private readonly reload = inject(ConfigReloadService);
  private readonly styles = inject(ConfigStyleService);
  private readonly translations = inject(ConfigTranslationService);

  /**
   * Makes an edit, keeps it as a commit and shows the page again. Answers false when the edit is refused,
   * which the designer is told: the configuration is then as before. Fails for an edit that makes no sense.
   */
  saveConfigRaw(change: ChangeRecord): boolean {
    if (StaticOnlineConfig.currentGitCommit) {
      this.notices.ask({
        title: "Impossible d'enregistrer",
        message:
          "La configuration actuelle correspond à un commit spéicifique, il n'est pas possible de d'enregistrer",
        displayCancel: false,
      });
      return false;
    }
    requireComplete(change);
    const before = StaticConfig.getWholeConfig();
    const draft = this.writer.write(before, change);
    if (!this.online.performConistencyTests(draft.configuration)) {
      return false;
    }
    draft.configuration.pages
      .filter(({ object }) => draft.impactedElements.routes.includes(object.route))
      .forEach(({ object }) => reComputeOrders(object.elements));
    const commit = getCommitToSave(
      change,
      draft.impactedElements,
      draft.configuration,
      this.describeSaved(before, change),
    );
    const { globalConfigRaw } = StaticConfig;
    this.install(commit.impactedConfig);
    if (commit.impactedConfig.globalConfig && change.type !== 'globalConfig') {
      refreshEditedSettings(globalConfigRaw, StaticConfig.globalConfigRaw);
    }
    this.consistency.recordedParts.note(commit.impactedConfig);
    void this.online.saveConfigToLocalStorage(commit);
    if (StaticOnlineConfig.live) {
      void this.online.saveLive(commit);
    }
    this.refreshFocusedElement(change);
    this.showPageAgain();
    return true;
  }

  /** The configuration without what the tabs changed in it before they save. */
  private describeSaved(configuration: ProjectConfiguration, { type }: ChangeRecord) {
    const saved = this.consistency.recordedParts.of(configuration);
    // The settings are saved with all their defaults, which nobody changed.
    return type === 'globalConfig'
      ? { ...saved, globalConfig: toEditedForm(saved.globalConfig) }
      : saved;
  }

  private showPageAgain(): void {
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

  private install(changes: ImpactedConfig): void {
    const version = StaticConfig.config.configVersion as ConfigVersion;
    version.configRaw = applyCommit(StaticConfig.getWholeConfig(), changes);
    if (changes.translations) {
      this.translations.setTranslations(changes.translations);
    }
    if (changes.css) {
      this.styles.createCssStrings(changes.css);
    }
    if (changes.globalConfig) {
      showStyleSheets(changes.globalConfig);
    }
  }

  private refreshFocusedElement(change: ChangeRecord): void {
    if (change.type === 'updateElement' || change.type === 'updateElementAndStyle') {
      const saved = ConfigBrowserService.getConfigPieceById(change.elementRaw.object.id as string);
      if (saved && StaticOnlineConfig.focusedElement) {
        StaticOnlineConfig.updateFocusedElement(saved);
      }
    }
  }
}

/** Pages take the project's own style sheets from the settings as they were loaded. */
function showStyleSheets(settings: ProjectConfiguration['globalConfig']): void {
  const { globalConfigDecoded } = StaticConfig.config;
  if (globalConfigDecoded) {
    const { globalCss } = StaticDecoder.configDecodeRec<ProjectGlobalConfig>(settings, true);
    globalConfigDecoded.globalCss = globalCss;
  }
}
