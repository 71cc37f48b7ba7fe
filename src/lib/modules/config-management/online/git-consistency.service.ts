import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  catchError,
  delayWhen,
  distinctUntilChanged,
  EMPTY,
  filter,
  from,
  map,
  merge,
  of,
  Subject,
  switchMap,
  tap,
  timer,
} from 'rxjs';
import type { Observable } from 'rxjs';
import { getEditedBranch, isStillEdited } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import { TIMERS } from '#lib/shared/timers';
import { getLaunchedTag } from './launched-tag';
import { NoticesService } from './notices.service';
import { PendingEditsService } from './pending-edits.service';
import { SavedVersionReloadService } from './saved-version-reload.service';

/** How a push goes. A failed or refused one ends with "error". */
export type PushSignal = 'start' | 'done' | 'error';

/** Makes sure, a while after each push, that the server holds what the designer is editing. */
@Injectable({ providedIn: 'root' })
export class GitConsistencyService {
  static readonly saveConfig = new Subject<PushSignal>();

  private readonly edits = inject(PendingEditsService);
  private readonly notices = inject(NoticesService);
  private readonly savedVersion = inject(SavedVersionReloadService);

  /** What the last check missed on the branch. */
  private lost: PendingCommit[] = [];

  constructor() {
    const pushes = GitConsistencyService.saveConfig.pipe(
      map((signal) => ({ due: signal === 'done' && TIMERS.consistencyCheck, isLoad: false })),
    );
    // The page may have been loaded since a push, or the branch been left.
    const loads = StaticConfig.configLoading.pipe(
      filter(isFullyLoaded),
      map(() => StaticConfig.config.configVersion),
      distinctUntilChanged(),
      switchMap(() => this.edits.findCheckTime(getEditedBranch())),
      filter(Boolean),
      map((due) => ({ due, isLoad: true })),
    );
    merge(pushes, loads)
      .pipe(
        switchMap(({ due, isLoad }) =>
          due === false ? EMPTY : timer(due).pipe(map(() => isLoad)),
        ),
        // A load may be under way.
        delayWhen(() => StaticConfig.configLoading.pipe(filter(isFullyLoaded))),
        // Another version may be looked at by now.
        filter(() => !StaticOnlineConfig.currentGitCommit && !getLaunchedTag()),
        switchMap((isLoad) => {
          const place = getEditedBranch();
          return this.checkConsistency().pipe(
            // Whoever opened another branch meanwhile is told when this one opens again.
            filter((isConsistent) => !isConsistent && isStillEdited(place)),
            // After a load that can't be checked, another one is no help. The next one is checked again.
            filter(() => !isLoad || this.lost.length > 0),
          );
        }),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.manageInconsistency());
  }

  /** Emits whether the branch holds what was pushed, and takes over what others pushed since. */
  checkConsistency(): Observable<boolean> {
    console.log('start checking consistency');
    return from(this.edits.checkPushed(getEditedBranch())).pipe(
      tap((lost) => (this.lost = lost)),
      map((lost) => lost.length === 0),
      catchError((failure: unknown) => {
        console.error('error during config consistency check', failure);
        this.lost = [];
        return of(false);
      }),
      tap((result) => console.log('check consistency result', result)),
    );
  }

  private manageInconsistency(): void {
    const title = 'Incohérence sur la configuration enregistrée';
    const message = 'Attention, la vérification de cohérence de la configuration a échouée. ';
    if (this.lost.length === 0) {
      this.savedVersion.explainAndReload(title, message);
      return;
    }
    const { lost } = this;
    const place = getEditedBranch();
    const names = lost.map((commit) => commit.message).join(', ');
    this.notices
      .ask({
        title,
        message: `${message}Ces modifications ne sont plus sur la branche : ${names}.`,
        confirmButtonText: 'Les remettre en attente',
      })
      .subscribe((isWanted) => void this.edits.settleLost(place, lost, isWanted));
  }
}

function isFullyLoaded(state: string): boolean {
  return state === 'fullLoaded' || state === 'fullReloaded';
}
