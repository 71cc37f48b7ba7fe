import { inject } from '@angular/core';
import { requireComplete } from '#lib/config-management/online/editing/change-record';
import type { ChangeRecord } from '#lib/config-management/online/editing/change-record';
import { completeSettings } from '#lib/config-management/online/editing/complete-settings';
import { ConfigWriterService } from '#lib/config-management/online/editing/config-writer.service';
import { reComputeOrders } from '#lib/config-management/online/editing/edit-pieces';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { warnOfLostReferences } from '#lib/config-management/online/tree/lost-references';
import { applyCommit } from '#lib/config-management/loading/apply-commit';
import { READING_TIME } from './branch-push.service';
import { getCommitToSave } from './commit-to-save';
import { EditedConfigurationService } from './edited-configuration.service';
import { refreshEditedSettings } from './edited-settings';
import { NoticesService } from './notices.service';
import { OnlineConfigService } from './online-config.service';
import { RecordedParts } from './recorded-parts';

type StoredSettings = ProjectConfiguration['globalConfig'];

/** The one way by which edits get into the configuration. */
export abstract class EditRecorder {
  protected readonly notices = inject(NoticesService);
  protected readonly edited = inject(EditedConfigurationService);
  private readonly writer = inject(ConfigWriterService);
  private readonly online = inject(OnlineConfigService);
  private readonly recordedParts = inject(RecordedParts);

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
    this.edited.install(applyCommit(before, commit.impactedConfig));
    const known = findKnownSettings(change) ?? before.globalConfig;
    if (JSON.stringify(known) !== JSON.stringify(StaticConfig.globalConfigRaw)) {
      refreshEditedSettings(known, StaticConfig.globalConfigRaw);
    }
    this.recordedParts.note(commit.impactedConfig);
    void this.online.saveConfigToLocalStorage(commit);
    if (StaticOnlineConfig.live) {
      void this.online.saveLive(commit);
    }
    this.refreshFocusedElement(change);
    this.edited.showPageAgain();
    const warnings = warnOfLostReferences(before, StaticConfig.getWholeConfig());
    if (warnings.length > 0) {
      this.notices.show(warnings.join('\n'), READING_TIME);
    }
    return true;
  }

  /** The configuration without what the tabs changed in it before they save. */
  private describeSaved(configuration: ProjectConfiguration, change: ChangeRecord) {
    // Migrations that were refused stand in the configuration already.
    const older = change.type === 'migration' && change.olderConfig;
    const saved = this.recordedParts.of(older || configuration);
    // The settings are saved with all their defaults, which nobody changed.
    return change.type === 'globalConfig'
      ? { ...saved, globalConfig: completeSettings(saved.globalConfig) }
      : saved;
  }

  private refreshFocusedElement(change: ChangeRecord): void {
    const inHand = StaticOnlineConfig.focusedElement?.value.raw;
    switch (change.type) {
      case 'updateElement':
      case 'updateElementAndStyle':
        return this.focus(change.elementRaw);
      case 'updatePage':
      case 'updatePageAndStyle':
      case 'globalConfig':
        // It may follow an action that was saved with them.
        return inHand && this.focus(inHand);
    }
  }

  private focus({ object }: StoredPiece): void {
    const saved = ConfigBrowserService.getConfigPieceById(object.id as string);
    if (saved && StaticOnlineConfig.focusedElement) {
      StaticOnlineConfig.updateFocusedElement(saved);
    }
  }
}

/** What the form of the settings knows of them, unless that is what they were before the edit. */
function findKnownSettings(change: ChangeRecord): StoredSettings | undefined {
  switch (change.type) {
    case 'globalConfig':
      // One of their actions may follow another one that is saved with it.
      return change.newGlobalConfig;
    case 'migration':
      // One that was refused stands in the configuration already.
      return change.olderConfig?.globalConfig;
    default:
      return undefined;
  }
}
