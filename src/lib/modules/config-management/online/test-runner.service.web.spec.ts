/*
 * Checks how `TestRunnerService` follows a launched test run, on a fake clock and with a fake HTTP
 * back end. `launch` starts a run and answers its request, `answer` lets one polling interval pass
 * and answers the request which that brings, and `expectSilence` proves that the polling is over.
 * The tests chain these three, so the order of the calls is the time line.
 */
import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import {
  registerTestKinds,
  storedPage,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { TestScenario } from '#lib/documents/config-document';
import type { TestRun } from '#lib/documents/server-messages';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { ConnectionService } from './connection.service';
import { SERVER, startDesigner } from './testing/designer';
import type { Witness } from './testing/designer';
import { TestRunnerService } from './test-runner.service';

useTestPlatform();

let designer: Witness;
let http: HttpTestingController;
let runner: TestRunnerService;
let parameters: ConfigParametersService;

beforeEach(() => {
  // Comes before the services are created, so that their timers run on the fake clock.
  vi.useFakeTimers();
  registerTestKinds();
  useConfiguration([storedPage('home')]);
  designer = startDesigner();
  http = designer.http;
  runner = TestBed.inject(TestRunnerService);
  parameters = TestBed.inject(ConfigParametersService);
});
afterEach(() => {
  parameters.disableGenymotion();
  vi.useRealTimers();
});

const buildOf = (id: string, buildStatus = 'IN_PROGRESS') => ({
  id: `tests:${id}`,
  buildStatus,
  currentPhase: 'BUILD',
});

function launch(id: string): TestRun {
  let run: TestRun = {};
  const scenarios = [{ name: 'typed', enabled: false } as TestScenario];
  runner.launch({ scenarios, tag: 'DEV', coreCommitId: 'c1' }).subscribe((each) => (run = each));
  const request = http.expectOne(`${SERVER}/test/1234/launch`);
  expect(request.request.body).toEqual({ tag: 'DEV', coreCommitId: 'c1', tests: { scenarios } });
  const instance = { Tags: [{ Key: 'url', Value: 'http://emulator' }] };
  // The answer arrives synchronously, so `run` is set before it is returned.
  request.flush({ instance, build: buildOf(id) });
  return run;
}

/** Lets five seconds pass, after which the server is asked for a build and answers. */
function answer(id: string, buildStatus?: string): void {
  vi.advanceTimersByTime(5000);
  http.expectOne(`${SERVER}/test/1234/get-build-data/${id}`).flush(buildOf(id, buildStatus));
}

const expectSilence = () => {
  // Twelve intervals of five seconds: a poll that still ran would leave a request open, and
  // `verify` fails on it.
  vi.advanceTimersByTime(60_000);
  http.verify();
  expect(parameters.isGenymotion()).toBe(false);
};

it.each(['SUCCEEDED', 'FAILED'])(
  'shows the phone after 30 s, until the tests end with %s',
  (end) => {
    const run = launch('a');
    // Six answers make 30 s. The sixth round still finds the phone hidden, at 25 s.
    for (let asked = 1; asked <= 6; asked++) {
      expect(parameters.isGenymotion()).toBe(false);
      answer('a');
    }
    expect(parameters.isGenymotion()).toBe(true);
    answer('a', end);
    // `run` is the object that `launch` returned long before, so this holds only if the runner
    // writes later builds into that same object.
    expect(run.build?.buildStatus).toBe(end);
    expect(designer.notices).toHaveLength(1);
    expectSilence();
  },
);

it('follows only the newest launch, and none after the sign-out', () => {
  launch('a');
  answer('a');
  // Any further request for "a" would stay unanswered and fail in `expectSilence`.
  launch('b');
  answer('b');
  TestBed.inject(ConnectionService).connectionObs.next(false);
  expectSilence();
});

it('asks again after a request that failed', () => {
  launch('a');
  vi.advanceTimersByTime(5000);
  http.expectOne(`${SERVER}/test/1234/get-build-data/a`).error(new ProgressEvent('error'));
  answer('a', 'SUCCEEDED');
  expectSilence();
});
