import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, firstValueFrom } from 'rxjs';
import { findLostEdits } from '#lib/config-management/online/editing/lost-edits';
import { mendVersion } from '#lib/config-management/online/editing/mend-version';
import { remakeEdits } from '#lib/config-management/online/editing/remake-edits';
import { ConfigAccessorService } from '#lib/config-management/loading/config-accessor.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { isStillEdited } from '#lib/config-management/model/state/edited-branch';
import type { EditedBranch } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { applyCommit } from '#lib/config-management/loading/apply-commit';
import { contentOf } from '#lib/config-management/online/versions/commit-parts';
import type { CommitPart } from '#lib/config-management/online/versions/commit-parts';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import { PendingCommits } from '#lib/config-management/online/versions/pending-commits';
import type { CommitsChange } from '#lib/config-management/online/versions/pending-commits';
import type { ConfigVersion, ProjectConfiguration } from '#lib/documents/config-document';
import { TIMERS } from '#lib/shared/timers';
import { BranchPushService } from './branch-push.service';
import type { BranchVersion, PushedVersion } from './branch-push.service';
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
    this.pending.changes
      .pipe(takeUntilDestroyed())
      .subscribe((change) => void this.followOtherTab(change));
  }

  /** Ends once the edit is gone from the screen, and from what is still to be pushed. */
  async drop(place: EditedBranch, id: string): Promise<void> {
    await this.pending.settleCommits(...place, [id], 'dropped');
    await this.makeAgain(place);
  }

  /**
   * Goes on from the newest version of a branch, after a push to it or when all that was to be pushed waits.
   * When the server does not say what that is, it is what was pushed.
   */
  async follow(place: EditedBranch, pushed?: PushedVersion): Promise<void> {
    const newest = await this.readNewest(place).catch((failure: unknown) => {
      console.error('The newest version of the branch could not be read', failure);
      return pushed;
    });
    if (newest) {
      await this.standOn(place, newest);
    }
  }

  /** When a branch is to be checked; nothing when all is certain. */
  async findCheckTime(place: EditedBranch): Promise<Date | undefined> {
    const unchecked = (await this.pending.getKnownCommits(...place)).filter(isUnchecked);
    const times = unchecked.map(({ uncheckedSince = 0 }) => uncheckedSince);
    return times.length > 0 ? new Date(Math.max(...times) + TIMERS.consistencyCheck) : undefined;
  }

  /**
   * Ends with the pushed edits that are not on the branch any more: a server may let others replace them.
   * While there are none, the designer goes on from what the branch holds.
   */
  async checkPushed(place: EditedBranch): Promise<PendingCommit[]> {
    // What is pushed from now on may come too late for the version that is read.
    const known = await this.pending.getKnownCommits(...place);
    const unchecked = known.filter(isUnchecked);
    const newest = await this.readNewest(place);
    const lost = findLostEdits(newest.configuration, known).filter(
      (commit) => commit.settled === 'pushed' && unchecked.includes(commit),
    );
    // Another tab may have pushed a moment ago, and somebody may still put his version in the place of that.
    const pushedBefore = Date.now() - TIMERS.consistencyCheck / 2;
    const kept = unchecked.filter(
      (commit) => !lost.includes(commit) && (commit.uncheckedSince ?? 0) <= pushedBefore,
    );
    await this.pending.confirmCommits(place, kept);
    if (lost.length === 0) {
      await this.standOn(place, newest);
    }
    return lost;
  }

  /** Has lost edits wait for another push, or forgets them, and goes on from what the branch holds. */
  async settleLost(place: EditedBranch, lost: PendingCommit[], isWanted: boolean): Promise<void> {
    await (isWanted
      ? this.pending.restoreCommits(place, lost)
      : this.pending.confirmCommits(place, lost));
    await this.follow(place);
    StaticOnlineConfig.forceReloadCommits?.next();
  }

  private async followOtherTab({ place, pushed }: CommitsChange): Promise<void> {
    if (!isStillEdited(place)) {
      return;
    }
    await (pushed.length > 0 ? this.follow(place) : this.makeAgain(place));
    StaticOnlineConfig.forceReloadCommits?.next();
  }

  private async readNewest(place: EditedBranch): Promise<BranchVersion> {
    // A load may still stand on what was there before a push.
    await this.endLoad();
    const here = this.pending.arrived;
    const newest = await this.branchPush.readNewest(place);
    this.pending.arrived = this.pending.arrived.filter((each) => !here.includes(each));
    return newest;
  }

  private async standOn(place: EditedBranch, newest: BranchVersion): Promise<void> {
    const version = StaticConfig.config.configVersion;
    const isLookedAt = StaticOnlineConfig.currentGitCommit || getLaunchedTag();
    if (version && isStillEdited(place) && !isLookedAt) {
      this.branches.set(version, newest.configuration);
      version.configCommitId = newest.commitId || version.configCommitId;
      await this.makeAgain(place);
    }
  }

  private async endLoad(): Promise<void> {
    await firstValueFrom(StaticConfig.configLoading.pipe(filter((state) => /^full/.test(state))));
  }

  private async makeAgain(place: EditedBranch): Promise<void> {
    await this.endLoad();
    let known: PendingCommit[] = [];
    let revision: number | undefined;
    // Somebody may go on editing meanwhile.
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
    const { projectCode, configCommitId } = version;
    const branch = this.localStorage.getCurrentGitBranch(projectCode);
    const known = await this.pending.getKnownCommits(projectCode, branch);
    const configRaw = mendVersion(version.configRaw);
    const { tests, translations } = configRaw;
    // These are edited in place.
    const configuration = { ...configRaw, ...structuredClone({ tests, translations }) };
    this.branches.set(version, configuration);
    this.branchPush.remember(projectCode, { commitId: configCommitId, configuration });
    version.configRaw = this.make(configRaw, configCommitId, known);
    if (this.pending.arrived.length > 0) {
      // They may have come after the version that was read.
      void this.follow([projectCode, branch]);
    }
    return version;
  }

  private make(
    branch: ProjectConfiguration,
    commitId: string,
    known: PendingCommit[],
  ): ProjectConfiguration {
    const arrived = this.pending.arrived
      .filter(({ place }) => isStillEdited(place))
      .map(({ commit }) => commit);
    const edits = [
      ...arrived.filter(({ id }) => !known.some((commit) => commit.id === id)),
      ...known.filter(({ id, settled }) => !settled || arrived.some((commit) => commit.id === id)),
    ];
    const unchanged = edits.length === known.length && applyAsMade(branch, commitId, edits);
    if (unchanged) {
      this.failures = new Map();
      return unchanged;
    }
    const { configuration, failures, notices } = remakeEdits(branch, edits, { known });
    this.failures = failures;
    notices.forEach((notice) => this.notices.show(notice));
    return configuration;
  }
}

function isUnchecked({ settled, uncheckedSince }: PendingCommit): boolean {
  return !!settled && !!uncheckedSince;
}

/** Most loads find the branch as it was. Nothing when an edit began from anything else, as in another tab. */
function applyAsMade(
  branch: ProjectConfiguration,
  commitId: string,
  edits: readonly PendingCommit[],
): ProjectConfiguration | undefined {
  let configuration = branch;
  for (const { bases, before, impactedConfig } of edits) {
    const isAsBefore = (Object.entries(bases) as [CommitPart, string][]).every(
      ([part, base]) =>
        base === commitId &&
        (!before || isSameText(contentOf(configuration, part), contentOf(before, part))),
    );
    if (!isAsBefore) {
      return undefined;
    }
    configuration = applyCommit(configuration, impactedConfig);
  }
  return configuration;
}

function isSameText(one: unknown, other: unknown): boolean {
  return one === other || JSON.stringify(one) === JSON.stringify(other);
}
