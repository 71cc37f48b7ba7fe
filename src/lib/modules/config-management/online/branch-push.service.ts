import type { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { changeAt } from '#lib/config-management/online/editing/change-referee';
import type { Answers } from '#lib/config-management/online/editing/change-referee';
import { describeSent } from '#lib/config-management/online/editing/lost-edits';
import { mendVersion } from '#lib/config-management/online/editing/mend-version';
import { remakeEdits } from '#lib/config-management/online/editing/remake-edits';
import type { RemadeEdits } from '#lib/config-management/online/editing/remake-edits';
import { ConfigurationServer } from '#lib/config-management/loading/configuration-server';
import { createEmptyConfiguration } from '#lib/config-management/loading/empty-configuration';
import type { EditedBranch } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { warnOfKeylessTables } from '#lib/config-management/online/tree/keyless-tables';
import { warnOfLostReferences } from '#lib/config-management/online/tree/lost-references';
import { contentOf, withPart } from '#lib/config-management/online/versions/commit-parts';
import type { CommitPart } from '#lib/config-management/online/versions/commit-parts';
import { mergeCommits } from '#lib/config-management/online/versions/merge-commits';
import { toCommit } from '#lib/config-management/online/versions/pending-commit';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import { PendingCommits } from '#lib/config-management/online/versions/pending-commits';
import type {
  ImpactedConfig,
  ProjectConfiguration,
  StoredDatabaseManager,
} from '#lib/documents/config-document';
import type { PushReply } from '#lib/documents/server-messages';
import { ManageGitService } from './manage-git.service';
import { NoticesService } from './notices.service';
import { ValueChoices } from './value-choices';

/** Until a message that needs reading is gone, in milliseconds. */
export const READING_TIME = 10_000;

const BACK_END_WAITS =
  'Le back-end ne connaît pas encore cette base de données : « Update back », dans « Config globale », la lui donne.';

/** What a branch holds with a commit of it. */
export interface BranchVersion {
  commitId: string;
  configuration: ProjectConfiguration;
}

export interface PushedVersion extends BranchVersion {
  /** What the designer has to know of the others. */
  notices: string[];
}

/** What is pushed, and how. */
export interface Push {
  ids: readonly string[];
  note: string;
  /** Whether all edits become one commit. */
  merge: boolean;
}

/** Pushes edits, as they are made on what the branch holds at that moment. */
@Injectable({ providedIn: 'root' })
export class BranchPushService {
  private readonly pending = inject(PendingCommits);
  private readonly server = inject(ConfigurationServer);
  private readonly git = inject(ManageGitService);
  private readonly notices = inject(NoticesService);
  /** A commit never changes, and most pushes find the branch where it was. */
  private lastRead?: BranchVersion & { projectCode: string };
  /** The migrations that the back end was sent for itself, as JSON texts. */
  readonly sentMigrations = new Set<string>();
  /** Says which migrations of a database would fail. The designer's screen knows how to try them. */
  findDatabaseFaults: (schema: StoredDatabaseManager) => Promise<string[]> = () =>
    Promise.resolve([]);

  /** Takes what a load has read. */
  remember(projectCode: string, version: BranchVersion): void {
    this.lastRead = { projectCode, ...version };
  }

  async readNewest([projectCode, branch]: EditedBranch): Promise<BranchVersion> {
    const { configCommitId: commitId = '' } = await firstValueFrom(
      this.server.getInfoOfBranch(projectCode, branch),
    );
    const { lastRead } = this;
    if (lastRead?.projectCode !== projectCode || lastRead.commitId !== commitId) {
      const configuration = await this.readCommit(projectCode, commitId);
      this.remember(projectCode, { commitId, configuration });
      return { commitId, configuration };
    }
    return lastRead;
  }

  /**
   * Ends with what the branch holds once the edits are there. Those that can't be made there wait. Ends with
   * nothing when all of them do, or when the designer leaves open whose changes count.
   */
  async push(
    place: EditedBranch,
    push: Push,
    begin: () => void,
  ): Promise<PushedVersion | undefined> {
    const choices = new ValueChoices();
    let refusedId: string | undefined;
    for (;;) {
      const newest = await this.readNewest(place);
      const remade = await this.remake(place, newest, push.ids, choices.answers);
      const open = choices.findOpen(remade.questions, newest.commitId);
      if (open.length > 0) {
        const given = await firstValueFrom(this.notices.chooseValues(open));
        if (!given) {
          return undefined;
        }
        choices.take(given, open, newest.commitId);
        continue;
      }
      const notices = describeOthers(remade);
      const migrations = findNewMigrations(newest.configuration, remade.configuration);
      if (remade.commits.length === 0) {
        this.notices.show(notices.join('\n'), READING_TIME);
        return undefined;
      }
      const [before, after] = [newest, remade].map(({ configuration }) => configuration);
      notices.push(
        ...warnOfLostReferences(before, after),
        ...warnOfKeylessTables(before.globalConfig, after.globalConfig),
      );
      if (!(await this.pending.noteSent(place, describeSent(remade)))) {
        continue;
      }
      begin();
      try {
        const reply = await this.send(place, push, remade.commits, newest.commitId);
        const isFollowed =
          reply.backEndFollows ||
          migrations.every((migration) => this.sentMigrations.has(migration));
        return {
          commitId: reply.commitId ?? '',
          notices: isFollowed ? notices : [...notices, BACK_END_WAITS],
          configuration: remade.configuration,
        };
      } catch (failure) {
        // Somebody was faster, unless the server only says so.
        if (!hasBranchMoved(failure) || refusedId === newest.commitId) {
          throw failure;
        }
        refusedId = newest.commitId;
      }
    }
  }

  private async send(
    place: EditedBranch,
    { note, merge }: Push,
    commits: PendingCommit[],
    baseCommitId: string,
  ): Promise<PushReply['body']> {
    const sent = merge ? [mergeCommits(commits, note)] : commits.map(toCommit);
    const reply = await firstValueFrom(this.git.saveMultiToGit(place, sent, note, baseCommitId));
    const ids = commits.map(({ id }) => id);
    // A server that names its commit refuses what would replace the changes of others.
    await this.pending.settleCommits(...place, ids, 'pushed', !!reply.commitId);
    return reply;
  }

  private async remake(
    place: EditedBranch,
    { commitId, configuration }: BranchVersion,
    ids: readonly string[],
    answers: Answers,
  ): Promise<RemadeEdits> {
    const stored = await this.pending.getKnownCommits(...place);
    const known = await Promise.all(
      stored.map((commit) => this.describeOlder(place[0], commit, commitId)),
    );
    const chosen = known.filter(({ id, settled }) => !settled && ids.includes(id));
    const remade = remakeEdits(configuration, chosen, { known, answers });
    const fault = await this.findDatabaseFault(configuration, remade.configuration);
    if (!fault) {
      return remade;
    }
    const isSound = (commit: PendingCommit) =>
      !changeAt(commit, ['globalConfig', 'object', 'databaseManager']);
    const sound = remakeEdits(configuration, chosen.filter(isSound), { known, answers });
    chosen.filter((commit) => !isSound(commit)).forEach(({ id }) => sound.failures.set(id, fault));
    return sound;
  }

  /** What a new device would say to the database, when two designers have changed it. */
  private async findDatabaseFault(
    branch: ProjectConfiguration,
    merged: ProjectConfiguration,
  ): Promise<string | undefined> {
    // While another branch loads, there is none.
    const edited = StaticConfig.config.configVersion?.configRaw ?? branch;
    const [before, after, tried] = [branch, merged, edited].map(
      ({ globalConfig }) => globalConfig.object.databaseManager?.object ?? {},
    );
    const isAs = (schema: typeof after) =>
      JSON.stringify(schema.migrations) === JSON.stringify(after.migrations);
    if (isAs(before) || isAs(tried)) {
      return undefined;
    }
    const [faults, known] = [
      await this.findDatabaseFaults(after),
      await this.findDatabaseFaults(before),
    ];
    return faults.find((fault) => !known.includes(fault));
  }

  /** Of the oldest edits only the commit is known that each part began from. */
  private async describeOlder(
    projectCode: string,
    commit: PendingCommit,
    newestId: string,
  ): Promise<PendingCommit> {
    const bases = Object.entries(commit.bases) as [CommitPart, string][];
    if (commit.change || bases.every(([, commitId]) => commitId === newestId)) {
      return commit;
    }
    let before: ImpactedConfig = {};
    for (const [part, commitId] of bases) {
      const configuration = await this.readCommit(projectCode, commitId);
      before = withPart(before, part, contentOf(configuration, part));
    }
    return { ...commit, before };
  }

  private async readCommit(projectCode: string, commitId: string): Promise<ProjectConfiguration> {
    const { configRaw } = await firstValueFrom(this.server.getVersion(projectCode, commitId));
    // Some servers know nothing of a project until something is pushed.
    const isEmpty = Object.keys(configRaw).length === 0;
    return mendVersion(isEmpty ? createEmptyConfiguration() : configRaw);
  }
}

/** The migrations that only the newer version has, or has so, as JSON texts. */
function findNewMigrations(before: ProjectConfiguration, after: ProjectConfiguration): string[] {
  const [known, all] = [before, after].map(({ globalConfig }) =>
    Object.values(globalConfig.object.databaseManager?.object.migrations ?? {})
      .filter(({ disabled }) => !disabled)
      .map((migration) => JSON.stringify(migration)),
  );
  return all.filter((migration) => !known.includes(migration));
}

function describeOthers({ commits, failures, notices }: RemadeEdits): string[] {
  if (commits.length + failures.size === 0) {
    // Another tab was faster.
    return ['Ces commits ne sont plus en attente'];
  }
  const reasons = [...new Set(failures.values())].join(', ');
  return [...notices, ...(reasons ? [`${failures.size} commit(s) en attente : ${reasons}`] : [])];
}

/** The server has an error of its own for this. Whatever else it refuses stays refused. */
function hasBranchMoved(failure: unknown): boolean {
  const { status, error } = failure as HttpErrorResponse;
  return (
    status === 409 && (error as { errorCode?: string } | null)?.errorCode === 'BranchMovedException'
  );
}
