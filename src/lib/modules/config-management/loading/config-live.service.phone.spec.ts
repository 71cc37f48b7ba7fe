/*
 * Drives the phone's live service with fake timers and a fake HTTP backend, while a spy stands in
 * for navigation. A test puts a configuration into StaticConfig through load or follow, moves the
 * clock one interval with answer, then flushes the change request that a new edit causes and
 * checks pages, navigation and nextLoading. The timer, the wish to follow and StaticConfig live
 * outside the injector, so they outlast start, which is how a test can play a restart. For the
 * same reason beforeEach sets the shared statics anew before it builds the service.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import type { TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject } from 'rxjs';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import type { ConfigVersion } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type {
  ConfigLoadingState,
  CurrentState,
  SpecialPage,
} from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { Config } from '#lib/shared/config';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { ConfigLiveService } from './config-live.service.phone';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import type { NextLoading } from '#lib/config-management/loading/settings/next-loading';

/**
 * The global outlives a test: a keepsVersion left in it would make launchAutoRelaod return before
 * it starts the timer.
 */
const holder = globalThis as { nextLoading?: NextLoading };
const slot = 'http://server/config/a/get-config-info-live/live1234';
const change = 'http://server/config/a/get-config-live/live1234?lastLiveId=';
const page = (route: string, text: string) => ({ class: 'PageBasic', object: { route, text } });

const phone = useTestPlatform();
let live: ConfigLiveService;
let http: HttpTestingController;
let navigate: ReturnType<typeof vi.fn>;

// The clock has to be faked before a test follows a project, because setInterval is looked up when
// the service calls it. The target has to be the phone, since MobileLiveFullReload is refused on
// the web.
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue();
  Config.PLATFORM_TARGET = 'mobile_native';
  EnvironmentLoaderCommon.env.configUrl = 'http://server';
  StaticOnlineConfig.liveCode = 'live1234';
  delete holder.nextLoading;
  StaticConfig.configLoading = new BehaviorSubject<ConfigLoadingState>('fullLoaded');
  StaticConfig.currentState = new BehaviorSubject({} as CurrentState);
  StaticConfig.currentPageSpecial = new BehaviorSubject<SpecialPage>(null);
  start();
});
// The reset destroys the service, whose ngOnDestroy clears the interval. That comes before the
// real timers return, as the timer belongs to the fake clock.
afterEach(() => {
  TestBed.resetTestingModule();
  vi.useRealTimers();
  Config.PLATFORM_TARGET = 'web';
});

/** Builds the application, as a restart does. */
function start(): void {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter([]),
      provideTranslateService(),
    ],
  });
  // Each start spies on a fresh router, so the count of navigations begins at zero again after a
  // restart.
  navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  live = TestBed.inject(ConfigLiveService);
  http = TestBed.inject(HttpTestingController);
}

/** What the loader leaves behind after it loaded the slot with this edit. */
function load(lastLiveId?: string): void {
  // Every part an edit can touch has a known starting value here: two old pages, empty css and one
  // asset, so that even an empty asset list counts as a change.
  const configRaw = {
    globalConfig: { class: 'ProjectGlobalConfig', object: {} },
    pages: [page('home', 'old'), page('list', 'old')],
    css: {},
    translations: {},
    assets: [{ name: 'a', assetName: 'a.png' }],
  };
  // The configuration must be in place before launchAutoRelaod, which reads the project and the
  // edit id from it. The code has to equal the projectCode of the answers, or compare drops them.
  StaticConfig.config = {
    ...StaticConfig.getBaseEmpty(),
    code: 'a',
    configInfo: { projectCode: 'a', tag: 'live1234', lastLiveId },
    configVersion: { projectCode: 'a', configCommitId: '', configRaw } as unknown as ConfigVersion,
  };
  live.launchAutoRelaod();
}

/**
 * The wish is set before every load because launchAutoRelaod uses it up as soon as it has started
 * the timer.
 */
function follow(lastLiveId?: string): void {
  ConfigLocalStorageService.setNextLoadingLaunchLive(true);
  load(lastLiveId);
}

/** The question that comes two seconds later. */
function nextPoll(): TestRequest {
  vi.advanceTimersByTime(2000);
  return http.expectOne(slot);
}

/**
 * An edit continues the running one only if beforeLastLiveId names the running id. The flush is
 * synchronous, so the request for the change is already open when this returns.
 */
function answer(lastLiveId: string, beforeLastLiveId?: string, more?: object): void {
  nextPoll().flush({ projectCode: 'a', tag: 'live1234', lastLiveId, beforeLastLiveId, ...more });
}

const texts = () => StaticConfig.pagesRow.map(({ object }) => object['text']);

/**
 * With a saved state of the running project the service goes through reloadCurrentPage; otherwise
 * it navigates to the loading page itself.
 */
function savePage(): void {
  const state = { projectCode: 'a', projectTag: 'live1234', pageData: { currentRoute: 'list' } };
  phone.settings.set('localStorageState', JSON.stringify(state));
}

it('follows only when somebody asked for it', () => {
  load('1');
  vi.advanceTimersByTime(10_000);
  http.expectNone(slot);
});

it('takes an edit in without another load, and returns to the page', () => {
  savePage();
  follow('1');
  answer('1');
  expect(navigate).not.toHaveBeenCalled();

  answer('2', '1');
  const css = { btn: { className: 'btn', properties: { color: { androidValue: 'red' } } } };
  const impactedConfig = { pages: [page('list', 'new')], css };
  http.expectOne(`${change}2`).flush({ type: 'part', commit: { impactedConfig } });
  // The commit names only the list page, so home keeps its old text.
  expect(texts()).toEqual(['old', 'new']);
  expect(StaticConfig.config.cssString.android).toBe('.btn{color: red;}');
  expect(navigate).toHaveBeenCalledExactlyOnceWith('/main/loading-page');
  // keepsVersion tells the next launchAutoRelaod to leave the timer running, so polling goes on
  // without a new wish to follow.
  expect(holder.nextLoading).toMatchObject({ keepsVersion: true, restoreFromCurrentState: true });
  // The running id is now 2, so the same answer counts as unchanged and beforeLastLiveId no longer
  // matters.
  answer('2', '1');
  expect(navigate).toHaveBeenCalledOnce();
});

it('fetches an edit again whose request failed, one after the other', () => {
  savePage();
  follow('1');
  answer('2', '1');
  const request = http.expectOne(`${change}2`);
  // While it is open, nothing newer may overtake it.
  vi.advanceTimersByTime(4000);
  http.expectNone(slot);
  request.flush(null, { status: 500, statusText: 'Broken' });
  // The failed request left the running id at 1, so edit 2 still looks like the next one and is
  // requested again.
  answer('2', '1');
  const impactedConfig = { pages: [page('home', 'new')] };
  http.expectOne(`${change}2`).flush({ type: 'part', commit: { impactedConfig } });
  expect(texts()).toEqual(['new', 'old']);
});

// In the first row the running edit is 1 but the new one follows 2, so no change is even
// requested. In the second the change is fetched, and its empty asset list differs from the loaded
// one.
it.each([
  { why: 'an edit was missed', before: '2', impactedConfig: null },
  { why: 'pictures changed', before: '1', impactedConfig: { assets: [] } },
])(
  'loads everything anew when $why, and follows on after a restart',
  ({ before, impactedConfig }) => {
    follow('1');
    answer('3', before);
    if (impactedConfig) {
      http.expectOne(`${change}3`).flush({ type: 'part', commit: { impactedConfig } });
    }
    expect(navigate).toHaveBeenCalledExactlyOnceWith('/app-init/reload');
    expect(holder.nextLoading).toMatchObject({
      redirecTo: { type: 'live', projectCode: 'a', liveCode: 'live1234' },
      restoreFromCurrentState: true,
    });
    vi.advanceTimersByTime(4000);
    http.expectNone(slot);

    // Plain load is enough after the restart, because the whole reload has itself stored the wish
    // to follow.
    start();
    load('3');
    answer('3', before);
    expect(navigate).not.toHaveBeenCalled();
  },
);

it('loads everything anew with the first edit after a newer library came out', () => {
  follow('1');
  // The edit does follow the running one, but the loaded configuration has no code version, so the
  // two versions differ and the partial way is closed.
  answer('2', '1', { projectCodeVersion: { versionCodeId: 'newer' } });
  expect(navigate).toHaveBeenCalledExactlyOnceWith('/app-init/reload');
});

it('goes over to the live slot when a published version runs', () => {
  // Without a running edit id no answer can be its successor, so the first one leads to a whole
  // reload.
  follow();
  answer('1');
  expect(navigate).toHaveBeenCalledExactlyOnceWith('/app-init/reload');
});

it('runs the launch operations again after an edit of the settings', () => {
  follow('1');
  answer('2', '1');
  const globalConfig = { class: 'ProjectGlobalConfig', object: { launchPage: 'home' } };
  http
    .expectOne(`${change}2`)
    .flush({ type: 'part', commit: { impactedConfig: { globalConfig } } });
  expect(StaticConfig.configLoading.value).toBe('started');
  expect(navigate).toHaveBeenCalledExactlyOnceWith('/main/loading-page');
});

it('stops after fifteen quiet minutes, and counts from zero when it starts again', () => {
  follow('1');
  // Uses match, which gives an empty list where expectOne would throw, so a missing poll ends the
  // loop. The bound of 1000 keeps a timer that does not stop from hanging the test.
  const countPolls = (): number => {
    let count = 0;
    for (; count < 1000; count++) {
      vi.advanceTimersByTime(2000);
      const [request] = http.match(slot);
      if (!request) {
        break;
      }
      request.flush({ projectCode: 'a', tag: 'live1234', lastLiveId: '1' });
    }
    return count;
  };
  // Fifteen minutes at two seconds make 450 polls, and the service stops once the count is greater
  // than that, so the 451st answer is the last.
  expect(countPolls()).toBe(451);
  follow('1');
  expect(countPolls()).toBe(451);
});

it('ends with a published version, and when the running code is replaced', () => {
  follow('1');
  // The first load used up the wish, so this one clears the old timer and starts none.
  load();
  vi.advanceTimersByTime(4000);
  http.expectNone(slot);
  follow('1');
  (globalThis as unknown as { hmrTavloappReload(): void }).hmrTavloappReload();
  vi.advanceTimersByTime(4000);
  http.expectNone(slot);
});

it('tells the user when nobody edits the chosen project', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  live.getConfigInfoAndManageFullReload('a');
  http.expectOne(slot).flush(null, { status: 404, statusText: 'Not found' });
  // No translations are loaded, so the translate service hands back the key itself as the text.
  expect(phone.device.toasts).toMatchObject([{ text: 'code_error' }]);
  expect(navigate).not.toHaveBeenCalled();
});
