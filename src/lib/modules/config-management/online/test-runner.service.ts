/*
 * Sends a project's tests to the server, then asks for the build at intervals until its status is
 * a final one. launch passes the run to follow, which gathers its timers in the one subscription
 * that stop cuts. The answers are written into the run that the caller received, so no second
 * emission announces them. A lost connection or a new launch also ends the following, and nothing
 * takes it up again.
 */
import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { EMPTY, Subscription, audit, catchError, filter, interval, tap, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import { path } from '#lib/config-management/loading/request-path';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TestsDocument } from '#lib/documents/config-document';
import type { TestBuild, TestRun } from '#lib/documents/server-messages';
import { TIMERS } from '#lib/shared/timers';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { ConnectionService } from './connection.service';
import { NoticesService } from './notices.service';

const ENDS = ['SUCCEEDED', 'FAILED', 'FAULT', 'TIMED_OUT', 'STOPPED'];

/** Launches the tests of a project, and follows them until they end: one launch at a time. */
@Injectable({ providedIn: 'root' })
export class TestRunnerService {
  private readonly http = inject(HttpClient);
  private readonly connection = inject(ConnectionService);
  private readonly parameters = inject(ConfigParametersService);
  private readonly notices = inject(NoticesService);
  /**
   * Already closed, so stop can be called before any launch.
   */
  private following = Subscription.EMPTY;

  constructor() {
    this.connection.connectionObs
      .pipe(filter((isConnected) => !isConnected))
      .subscribe(() => this.stop());
  }

  /** Emits the run, whose build changes from then on. */
  launch({ tag, coreCommitId, scenarios }: TestsDocument): Observable<TestRun> {
    const body = { tag, coreCommitId, tests: { scenarios } };
    const headers = this.connection.getConfigAccessHeaders();
    // Ends with a slash, as the launch, the log and the lookups add their own part to it.
    const address = `${EnvironmentLoader.getConfigUrl()}${path`/test/${StaticConfig.configCode ?? ''}/`}`;
    return this.http
      .post<TestRun>(`${address}launch`, body, { headers })
      .pipe(tap((run) => this.follow(run, address)));
  }

  private follow(run: TestRun, address: string): void {
    // The former run is let go first, even when the new one turns out to have no id.
    this.stop();
    const id = idOf(run);
    if (!id) {
      this.notices.show('Le serveur ne dit pas comment suivre les tests');
      return;
    }
    this.parameters.setCurrentBuildTrustedUrl(address + path`build-log/${id}`);
    const emulatorUrl = run.instance?.Tags?.find(({ Key }) => Key === 'url')?.Value;
    const emulator = timer(TIMERS.testEmulator)
      .pipe(filter(() => !!emulatorUrl))
      .subscribe(() => {
        this.parameters.setGenymotionAddress(`${emulatorUrl}/iframe/index.html`);
        this.parameters.enableGenymotion();
      });
    // audit lets one lookup run at a time and skips the ticks meanwhile. A lookup emits only for
    // an ended build; otherwise it completes empty and a later tick asks again.
    const builds = interval(TIMERS.testBuildLookup)
      .pipe(audit(() => this.updateBuildData(run, address)))
      .subscribe(() => this.endWith(run.build as TestBuild));
    // A new one for each run, since a closed subscription ends at once whatever is added to it.
    this.following = new Subscription();
    this.following.add(emulator);
    this.following.add(builds);
  }

  /** A request that fails changes nothing: the next one asks again. */
  private updateBuildData(run: TestRun, address: string): Observable<TestBuild> {
    const headers = this.connection.getConfigAccessHeaders();
    return this.http.get<TestBuild>(address + path`get-build-data/${idOf(run)}`, { headers }).pipe(
      tap((build) => (run.build = build)),
      filter(({ buildStatus }) => ENDS.includes(buildStatus)),
      catchError(() => EMPTY),
    );
  }

  private endWith({ buildStatus }: TestBuild): void {
    this.stop();
    this.notices.show(
      buildStatus === 'SUCCEEDED' ? 'Tests terminés' : `Le build de test a échoué : ${buildStatus}`,
    );
  }

  /**
   * Unsubscribing also cancels a lookup under way.
   */
  private stop(): void {
    this.following.unsubscribe();
    this.parameters.disableGenymotion();
  }
}

function idOf({ build }: TestRun): string {
  // Takes what follows the first colon: 'tests:42' gives '42'. Without a build or a colon it is
  // empty, which follow reports.
  return build?.id.split(':')[1] ?? '';
}
