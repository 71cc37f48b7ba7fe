import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { catchError, EMPTY, filter, map, of, Subject, switchMap, take, tap, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import { ConfigAccessorService } from '#lib/config-management/loading/config-accessor.service';
import { ConfigurationServer } from '#lib/config-management/loading/configuration-server';
import { reComputeOrders } from '#lib/config-management/editing/edit-pieces';
import type { ConfigVersion, ProjectConfiguration } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';
import { TIMERS } from '#lib/shared/timers';
import { getLaunchedTag } from './launched-tag';
import { RecordedParts } from './recorded-parts';
import { SavedVersionReloadService } from './saved-version-reload.service';

/** How a push goes. A failed or refused one ends with "error". */
export type PushSignal = 'start' | 'done' | 'error';

/** Makes sure, a while after each push, that the server holds what the designer is editing. */
@Injectable({ providedIn: 'root' })
export class GitConsistencyService {
  static readonly saveConfig = new Subject<PushSignal>();

  readonly recordedParts = inject(RecordedParts);
  private readonly server = inject(ConfigurationServer);
  private readonly accessor = inject(ConfigAccessorService);
  private readonly savedVersion = inject(SavedVersionReloadService);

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

  /** Emits whether the branch with the edits that are not pushed equals the edited configuration. */
  checkConsistency(): Observable<boolean> {
    console.log('start checking consistency');
    return this.getConfigFromWeb().pipe(
      map(({ configRaw }) =>
        this.compareConfigs(configRaw, this.recordedParts.of(StaticConfig.getWholeConfig())),
      ),
      catchError((failure: unknown) => {
        console.error('error during config consistency check', failure);
        return of(false);
      }),
      tap((result) => console.log('check consistency result', result)),
    );
  }

  compareConfigs(saved: ProjectConfiguration, edited: ProjectConfiguration): boolean {
    const texts = [saved, edited].map((configuration) => {
      const { globalConfig, pages, tests, translations, css, assets } = tidy(configuration);
      return JSON.stringify([globalConfig, pages, tests, translations, css, assets]);
    });
    const isEqual = texts[0] === texts[1];
    if (!isEqual) {
      console.error('compareConfigs failed', ...texts);
    }
    return isEqual;
  }

  private getConfigFromWeb(): Observable<ConfigVersion> {
    const branch = StaticOnlineConfig.currentGitBranch ?? 'master';
    return this.server.getInfoOfBranch(StaticConfig.configCode ?? '', branch).pipe(
      switchMap(({ projectCode, configCommitId }) =>
        this.server.getVersion(projectCode, configCommitId ?? ''),
      ),
      switchMap((version) => this.accessor.applyNotPushedCommits(version)),
    );
  }

  private manageInconsistency(): void {
    this.savedVersion.explainAndReload(
      'Incohérence sur la configuration enregistrée',
      'Attention, la vérification de cohérence de la configuration a échouée. ',
    );
  }
}

/** What the designer sets by itself makes no difference, nor does the order in which pages were pushed. */
function tidy(configuration: ProjectConfiguration): ProjectConfiguration {
  const pages = structuredClone(configuration.pages).sort((one, other) =>
    one.object.route < other.object.route ? -1 : 1,
  );
  for (const { object } of pages) {
    object['loginProtected'] ??= true;
    reComputeOrders(object.elements);
  }
  return { ...configuration, pages };
}

function isFullyLoaded(state: string): boolean {
  return state === 'fullLoaded' || state === 'fullReloaded';
}
