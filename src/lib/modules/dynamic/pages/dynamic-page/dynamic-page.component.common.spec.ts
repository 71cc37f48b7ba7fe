/*
 * Drives the common page component through a bare subclass, with most of the services around it
 * stubbed. openProject() fills the static configuration, creates the component and returns
 * handles: show() sends routes to it as parameters, while shown() and opened() tell which page it
 * holds and where it wanted to navigate. The expressions of the project are looked up in a plain
 * table, so a test decides what a login test answers, and when. The configuration is static and
 * outlives the component, so it is set for each project and emptied after each test.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, Router, provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject, NEVER, Subject, firstValueFrom, of, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { AuthenticationService } from '#lib/authentication/authentication.service';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { CurrentState } from '#lib/config-management/model/state/static-config';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { PageBasic } from '#lib/dynamic/pages/page-basic/page-basic.definition';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { LogWriter } from '#variant/shared/log/log-writer';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { DynamicPageCommonComponent } from './dynamic-page.component.common';

/**
 * The template is empty because the tests read the fields of the component, not its markup.
 */
@Component({ template: '' })
class TestPageComponent extends DynamicPageCommonComponent {}

interface Project {
  settings?: Partial<ProjectGlobalConfig>;
  /** What the expressions of the project give; null for one that fails. */
  values?: Record<string, Observable<unknown> | null>;
  /**
   * What the storage offers as saved page data; without it nothing is restored.
   */
  savedState?: object;
}

/** Fails to be decoded. */
const damaged = {
  class: 'DatabaseManager',
  object: { migrations: { 1: { id: '1', tableName: 'visit', fields: [] } } },
};
/**
 * A page without loginProtected counts as protected, as "private" shows. "login" leaves it out
 * too, yet opens without a passed test because it is the login page. "plain" names both a path and
 * an asset, and the path is the one expected to win.
 */
const PAGES = [
  { route: 'home', loginProtected: false },
  { route: 'login' },
  { route: 'private' },
  { route: 'pictured', loginProtected: false, backgroundImage: { asset: 'roof.png' } },
  { route: 'plain', loginProtected: false, backgroundImage: { path: 'a.png', asset: 'b.png' } },
  { route: 'broken', loginProtected: false, elements: [damaged] },
];

useTestPlatform();

/**
 * A subject, so that the address of an asset arrives when a test says so.
 */
const asset = new Subject<string>();
const toast = vi.fn(() => of(1));

/** Shows pages of a project, one after the other, in one component. */
function openProject({ settings, values = {}, savedState }: Project = {}) {
  // Object merely fills the place of the component, as nothing renders the page here.
  StaticDecoder.pagesDeclarations = [
    { name: 'PageBasic', className: 'PageBasic', definition: PageBasic, component: Object },
  ];
  const { configRaw } = StaticConfig.getBaseConfigEmpty();
  configRaw.pages = PAGES.map((object) => ({ class: 'PageBasic', object }));
  // The login test is the expression "test", whose answer comes from the values. The settings are
  // spread last, so a test can replace any of these defaults.
  StaticConfig.config = {
    ...StaticConfig.getBaseEmpty(),
    code: 'code',
    globalConfigDecoded: {
      loginPage: 'login',
      useCustomLoginTest: true,
      loginTest: 'test',
      ...settings,
    } as ProjectGlobalConfig,
    configVersion: { projectCode: 'code', configCommitId: '1', configRaw },
  };
  // New subjects for each project, so that no page or state of an earlier test is seen.
  StaticConfig.currentPage = new BehaviorSubject<PageBaseDefinition | null>(null);
  StaticConfig.currentState = new BehaviorSubject({} as CurrentState);

  // Replays nothing: a route sent before the component has subscribed would be lost, so show() is
  // handed out only after the first change detection.
  const params = new Subject<{ id: string }>();
  const saveInNavigationHistory = vi.fn();
  // Stays true until the component switches it off through the storage stub below, which is how a
  // saved state can be used up.
  let isRestoring = !!savedState;
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideTranslateService(),
      { provide: ActivatedRoute, useValue: { params } },
      { provide: EvalService, useValue: { evaluate: (text: string) => values[text] } },
      { provide: FileManagerService, useValue: { getAssetPathForBackgroundImage: () => asset } },
      { provide: ConfigsManagerService, useValue: { saveCurrentAppStateInStore: vi.fn() } },
      { provide: ConfigParametersService, useValue: { isLoginCheckDisabled: () => false } },
      {
        provide: BackButtonService,
        useValue: { saveInNavigationHistory, setPageData: vi.fn(), checkNavigateBack: vi.fn() },
      },
      {
        provide: ConfigLocalStorageService,
        useValue: {
          restoreFromCurrentStatePossible: () => isRestoring,
          getSavedState: () => ({ pageData: savedState }),
          nextLoadingRestoreFromCurrentState: (isAsked: boolean) => (isRestoring = isAsked),
        },
      },
    ],
  });
  // The router does not really move, so a redirect shows up in opened() and brings no new route
  // parameter.
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  const fixture = TestBed.createComponent(TestPageComponent);
  fixture.detectChanges();
  return {
    component: fixture.componentInstance,
    saveInNavigationHistory,
    // Several routes follow each other without a pause, so a later one can overtake what an
    // earlier one still waits for.
    show: (...routes: string[]) => routes.forEach((id) => params.next({ id })),
    shown: () => fixture.componentInstance.page?.route,
    leave: () => fixture.destroy(),
    // The last command of a navigation is the route of the page.
    opened: () => navigate.mock.calls.map(([commands]) => commands.at(-1)),
  };
}

beforeEach(() => {
  // Silenced before each test anew, because restoring the mocks afterwards brings the real console
  // back.
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

afterEach(() => {
  vi.restoreAllMocks();
  StaticConfig.config = StaticConfig.getBaseEmpty();
});

// "home" is not protected and "login" is the login page itself, so a refusal does not matter to
// them. For "private" any truthy answer will do, such as a name. An empty text, 0, an expression
// that gives no observable and one that throws all lead to the login page.
it.each([
  { route: 'home', value: of(false), isShown: true },
  { route: 'login', value: of(false), isShown: true },
  { route: 'private', value: of('somebody'), isShown: true },
  { route: 'private', value: of(''), isShown: false },
  { route: 'private', value: of(0), isShown: false },
  { route: 'private', value: null, isShown: false },
  { route: 'private', value: throwError(() => new Error()), isShown: false },
])('shows $route, or the login page: $isShown', ({ route, value, isShown }) => {
  const { show, shown, opened } = openProject({ values: { test: value } });
  show(route);
  expect(shown()).toBe(isShown ? route : undefined);
  expect(opened()).toEqual(isShown ? [] : ['login']);
});

it('shows every page of a project without a login test', () => {
  // True stands in place of an expression: no value is given for it, and the protected page opens
  // all the same.
  const { show, shown } = openProject({ settings: { loginTest: true } });
  show('private');
  expect(shown()).toBe('private');
});

// Without a custom test, the expressions "u" and "p" give the name and password to be compared
// with the stored user, ada with "engine". Both have to match; an empty password is refused as
// well.
it.each([
  { userName: 'ada', password: 'engine', opens: 'private' },
  { userName: 'ada', password: 'other', opens: 'login' },
  { userName: 'bob', password: 'engine', opens: 'login' },
  { userName: 'ada', password: '', opens: 'login' },
])('opens $opens for $userName with "$password"', async ({ userName, password, opens }) => {
  const settings = { useCustomLoginTest: false, loginTestUsername: 'u', loginTestPassword: 'p' };
  const values = { u: of(userName), p: of(password) };
  const { show, shown, opened } = openProject({ settings, values });
  const user = { userName: 'ada', password: 'engine' };
  // Stored before the page is asked for, because the check compares against this user.
  await firstValueFrom(TestBed.inject(AuthenticationService).saveAuthenticatedUser(user));
  show('private');
  // The check answers later, so this waits. The list joins the page shown and the redirects,
  // without the undefined of a page that never came: for "other" it goes from empty to "login".
  await vi.waitFor(() => expect([shown(), ...opened()].filter(Boolean)).toEqual([opens]));
});

it('forgets a login test whose page was left before the answer', () => {
  const answer = new Subject();
  const { show, shown, leave, opened } = openProject({ values: { test: answer } });
  // "home" replaces "private" while the test is still open. If its subscription lived on, the late
  // true would bring "private" back.
  show('private', 'home');
  answer.next(true);
  expect(shown()).toBe('home');

  show('private');
  leave();
  // After the component is destroyed, a refusal must no longer send anybody to the login page.
  answer.next(false);
  expect(opened()).toEqual([]);
});

// The login test stays subscribed while the page is shown. Going from "ada" to "bob" is truthy
// both times, so the very same page object has to remain; only the empty name leads to the login
// page.
it('keeps the page while its login test passes for one user after another', () => {
  const user = new BehaviorSubject('ada');
  const { component, show, opened } = openProject({ values: { test: user } });
  show('private');
  const { page } = component;
  user.next('bob');
  expect(component.page).toBe(page);
  expect(opened()).toEqual([]);
  user.next('');
  expect(opened()).toEqual(['login']);
});

it('keeps the page for the two routes that mean nothing, then loads it again', () => {
  const { show, shown, saveInNavigationHistory } = openProject();
  show('home', 'tmp', 'force_reload');
  expect(shown()).toBe('home');
  // Three routes, but one step in the history: "tmp" and "force_reload" add none. The second
  // "home" then makes it two, which shows that the page was loaded again and not taken for the one
  // already there.
  expect(saveInNavigationHistory).toHaveBeenCalledTimes(1);
  show('home');
  expect(saveInNavigationHistory).toHaveBeenCalledTimes(2);
});

it('says that a page does not exist and keeps the one shown', () => {
  // Pages come out as plain PageBasic objects with the fields of their configuration, while the
  // toast becomes a stub whose execution can be counted.
  const createClass = vi
    .spyOn(StaticDecoder, 'createClass')
    .mockImplementation((name, object) =>
      name === 'DisplayToast' ? { execute: toast } : Object.assign(new PageBasic(), object),
    );
  const { show, shown } = openProject();
  const transferService = TestBed.inject(TransferService);
  show('home');
  // Prepared for the page that turns out not to exist. It has to be gone afterwards, or the next
  // page would receive data not meant for it.
  transferService.addDataInCompositeKey('entryData.visit', 7);
  show('nowhere');
  expect(shown()).toBe('home');
  expect(transferService.getDataPreserve()).toEqual({});
  const text = "La page demandée (nowhere) n'existe pas";
  // Only the last call counts here, since "home" was created through the same mock before.
  expect(createClass).toHaveBeenLastCalledWith('DisplayToast', { text });
  expect(toast).toHaveBeenCalledOnce();
});

it('says that a page cannot be shown, and leaves the way back open', async () => {
  const { component, show, saveInNavigationHistory } = openProject();
  show('home', 'broken');
  // The failure is handled later, so this waits. A page object with the route still stands there,
  // but without a page type.
  await vi.waitFor(() => expect(component.page).toMatchObject({ route: 'broken', pageType: null }));
  // The page that failed is a step in the history too, so the way back starts from it.
  expect(saveInNavigationHistory).toHaveBeenLastCalledWith('broken', expect.anything());
  show('home');
  expect(component.page?.route).toBe('home');
});

it('hands the prepared data to the page and keeps secrets out of the log', () => {
  const writeLog = vi.spyOn(LogWriter, 'writeLog').mockReturnValue();
  const { component, show } = openProject();
  const transferService = TestBed.inject(TransferService);
  const entryData = { visit: 7, formData: { inProgressFormValue: { password: 'x' } } };
  // Set before the page is shown, as the page takes over what lies ready at that moment.
  transferService.setData({ entryData } as never);
  show('home');

  const { pageData } = component;
  expect(pageData).toEqual({ entryData, currentRoute: 'home', flowData: {} });
  // The same object, not a copy: what the page changes in its flow data is seen by the transfer
  // service as well.
  expect(pageData.flowData).toBe(transferService.getFlowData());
  expect(StaticConfig.currentState.value).toBe(pageData);
  // Nothing is left for the next page once this one has taken its data.
  expect(transferService.getPageData()).toEqual({});
  // The log gets one text, in which the password "x" has become "***" while the visit number stays
  // readable. It is compared as a string, so the order of the keys matters.
  expect(writeLog).toHaveBeenCalledExactlyOnceWith(
    'PageChange',
    'Change page to home',
    '{"entryData":{"visit":7,"formData":{"inProgressFormValue":{"password":"***"}}},' +
      '"currentRoute":"home","flowData":{}}',
  );
});

it('restores the data of the saved state once, without a step in the history', () => {
  const savedState = { currentRoute: 'home', entryData: { visit: 7 } };
  const { component, show, saveInNavigationHistory } = openProject({ savedState });
  show('home');
  // The saved object itself is used, not a copy with the same content.
  expect(component.pageData).toBe(savedState);
  expect(saveInNavigationHistory).not.toHaveBeenCalled();
  show('plain');
  // The saved state serves one page only; the next gets data of its own and is the first step in
  // the history.
  expect(component.pageData).not.toBe(savedState);
  expect(saveInNavigationHistory).toHaveBeenCalledOnce();
});

it('gives a page its own data when the user went on to it before the saved one was there', () => {
  const savedState = { currentRoute: 'home', entryData: { visit: 7 } };
  const { component, show } = openProject({ savedState });
  // The saved data belongs to "home", but "plain" comes first and must not receive it. That also
  // uses up the chance to restore, so a later "home" starts afresh.
  show('plain');
  expect(component.pageData).toEqual({ currentRoute: 'plain', flowData: {} });
  show('home');
  expect(component.pageData).not.toBe(savedState);
});

it('shows the background of the page alone, however late it comes', () => {
  // The login test never answers, which does not hold up these pages, as none of them is
  // protected.
  const { component, show } = openProject({ values: { test: NEVER } });
  show('plain');
  expect(component.backgroundImageUrl).toBe('a.png');
  show('pictured');
  // The address of the asset is not there yet, so the previous image stays until it comes.
  expect(component.backgroundImageUrl).toBe('a.png');
  asset.next('roof');
  expect(component.backgroundImageUrl).toBe('roof');
  show('home');
  // "home" has no background, and an address that arrives after "pictured" was left must not give
  // it one.
  asset.next('late');
  expect(component.backgroundImageUrl).toBe('');
});
