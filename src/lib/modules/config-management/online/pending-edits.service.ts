import { inject, Injectable } from '@angular/core';
import { remakeEdits } from '#lib/config-management/editing/remake-edits';
import { ConfigAccessorService } from '#lib/config-management/loading/config-accessor.service';
import { ConfigLocalStorageService } from '#lib/config-management/settings/config-local-storage.service';
import { isStillEdited } from '#lib/config-management/state/edited-branch';
import type { EditedBranch } from '#lib/config-management/state/edited-branch';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';
import { applyCommit } from '#lib/config-management/versions/apply-commit';
import type { PendingCommit } from '#lib/config-management/versions/pending-commit';
import { PendingCommits } from '#lib/config-management/versions/pending-commits';
import type { ConfigVersion, ProjectConfiguration } from '#lib/documents/config-document';
import { BranchPushService } from './branch-push.service';
import type { BranchVersion } from './branch-push.service';
import { EditedConfigurationService } from './edited-configuration.service';
import { getLaunchedTag } from './launched-tag';
import { NoticesService } from './notices.service';

/** Makes the edits that are not pushed yet on the version of the branch that the designer stands on. */
@Injectable({ providedIn: 'root' })
export class PendingEditsService {
  /** Why some edits wait, by their ids. */
  failures: ReadonlyMap<string, string> = new Map();

  private readonly pending = inject(PendingCommits);
  private readonly edited = inject(EditedConfigurationService);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly notices = inject(NoticesService);
  private readonly branchPush = inject(BranchPushService);
  /** The loaded versions as their branch holds them. */
  private readonly branches = new WeakMap<ConfigVersion, ProjectConfiguration>();

  constructor() {
    inject(ConfigAccessorService).makeEdits = (version) => this.makeOn(version);
  }

  /** Ends once the edit is gone from the screen, and from what is still to be pushed. */
  async drop(place: EditedBranch, id: string): Promise<void> {
    await this.pending.settleCommits(...place, [id], 'dropped');
    await this.makeAgain(place);
  }

  /**
   * Goes on from the newest version of a branch, after a push to it. When the server does not say what that
   * is, it is what was pushed.
   */
  async follow(place: EditedBranch, pushed: BranchVersion): Promise<void> {
    const newest = await this.branchPush.readNewest(place).catch((failure: unknown) => {
      console.error('The newest version of the branch could not be read', failure);
      return pushed;
    });
    const version = StaticConfig.config.configVersion;
    if (
      version &&
      isStillEdited(place) &&
      !StaticOnlineConfig.currentGitCommit &&
      !getLaunchedTag()
    ) {
      this.branches.set(version, newest.configuration);
      version.configCommitId = newest.commitId;
      await this.makeAgain(place);
    }
  }

  private async makeAgain(place: EditedBranch): Promise<void> {
    let known: PendingCommit[] = [];
    let revision: number | undefined;
    while (revision !== this.edited.revision) {
      ({ revision } = this.edited);
      known = await this.pending.getKnownCommits(...place);
    }
    const version = StaticConfig.config.configVersion;
    const branch = version && this.branches.get(version);
    if (branch && isStillEdited(place)) {
      this.edited.replace(this.make(branch, version.configCommitId, known));
    }
  }

  private async makeOn(version: ConfigVersion): Promise<ConfigVersion> {
    const { projectCode, configCommitId, configRaw } = version;
    const branch = this.localStorage.getCurrentGitBranch(projectCode);
    const known = await this.pending.getKnownCommits(projectCode, branch);
    const { tests, translations } = configRaw;
    // These are edited in place.
    this.branches.set(version, { ...configRaw, ...structuredClone({ tests, translations }) });
    version.configRaw = this.make(configRaw, configCommitId, known);
    return version;
  }

  private make(
    branch: ProjectConfiguration,
    commitId: string,
    known: PendingCommit[],
  ): ProjectConfiguration {
    const edits = known.filter(({ settled }) => !settled);
    const standsHere = ({ bases }: PendingCommit) =>
      Object.values(bases).every((base) => base === commitId);
    // Most loads find the branch as it was.
    if (edits.length === known.length && edits.every(standsHere)) {
      this.failures = new Map();
      return edits.reduce(
        (configuration, { impactedConfig }) => applyCommit(configuration, impactedConfig),
        branch,
      );
    }
    const { configuration, failures, notices } = remakeEdits(branch, edits, { known });
    this.failures = failures;
    notices.forEach((notice) => this.notices.show(notice));
    return configuration;
  }
}
