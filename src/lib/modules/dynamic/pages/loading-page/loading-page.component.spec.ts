/*
 * Follows the loading page from its start to the page that it opens, or to the message with which
 * it stays. The helper start sets up a project in the static configuration, mocks the services
 * around the component, creates it and hands back what a test can press and read. The router's
 * navigate is mocked too, so a test sees which page was asked for while none is opened. The
 * loading state is static and would outlive a test, so each begins with a new one.
 */
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { TranslateLoader, provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject, Subject, defer, of, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import {
  ConfigReloadService,
  LOADING_PAGE,
} from '#lib/config-management/loading/config-reload.service';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { noteStartLanguage } from '#lib/config-management/loading/settings/start-language';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ConfigLoadingState } from '#lib/config-management/model/state/static-config';
import type { StoredGlobalConfig } from '#lib/documents/config-document';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { Config } from '#lib/shared/config';
import { ConfigLoadingError } from '#lib/shared/log/config-loading-error';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { LoadingPageComponent } from './loading-page.component';

const LOADING = 'Chargement de la configuration';
type Texts = Record<string, string>;

interface Start {
  /**
   * What loadConfigs answers. The default succeeds at once; a Subject that never emits keeps the
   * page loading.
   */
  load?: Observable<unknown>;
  actions?: Observable<ActionsReport>;
  /**
   * Laid over the usual launch settings, so a case names only what differs.
   */
  settings?: StoredGlobalConfig;
  /** The page of the saved state that the reload asked for. */
  savedRoute?: string;
  /** The files with the texts of the player. */
  files?: Record<string, Subject<Texts>>;
}

/** Opens the loading page of a project with the pages "home" and "visits". */
function start({
  load = of(1),
  actions = of(new ActionsReport()),
  settings,
  savedRoute,
  files,
}: Start): {
  text: () => string;
  press: (selector: string) => void;
  opened: unknown[];
  load: ReturnType<typeof vi.fn>;
  applyNextLoad: ReturnType<typeof vi.fn>;
} {
  const pages = ['home', 'visits'].map((route) => ({ class: 'PageBasic', object: { route } }));
  const globalConfig = {
    class: 'ProjectGlobalConfig',
    object: { launchPage: 'home', launchPageEvalute: false, ...settings },
  };
  // The decoded configuration names "login" and the raw one "home", so a test can tell which of
  // them the page was taken from.
  StaticConfig.config = {
    ...StaticConfig.getBaseEmpty(),
    globalConfigDecoded: {
      actionList: { actions: [] },
      launchPage: 'login',
    } as unknown as ProjectGlobalConfig,
    configVersion: {
      projectCode: 'code',
      configCommitId: '1',
      configRaw: { ...StaticConfig.getBaseConfigEmpty().configRaw, globalConfig, pages },
    },
  };
  // Each call returns the same observable. A test whose tries must end differently passes one made
  // with defer, which decides anew at each subscription.
  const loadConfigs = vi.fn(() => load);
  const applyNextLoad = vi.fn();
  // The loader for the files stands after provideTranslateService, because the later of two
  // providers for a token wins.
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideTranslateService(),
      files
        ? {
            provide: TranslateLoader,
            useValue: { getTranslation: (language: string) => files[language] },
          }
        : [],
      { provide: ConfigsManagerService, useValue: { loadConfigs } },
      { provide: ActionService, useValue: { executeActions: () => actions } },
      { provide: EvalService, useValue: { getValue: () => of('ho' + 'me') } },
      {
        provide: ConfigLocalStorageService,
        useValue: {
          applyNextLoad,
          saveReloadConfig: vi.fn(),
          restoreFromCurrentStatePossible: () => !!savedRoute,
          getSavedState: () => ({ pageData: { currentRoute: savedRoute } }),
        },
      },
    ],
  });
  // Must be in place before the component exists: a load that answers at once asks for the page
  // before start returns.
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  const fixture = TestBed.createComponent(LoadingPageComponent);
  fixture.detectChanges();
  // The list of opened pages is taken here, once, and holds the last command of each navigation so
  // far. Navigations after start do not appear in it, so a test has to ask the spy for them.
  return {
    text: () => {
      fixture.detectChanges();
      return (fixture.nativeElement as HTMLElement).textContent.replace(/\s+/g, ' ').trim();
    },
    press: (selector) => {
      // Renders first, so that a button which came with a failure can be found. A selector that
      // matches nothing presses nothing, and no error tells of it.
      fixture.detectChanges();
      (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>(selector)?.click();
    },
    opened: navigate.mock.calls.map(([commands]) => commands.at(-1)),
    load: loadConfigs,
    applyNextLoad,
  };
}

useTestPlatform();
beforeEach(() => {
  StaticConfig.configLoading = new BehaviorSubject<ConfigLoadingState>('no');
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

afterEach(() => vi.restoreAllMocks());

// The mocked evaluation gives "home" whatever it is asked, so that case shows that its answer is
// used, not that the expression is right. The saved route "x" is neither "home" nor "visits", so
// the launch page opens in its place.
it.each([
  { what: 'the launch page', start: {}, page: 'home' },
  {
    what: 'the page that the launch expression names',
    start: { settings: { launchPage: "'ho'+'me'", launchPageEvalute: true } },
    page: 'home',
  },
  { what: 'the usual page without one', start: { settings: { launchPage: '' } }, page: 'login' },
  { what: 'the page of the saved state', start: { savedRoute: 'visits' }, page: 'visits' },
  { what: 'the launch page when the saved one is gone', start: { savedRoute: 'x' }, page: 'home' },
  {
    what: 'the launch page although the launch operations failed',
    start: { actions: throwError(() => new Error('broken')) },
    page: 'home',
  },
])('opens $what', ({ start: settings, page }) => {
  const { opened, applyNextLoad } = start(settings);
  expect(opened).toEqual([page]);
  // Holds for every case, the failed launch operations included: they stop neither this step nor
  // the full loading state.
  expect(applyNextLoad).toHaveBeenCalledOnce();
  expect(StaticConfig.configLoading.value).toBe('fullLoaded');
});

it.each([
  {
    failure: new ConfigLoadingError('offline', 'FIRST_LOAD_KO_NO_INTERNET_CONNECTION'),
    message: 'error.config.lastconfig.nointernet',
  },
  { failure: new Error('anything else'), message: 'error.config.unknow' },
])('stays and says "$message"', ({ failure, message }) => {
  const { opened, text } = start({ load: throwError(() => failure) });
  // No translations are provided, so the keys themselves appear. The template puts no blank
  // between them, so the three run together.
  expect(text()).toBe(`error.config.loading${message}loading_retry`);
  expect(opened).toEqual([]);
  expect(StaticConfig.configLoading.value).toBe('no');
});

// The first try fails within start, the press makes the second fail, and the first "online" event
// brings the third, which succeeds. The second event must load nothing more, so the count stays at
// three.
it('tries again by a press, and when the network is back', () => {
  const failure = new ConfigLoadingError('offline', 'FIRST_LOAD_KO_NO_INTERNET_CONNECTION');
  let tries = 0;
  const { press, load, text } = start({
    load: defer(() => (++tries < 3 ? throwError(() => failure) : of(1))),
  });
  press('button');
  expect(tries).toBe(2);
  expect(text()).toContain(failure.getMessage());
  window.dispatchEvent(new Event('online'));
  window.dispatchEvent(new Event('online'));
  expect(load).toHaveBeenCalledTimes(3);
  expect(StaticConfig.configLoading.value).toBe('fullLoaded');
});

it('says what it does while it loads', () => {
  const { text, opened } = start({ load: new Subject() });
  expect(text()).toContain(
    Config.IS_WEB ? 'LOADING PAGE' : 'Vérifie si une nouvelle version de configuration existe...',
  );
  expect(opened).toEqual([]);
});

it('greets on a phone in the language in which the application began last, once its texts are there', () => {
  Config.PLATFORM_TARGET = 'mobile_native';
  // The target is shared with the tests that follow, so it is set back even when an expectation
  // here fails.
  onTestFinished(() => void (Config.PLATFORM_TARGET = 'web'));
  // Noted before start, since the page already needs the language when it is created.
  noteStartLanguage('fr');
  const files = { en: new Subject<Texts>(), fr: new Subject<Texts>() };
  const { text } = start({ load: new Subject(), files });
  const arrive = (language: keyof typeof files, texts: Texts) => {
    files[language].next(texts);
    files[language].complete();
  };
  // English comes first and must not be shown: the page stays empty until the texts of the
  // remembered language are there, rather than change its language before the user's eyes.
  arrive('en', { [LOADING]: 'Loading' });
  expect(text()).toBe('');
  arrive('fr', { [LOADING]: 'Un instant' });
  expect(text()).toContain('Un instant');
});

// The load never answers, so the page cannot have waited for it. A browser does not even ask for
// it, and reports a reload; elsewhere it is asked for once and the state stays as it was.
it('opens the page again without a load once a browser holds everything', () => {
  StaticConfig.configLoading.next('fullLoaded');
  const states: string[] = [];
  // A BehaviorSubject gives its present value on subscribing, so the list begins with "fullLoaded"
  // before the page does anything.
  StaticConfig.configLoading.subscribe((state) => states.push(state));
  const { load, opened } = start({ load: new Subject() });
  expect(opened).toEqual(['home']);
  expect(load).toHaveBeenCalledTimes(Config.IS_WEB ? 0 : 1);
  expect(states).toEqual(
    Config.IS_WEB ? ['fullLoaded', 'started', 'fullReloaded'] : ['fullLoaded'],
  );
});

it('begins anew when another load is asked for meanwhile', () => {
  // The first load never answers and the second does at once, so a navigation can only come from
  // the second.
  const loads = [new Subject(), of(1)];
  const { opened, load } = start({ load: defer(() => loads.shift()!) });
  // The router claims to be on the loading page already and does not navigate there, so no new
  // component is created: the one that is there has to begin again.
  vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue(LOADING_PAGE);
  vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(false);
  TestBed.inject(ConfigReloadService).reloadCurrentPage();
  expect(load).toHaveBeenCalledTimes(2);
  // Asks the spy itself, because the list from start was taken before the second load and stays
  // empty.
  expect(TestBed.inject(Router).navigate).toHaveBeenCalledOnce();
  expect(opened).toEqual([]);
});
