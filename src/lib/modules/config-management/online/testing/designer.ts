/*
 * Sets up the designer's services in Angular's TestBed, with an IndexedDB in memory and a fake
 * HTTP back end. `startDesigner` writes the static state first, then registers replacements for
 * notices, reloads and sign-in, and returns a `Witness`. The replacements share that object with
 * the test: they add what they hear to its lists, and read `agrees` and `prefers` from it when a
 * question comes. `forgetCommits` clears the edits of the branch, as the database isn't renewed
 * here.
 */
import 'fake-indexeddb/auto';
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import type { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject, of, throwError } from 'rxjs';

import { toKey } from '#lib/config-management/online/editing/change-referee';
import type { EditQuestion } from '#lib/config-management/online/editing/change-referee';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type {
  ConfigLoadingState,
  CurrentState,
} from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { PendingCommits } from '#lib/config-management/online/versions/pending-commits';
import { Config } from '#lib/shared/config';
import { provideChecks } from '#lib/shared/zone/checking-zone';
import { DesignerAwsService } from '../designer-aws.service';
import { NoticesService } from '../notices.service';
import type { Question } from '../notices.service';

export const SERVER = 'http://server';

/** What the designer was told and asked, and what was loaded again. */
export interface Witness {
  notices: string[];
  questions: Question[];
  /** What the designer answers. */
  agrees: boolean;
  /** What both the designer and somebody else changed, and whose value counts then; nobody's while he is undecided. */
  conflicts: EditQuestion[];
  prefers?: 'mine' | 'theirs';
  reloads: string[];
  http: HttpTestingController;
  pending: PendingCommits;
}

/** A designer who works on the branch "dev" of the project "1234". */
export function startDesigner(...providers: Provider[]): Witness {
  Config.PLATFORM_TARGET = 'web';
  EnvironmentLoaderCommon.env = {
    ...EnvironmentLoaderCommon.env,
    configUrl: SERVER,
    configUrlOld: `${SERVER}/`,
  };
  const currentState: CurrentState = { entryData: {}, currentRoute: 'home', flowData: null };
  // The static state is set before the first `inject` below, so services find it when they are
  // created.
  StaticConfig.currentState = new BehaviorSubject(currentState);
  StaticConfig.configLoading = new BehaviorSubject<ConfigLoadingState>('fullLoaded');
  StaticConfig.config.code = '1234';
  Object.assign(StaticOnlineConfig, {
    currentGitBranch: 'dev',
    currentGitCommit: null,
    live: false,
    liveCode: 'live1234',
    partSendSinceLastComplet: Infinity,
  });

  // The cast hides that `http` and `pending` are still missing. They can be filled in only once
  // the TestBed is configured.
  const witness = {
    notices: [],
    questions: [],
    agrees: true,
    conflicts: [],
    reloads: [],
  } as unknown as Witness;
  const notices: Pick<NoticesService, 'show' | 'clear' | 'ask' | 'chooseValues'> = {
    show: (text) => void witness.notices.push(text),
    clear: () => undefined,
    ask: (question) => {
      witness.questions.push(question);
      return of(witness.agrees);
    },
    chooseValues: (conflicts) => {
      witness.conflicts.push(...conflicts);
      // Read at each question, so a test can change its mind after the start. With "mine" and two
      // conflicts the map has two entries, both "mine".
      const { prefers } = witness;
      return of(prefers && new Map(conflicts.map(({ place }) => [toKey(place), prefers])));
    },
  };
  const reload: Pick<ConfigReloadService, 'launchReload' | 'reloadCurrentPage'> = {
    launchReload: (scenario) => void witness.reloads.push(scenario),
    reloadCurrentPage: () => void witness.reloads.push('page'),
  };
  // The caller's providers come last, and for the same token the last one wins, so a test can
  // replace any of these. They have to be passed in, because the first `inject` closes the module
  // to further configuration.
  TestBed.configureTestingModule({
    providers: [
      provideChecks(),
      provideHttpClient(),
      provideHttpClientTesting(),
      provideTranslateService(),
      { provide: NoticesService, useValue: notices },
      { provide: ConfigReloadService, useValue: reload },
      {
        provide: DesignerAwsService,
        useValue: {
          // Fails only on subscription, so whoever needs a session takes the path of its error
          // handler.
          loadUserSession: () => throwError(() => 'no user'),
          getAccessHeaders: () => ({}),
        },
      },
      ...providers,
    ],
  });
  TestBed.inject(ConfigLocalStorageService).saveCurrentGitBranch('1234', 'dev');
  witness.http = TestBed.inject(HttpTestingController);
  witness.pending = TestBed.inject(PendingCommits);
  return witness;
}

/** Leaves none for the next test. */
export async function forgetCommits(pending: PendingCommits): Promise<void> {
  const commits = await pending.getKnownCommits('1234', 'dev');
  const ids = commits.map(({ id }) => id);
  // This step and the next both use the list read above, so a commit added in the meantime is not
  // among them.
  await pending.settleCommits('1234', 'dev', ids, 'dropped');
  await pending.confirmCommits(['1234', 'dev'], commits);
}
