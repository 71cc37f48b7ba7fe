/*
 * Checks where each reload scenario leads: what it leaves in the global nextLoading for the load
 * that follows, what becomes of the running configuration, and which address is opened. The router
 * is a stub that collects addresses and the back button is a mock, while the reload and storage
 * services are real. A table covers the accepted scenarios and another the refused ones; the
 * remaining tests cover reloading the current page, navigation that does not arrive, and the
 * consent asked for before leaving. State in StaticConfig and on globalThis is shared, so it is
 * set anew before each test.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { BehaviorSubject, Subject } from 'rxjs';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import type { NextLoading } from '#lib/config-management/loading/settings/next-loading';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type {
  ConfigLoadingState,
  CurrentState,
} from '#lib/config-management/model/state/static-config';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { Config } from '#lib/shared/config';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { ConfigReloadService } from './config-reload.service';
import type { ReloadScenario } from './config-reload.service';

const holder = globalThis as { nextLoading?: NextLoading };

useTestPlatform();
let addresses: string[];
let backButton: { resetNavigationHistory: ReturnType<typeof vi.fn> };
let service: ConfigReloadService;

beforeEach(() => {
  delete holder.nextLoading;
  addresses = [];
  backButton = { resetNavigationHistory: vi.fn() };
  // The code tells the outcomes apart: a launched reload empties the configuration and the code
  // becomes null, while a refused launch or a reload of the page leaves it at loaded.
  StaticConfig.config = { ...StaticConfig.getBaseEmpty(), code: 'loaded' };
  StaticConfig.configLoading = new BehaviorSubject<ConfigLoadingState>('fullLoaded');
  StaticConfig.currentState = new BehaviorSubject<CurrentState>({
    entryData: null,
    currentRoute: 'home',
    flowData: null,
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: BackButtonService, useValue: backButton },
      { provide: Router, useValue: { navigateByUrl: (url: string) => addresses.push(url) } },
    ],
  });
  service = TestBed.inject(ConfigReloadService);
});
// The target is a static that the tables change, so it goes back to the web for whichever test
// comes next.
afterEach(() => (Config.PLATFORM_TARGET = 'web'));

/**
 * These are compared with toMatchObject in the table, so a row may leave out fields such as the
 * liveCode of a live redirection.
 */
const tagged = { type: 'prod', projectCode: 'a', tag: 'T' };
const edited = { type: 'config', projectCode: 'a' };
const host = '/app-init/reload';
const loadingPage = '/main/loading-page';

/**
 * A null next means that the redirection must be cleared, and a missing restore means that
 * restoreFromCurrentState must be false.
 */
interface Case {
  scenario: ReloadScenario;
  given?: string[];
  phone?: true;
  next: object | null;
  restore?: true;
  opens: string;
}

// The tag decides the kind of redirection: T gives prod with that tag, while _CONFIG, an empty tag
// or none gives config. WebSaveConfig takes no code and uses the project that is loaded. The
// scenarios that stay within the running application open the loading page, the others the reload
// address.
it.each<Case>([
  { scenario: 'WebSelectProject', given: ['a', 'T'], next: tagged, opens: host },
  { scenario: 'WebSelectProject', given: ['a', '_CONFIG'], next: edited, opens: host },
  { scenario: 'WebLoadCurrentProject', given: ['a', ''], next: edited, opens: host },
  { scenario: 'WebAutoRedirection', given: ['a'], next: edited, opens: loadingPage },
  {
    scenario: 'WebLoadCommit',
    given: ['a', 'T', 'c1'],
    next: { type: 'specificCommit', projectCode: 'a', commitId: 'c1' },
    opens: host,
  },
  { scenario: 'WebExitApp', next: null, opens: host },
  {
    scenario: 'WebSaveConfig',
    next: { type: 'config', projectCode: 'loaded' },
    restore: true,
    opens: loadingPage,
  },
  {
    scenario: 'MobileLiveFullReload',
    given: ['a', 'T'],
    phone: true,
    next: { type: 'live', projectCode: 'a' },
    restore: true,
    opens: host,
  },
  { scenario: 'ConfigManagerMultiLoadCode', given: ['a', 'T'], next: tagged, opens: host },
  {
    scenario: 'ConfigManagerMultiLoadCurrentProject',
    given: ['a', 'T'],
    next: tagged,
    restore: true,
    opens: host,
  },
])('$scenario $given loads $next', ({ scenario, given = [], phone, next, restore, opens }) => {
  Config.PLATFORM_TARGET = phone ? 'mobile_native' : 'web';
  // A redirection to another project is set first, so a row passes only if the launch puts its own
  // target there, or null for WebExitApp.
  ConfigLocalStorageService.setRedirectTo({ type: 'config', projectCode: 'before' });
  service.launchReload(scenario, ...given);
  if (next) {
    expect(holder.nextLoading?.redirecTo).toMatchObject(next);
  } else {
    expect(holder.nextLoading?.redirecTo).toBeNull();
  }
  expect(holder.nextLoading?.restoreFromCurrentState).toBe(restore ?? false);
  expect(StaticConfig.configLoading.value).toBe('started');
  expect(StaticConfig.configCode).toBeNull();
  expect(backButton.resetNavigationHistory).toHaveBeenCalled();
  // Comparing the whole list also proves that the launch navigates exactly once.
  expect(addresses).toEqual([opens]);
});

// This scenario stores its target as the reload mode, which is not tied to the next load, so
// nextLoading stays undefined.
it('ConfigManagerSingleLoadCode holds for every load', () => {
  service.launchReload('ConfigManagerSingleLoadCode', 'a', 'T');
  expect(TestBed.inject(ConfigLocalStorageService).getReloadMode()).toEqual(tagged);
  expect(holder.nextLoading).toBeUndefined();
});

// MobileOpenApp stands here twice: the web refuses it for its platform, and the phone because it
// is no relaunch. The cast lets a name outside the type reach the final refusal.
it.each<[string, 'web' | 'mobile_native', ReloadScenario, string[]?]>([
  ['WebExitApp scenario is only available on web', 'mobile_native', 'WebExitApp'],
  ['MobileLiveFullReload scenario is only available on mobile', 'web', 'MobileLiveFullReload'],
  ['MobileOpenApp scenario is only available on mobile', 'web', 'MobileOpenApp'],
  [
    'MobileOpenApp scenario should never be called - not a relaunch scenario',
    'mobile_native',
    'MobileOpenApp',
  ],
  ['code should not be passed for WebSaveConfig', 'web', 'WebSaveConfig', ['a']],
  ['commitId is mandatory on WebLoadCommit scenario', 'web', 'WebLoadCommit', ['a', 'T']],
  ['Code and tag have to be defined', 'web', 'ConfigManagerSingleLoadCode'],
  ['relauch scenario Other is not knowned', 'web', 'Other' as ReloadScenario],
])('refuses with "%s" on %s and stays where it is', (message, target, scenario, given = []) => {
  Config.PLATFORM_TARGET = target;
  expect(() => service.launchReload(scenario, ...given)).toThrow(new Error(message));
  // The loading state has already moved to started when the refusal is thrown; the configuration,
  // the address and nextLoading are still untouched.
  expect(StaticConfig.configLoading.value).toBe('started');
  expect(StaticConfig.configCode).toBe('loaded');
  expect(addresses).toEqual([]);
  expect(holder.nextLoading).toBeUndefined();
});

it('reloads the page of the saved state', () => {
  // Before a state is saved there is no project code to redirect to, and the call throws instead
  // of navigating.
  expect(() => service.reloadCurrentPage()).toThrow(
    'cannot have a current state restoring whithout a redirection code',
  );
  const storage = TestBed.inject(ConfigLocalStorageService);
  storage.saveState({ ...storage.getSavedState(), projectCode: 'a', projectTag: 'T' });
  service.reloadCurrentPage();
  expect(holder.nextLoading).toMatchObject({ redirecTo: tagged, restoreFromCurrentState: true });
  // Unlike launchReload, this keeps the running configuration, since the same project is shown
  // again.
  expect(StaticConfig.configCode).toBe('loaded');
  expect(addresses).toEqual([loadingPage]);
});

// A navigation that resolves to false did not reach the loading page, so the service itself
// reports fullReloaded. It does so only from fullLoaded: a state of started belongs to another
// load and must not be overwritten.
it.each([
  { name: 'went on to another page', isOpened: false, state: 'fullLoaded', says: 'fullReloaded' },
  { name: 'opened another project', isOpened: false, state: 'started', says: 'started' },
  { name: 'waits for the page', isOpened: true, state: 'fullLoaded', says: 'fullLoaded' },
] as const)('says "$says" when the user $name', async ({ isOpened, state, says }) => {
  const storage = TestBed.inject(ConfigLocalStorageService);
  storage.saveState({ ...storage.getSavedState(), projectCode: 'a', projectTag: 'T' });
  vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(isOpened);
  StaticConfig.configLoading.next(state);
  service.reloadCurrentPage();
  // The state is set after the navigation promise resolves, so the test waits one timer turn, by
  // which time the pending promise callbacks have run.
  await new Promise((resolve) => setTimeout(resolve));
  expect(StaticConfig.configLoading.value).toBe(says);
});

// The first launch waits for mayLeave to emit and changes neither the address nor the loading
// state until then. WebSelectProject does not wait, so project b opens while the question is still
// pending.
it('asks before the application loads another project, but not before the designer does', () => {
  const agreement = new Subject<void>();
  service.mayLeave = () => agreement;
  service.launchReload('ConfigManagerMultiLoadCode', 'a', 'T');
  expect(addresses).toEqual([]);
  expect(StaticConfig.configLoading.value).toBe('fullLoaded');
  service.launchReload('WebSelectProject', 'b', 'T');
  expect(addresses).toEqual([host]);
  // The late consent still carries out the waiting launch, so the redirection now names project a
  // instead of b.
  agreement.next();
  expect(holder.nextLoading?.redirecTo).toMatchObject(tagged);
});
