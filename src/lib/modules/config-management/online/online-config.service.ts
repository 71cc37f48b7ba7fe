import { inject, Injectable } from '@angular/core';
import { firstValueFrom, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { path } from '#lib/config-management/loading/request-path';
import type { ConfigVersion, ProjectConfiguration } from '#lib/documents/config-document';
import type { BackEndSchema } from '#lib/documents/server-messages';
import { getEditedBranch, isStillEdited } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { toCommit } from '#lib/config-management/online/versions/pending-commit';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import { PendingCommits } from '#lib/config-management/online/versions/pending-commits';
import { BranchPushService, READING_TIME } from './branch-push.service';
import type { PushedVersion } from './branch-push.service';
import { findInconsistency } from './consistency-gate';
import { GitConsistencyService } from './git-consistency.service';
import { NoticesService } from './notices.service';
import { PendingEditsService } from './pending-edits.service';
import { ProjectRequests } from './project-requests';

const MASTER = 'master';

interface LiveContent {
  slot: string;
  version: ConfigVersion | null;
  configuration: ProjectConfiguration;
}

/** Saves edits: in this browser, to the branch on the server, and to phones that follow live. */
@Injectable({ providedIn: 'root' })
export class OnlineConfigService extends ProjectRequests {
  /** A push is under way. */
  webSaveInProgress = false;

  private readonly pending = inject(PendingCommits);
  private readonly branchPush = inject(BranchPushService);
  private readonly edits = inject(PendingEditsService);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly notices = inject(NoticesService);
  /** Ends with the live save that was asked for last. */
  private liveSaves = Promise.resolve();
  /** The version that following phones have got as a whole. */
  private liveVersion: ConfigVersion | null = null;

  /** Says what is wrong with a configuration, by default the edited one, and answers whether all is well. */
  performConistencyTests(configuration = StaticConfig.getWholeConfig()): boolean {
    const fault = findInconsistency(configuration);
    if (fault) {
      console.error(fault);
      this.notices.show(fault);
    }
    return !fault;
  }

  override updateBackEnd(schema: BackEndSchema): Observable<unknown> {
    const migrations = schema.migrations.map((migration) => JSON.stringify(migration));
    return super
      .updateBackEnd(schema)
      .pipe(tap(() => migrations.forEach((each) => this.branchPush.sentMigrations.add(each))));
  }

  /** Keeps an edit until it is pushed. The main branch takes none. */
  async saveConfigToLocalStorage(commit: PendingCommit): Promise<void> {
    if (commit.branchName === MASTER) {
      this.notices.show("Cannot save on 'master' branch");
      return;
    }
    try {
      await this.pending.addCommit(this.code, commit.branchName, commit);
    } catch (failure) {
      console.error('The edit could not be stored', failure);
      this.notices.show(
        "La modification n'a pas pu être conservée dans ce navigateur : elle sera perdue au prochain chargement",
      );
    }
  }

  /**
   * Sends an edit to the phones that follow, after those before it. They get everything every fiftieth time,
   * and first after each load, which may have brought another branch.
   */
  saveLive(commit: PendingCommit): Promise<void> {
    const edited = this.getLiveContent();
    return this.saveNext(async () => {
      const { partSendSinceLastComplet, sendingPartLimit } = StaticOnlineConfig;
      if (partSendSinceLastComplet >= sendingPartLimit || this.liveVersion !== edited.version) {
        return this.sendAllLive(edited);
      }
      StaticOnlineConfig.partSendSinceLastComplet++;
      // What did not arrive as a part arrives with the whole.
      return this.sendLive(edited.slot, toCommit(commit)).catch(() => this.sendAllLive(edited));
    });
  }

  savingLiveFull(): Promise<void> {
    const edited = this.getLiveContent();
    return this.saveNext(() => this.sendAllLive(edited));
  }

  /** Pushes the chosen commits to the current branch, in the order in which they were made. */
  async saveConfigToWeb(
    reload: boolean,
    note: string,
    commits: PendingCommit[],
    merge: boolean,
  ): Promise<void> {
    if (!this.performConistencyTests()) {
      return;
    }
    const place = getEditedBranch();
    const { configTag } = StaticConfig;
    const push = { ids: commits.map(({ id }) => id), note, merge };
    let hasBegun = false;
    const begin = () => {
      hasBegun = true;
      if (reload) {
        this.localStorage.deleteConfig(place[0], configTag ?? '');
      }
      GitConsistencyService.saveConfig.next('start');
    };
    let pushed: PushedVersion | undefined;
    this.webSaveInProgress = true;
    try {
      pushed = await this.branchPush.push(place, push, begin);
      if (pushed) {
        this.notices.show(
          ['Configuration successfully saved', ...pushed.notices].join('\n'),
          pushed.notices.length > 0 ? READING_TIME : undefined,
        );
        if (reload) {
          this.savedVersion.reloadIn(place);
        }
        GitConsistencyService.saveConfig.next('done');
      } else if (hasBegun) {
        GitConsistencyService.saveConfig.next('error');
      }
    } catch (failure) {
      GitConsistencyService.saveConfig.next('error');
      if (isStillEdited(place)) {
        this.manageConfigSavingError(failure as Error);
      } else {
        this.notices.show(
          `La branche ${place[1]} n'a pas pu être enregistrée, ses commits restent en attente : ${(failure as Error).message}`,
        );
      }
      return;
    } finally {
      this.webSaveInProgress = false;
    }
    await this.edits.follow(place, pushed);
  }

  manageConfigSavingError({ message, stack }: Error): void {
    console.error('error during saving', message, stack);
    this.savedVersion.explainAndReload(
      'Echec de la sauvegarde',
      `Attention, la sauvegarde de la config a échouée. ${message}`,
    );
  }

  private saveNext(save: () => Promise<unknown>): Promise<void> {
    this.liveSaves = this.liveSaves.then(save).then(
      () => this.notices.show('Sauvegarde live réussie'),
      (failure: Error) => {
        // The next one sends everything.
        StaticOnlineConfig.partSendSinceLastComplet = Infinity;
        this.notices.show(`Echec sauvegarde live ${failure.message}`);
      },
    );
    return this.liveSaves;
  }

  /** Another project may be open when its turn comes. */
  private getLiveContent(): LiveContent {
    return {
      slot: path`/config/${this.code}/save-config-live/${StaticOnlineConfig.liveCode}`,
      version: StaticConfig.config.configVersion,
      configuration: StaticConfig.getWholeConfig(),
    };
  }

  private sendAllLive({ slot, version, configuration }: LiveContent): Promise<unknown> {
    StaticOnlineConfig.partSendSinceLastComplet = 1;
    this.liveVersion = version;
    return this.sendLive(`${slot}/full`, configuration);
  }

  private sendLive(address: string, content: object): Promise<unknown> {
    return firstValueFrom(this.http.post(this.newer(address), content));
  }
}
