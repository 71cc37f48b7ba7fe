/*
 * Tests the element that opens projects, with one set of cases for both the web and the phone
 * build; Config.IS_WEB picks the captions and lists that differ. The server and the reload are
 * replaced: requests land in `asked`, the test answers through the `answer` subject when it
 * chooses, and launchReload is a spy that reloads nothing. Projects opened before live in
 * platform.settings under launcher_configMultiAccessible, whose prefix is the code given to
 * StaticConfig. The helpers type a code, press buttons by caption and read the last toast.
 */
import { TestBed } from '@angular/core/testing';
import { EMPTY, Observable, Subject, of } from 'rxjs';
import { ConfigAccessorService } from '#lib/config-management/loading/config-accessor.service';
import type { InfoRequest } from '#lib/config-management/loading/config-accessor.service';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ConfigInfo } from '#lib/documents/config-document';
import { UnsavedForms } from '#lib/dynamic/navigation/unsaved-forms';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { Config } from '#lib/shared/config';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import { platform } from '#platform';

const page = useTestPage();
/**
 * Rounds carries a tag in its code, Old is dismissed and Stock has no tag, so that each way of
 * treating a known project shows up in the expectations.
 */
const knonwProjects = [
  { class: 'KnownProject', object: { name: 'Rounds', code: 'rounds-DEV' } },
  { class: 'KnownProject', object: { name: 'Old', code: 'old', isDismissed: true } },
  { class: 'KnownProject', object: { name: 'Stock', code: 'stock' } },
];

let asked: InfoRequest[];
let answer: Subject<ConfigInfo>;
let launchReload: ReturnType<typeof vi.fn>;
let toasts: string[];

// Settings and static state outlive a test, so what the cases depend on is set or removed anew
// here.
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  StaticConfig.config.code = 'launcher';
  EnvironmentLoaderCommon.env.defaultProjectTag = 'PROD';
  platform.settings.remove('launcher_configMultiAccessible');
  asked = [];
  answer = new Subject();
  vi.spyOn(TestBed.inject(ConfigAccessorService), 'getConfigInfo').mockImplementation(
    (request) =>
      new Observable((subscriber) => {
        // Recorded on subscription rather than on the call, so a request that is built but never
        // subscribed to doesn't count as asked.
        asked.push(request);
        return answer.subscribe(subscriber);
      }),
  );
  launchReload = vi
    .spyOn(TestBed.inject(ConfigReloadService), 'launchReload')
    .mockReturnValue(undefined);
  toasts = [];
  document.body.insertAdjacentHTML('beforeend', '<div id="app-toast" hidden></div>');
  vi.spyOn(platform.device, 'showToast').mockImplementation((text) => void toasts.push(text));
});
afterEach(() => document.getElementById('app-toast')?.remove());

/**
 * The web build writes its toast into the page element, the phone build hands it to the device,
 * where the spy collects it.
 */
const toast = () =>
  Config.IS_WEB ? document.getElementById('app-toast')?.textContent : toasts.at(-1);

/**
 * A caption that no button has is passed over silently, so the test has to notice by its own
 * expectations that nothing was pressed.
 */
function press(text: string): void {
  const button = page.findAll('button').find((each) => each.textContent.trim() === text);
  button?.click();
  page.check();
}

function type(text: string): void {
  page.find<HTMLInputElement>('.project-code input').value = text;
  press(Config.IS_WEB ? 'Valider code' : 'config_manager_multi_seach_code');
}

// "Rounds " finds the known project by name despite the space and the capital, and rounds-DEV
// splits into code and tag. "stock" has no tag and gets the default PROD. Neither is remembered,
// being known already, whereas "new" is.
it.each([
  { text: 'Rounds ', request: { projectCode: 'rounds', tag: 'DEV' }, remembered: null },
  { text: 'stock', request: { projectCode: 'stock', tag: 'PROD' }, remembered: null },
  {
    text: 'new ',
    request: { projectCode: 'new', tag: 'PROD' },
    remembered: { 'other-TEST': 'Another project' },
  },
])('opens the project that the user calls $text', ({ text, request, remembered }) => {
  page.show('ConfigManagerMulti', { knonwProjects });
  type(text);
  // Another press while the server is being asked changes nothing.
  type(text);
  // Two presses, one request: ProjectLookup returns EMPTY while isAsking is set.
  expect(asked).toEqual([{ mode: 'prod', ...request }]);
  // The answer names another project than the one asked for, which proves that the reload and the
  // remembered entry follow the server's answer and not the typed text.
  answer.next({ projectCode: 'other', tag: 'TEST', name: 'Another project' });
  expect(launchReload).toHaveBeenCalledExactlyOnceWith(
    'ConfigManagerMultiLoadCode',
    'other',
    'TEST',
  );
  const stored = platform.settings.get('launcher_configMultiAccessible');
  expect(JSON.parse(stored ?? 'null')).toEqual(remembered);
});

it('says what is wrong, and stores nothing', () => {
  page.show('ConfigManagerMulti');
  // An empty code is turned down before any request, hence the empty list.
  type('');
  expect([toast(), asked]).toEqual(['code_required', []]);
  type('unknown');
  answer.error(new Error('refused'));
  expect(toast()).toBe('code_error');
  expect(launchReload).not.toHaveBeenCalled();
  expect(platform.settings.get('launcher_configMultiAccessible')).toBeNull();
});

it('opens a project no more that was asked for on a page that is left', () => {
  page.show('ConfigManagerMulti');
  type('new');
  // Leaving destroys the element and its ProjectLookup, whose takeUntilDestroyed drops the
  // subscription, so the late answer reaches nobody.
  page.leave();
  answer.next({ projectCode: 'new', tag: 'PROD' });
  expect(launchReload).not.toHaveBeenCalled();
});

it('offers what the user opened before', () => {
  // The first code starts with the default project's code, so the phone leaves it out while the
  // web list keeps it. The second has several hyphens: the first one alone separates code and tag,
  // giving other and TEST-2-a.
  const projects = { 'launcher-DEV': 'Itself', 'other-TEST-2-a': 'Another project' };
  platform.settings.set('launcher_configMultiAccessible', JSON.stringify(projects));
  EnvironmentLoaderCommon.env.defaultProjectCode = 'launcher';
  page.show('ConfigManagerMulti', { knonwProjects });
  if (Config.IS_WEB) {
    page.find('input[value=loadCode]').click();
    page.check();
  }
  const list = page.find<HTMLSelectElement>('select');
  expect([...list.options].map((option) => option.text.trim())).toEqual(
    Config.IS_WEB
      ? ['Selectionner un code', 'Itself', 'Another project']
      : ['config_manager_multi_select_project', 'Rounds', 'Stock', 'Another project'],
  );
  // The title is still selected here, and it stands for no project.
  press('Lancer');
  expect(toast()).toBe('project_required');
  list.selectedIndex = list.options.length - 1;
  list.dispatchEvent(new Event('change'));
  press('Lancer');
  expect(asked).toEqual([{ mode: 'prod', projectCode: 'other', tag: 'TEST-2-a' }]);
});

it.each([
  { choice: 'stays', opened: [] },
  { choice: 'leaves', opened: ['new', 'a'] },
])('asks whoever has typed something on the page, and who $choice', ({ choice, opened }) => {
  const state = { projectCode: 'a', projectTag: 'T', pageData: { currentRoute: 'x' } };
  platform.settings.set('localStorageState', JSON.stringify(state));
  page.show('ConfigManagerMulti', { currentProjectLoadingAvailable: true });
  const forms = (TestBed.inject(UnsavedPageService).forms ??= new UnsavedForms());
  const ask = () => of(choice === 'leaves');
  const typeInForm = () => forms.add({ element: document.body, settle: () => EMPTY, ask });
  typeInForm();
  type('new');
  answer.next({ projectCode: 'new', tag: 'PROD' });
  typeInForm();
  press('Charger projet en cours');
  // The second argument of launchReload is the project code: "new" comes from the typed code, "a"
  // from the stored state. Whoever stays gets neither.
  expect(launchReload.mock.calls.map(([, code]) => code as string)).toEqual(opened);
});

it('goes on with the project before, once there is one', () => {
  platform.settings.remove('localStorageState');
  page.show('ConfigManagerMulti', { currentProjectLoadingAvailable: true });
  expect(page.text).not.toContain('Charger projet en cours');
  const state = { projectCode: 'a', projectTag: 'T', pageData: { currentRoute: 'x' } };
  platform.settings.set('localStorageState', JSON.stringify(state));
  // The state was stored after the page was shown, so the button has to appear on a mere change
  // detection.
  page.check();
  press('Charger projet en cours');
  expect(launchReload).toHaveBeenCalledWith('ConfigManagerMultiLoadCode', 'a', 'T');
});
