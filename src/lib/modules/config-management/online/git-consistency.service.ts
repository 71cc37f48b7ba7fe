import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  catchError,
  EMPTY,
  filter,
  from,
  map,
  of,
  Subject,
  switchMap,
  take,
  tap,
  timer,
} from 'rxjs';
import type { Observable } from 'rxjs';
import { getEditedBranch } from '#lib/config-management/model/state/edited-branch';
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
    GitConsistencyService.saveConfig
      .pipe(
        switchMap((signal) => (signal === 'done' ? timer(TIMERS.consistencyCheck) : EMPTY)),
        // A load may be under way.
        switchMap(() => StaticConfig.configLoading.pipe(filter(isFullyLoaded), take(1))),
        // Another version may be looked at by now.
        filter(() => !StaticOnlineConfig.currentGitCommit && !getLaunchedTag()),
        switchMap(() => this.checkConsistency()),
        filter((isConsistent) => !isConsistent),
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
      .subscribe((isWanted) => void this.edits.settleLost(place, isWanted ? lost : []));
  }
}

function isFullyLoaded(state: string): boolean {
  return state === 'fullLoaded' || state === 'fullReloaded';
}
