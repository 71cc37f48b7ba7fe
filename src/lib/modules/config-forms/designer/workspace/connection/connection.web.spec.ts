/*
 * Tests the connection screen and the project form against a fake server and a recorder of
 * questions, notices and reloads. The setup starts a fresh designer before each test, and two
 * helpers share the screen under test: one renders a component, the other answers a request and
 * refreshes the display. The cases cover a resumed launch, signing out with unsaved work, the tag
 * field, and the creation of a project with a failure on the way.
 */
import { ActivatedRoute } from '@angular/router';
import { TestBed } from '@angular/core/testing';
import type { ComponentFixture } from '@angular/core/testing';
import type { Type } from '@angular/core';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { ConnectionService } from '#lib/config-management/online/connection.service';
import { SERVER, startDesigner } from '#lib/config-management/online/testing/designer';
import type { Witness } from '#lib/config-management/online/testing/designer';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { changeNextLoading } from '#lib/config-management/loading/settings/next-loading';
import {
  registerTestKinds,
  storedPage,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { ConnectionComponent } from './connection.component';
import { NewProjectFormComponent } from './new-project-form.component';

useTestPlatform();

let designer: Witness;
let screen: ComponentFixture<unknown>;

// The configuration comes first, as the screens read the shared static state when they are made.
// The empty configuration manager merely satisfies the injection; these tests call nothing on it.
beforeEach(() => {
  registerTestKinds();
  useConfiguration([storedPage('home')]);
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  designer = startDesigner(
    { provide: ActivatedRoute, useValue: {} },
    { provide: ConfigsManagerService, useValue: {} },
  );
});
afterEach(() => {
  // The pending launch lives outside the test bed, so without this reset the next test would find
  // the redirection saved by this one.
  changeNextLoading({ redirecTo: null });
  vi.restoreAllMocks();
});

function show(component: Type<unknown>): HTMLElement {
  screen = TestBed.createComponent(component);
  screen.detectChanges();
  return screen.nativeElement as HTMLElement;
}

/**
 * Needs a screen from the show helper, because it marks that one for checking. The tick then
 * renders the answer before the test reads the page again.
 */
function answer(address: string, content: object, status = 200): void {
  designer.http.expectOne(`${SERVER}/${address}`).flush(content, { status, statusText: '-' });
  screen.changeDetectorRef.markForCheck();
  TestBed.tick();
}

it('goes on with a launch that a sign-out has interrupted', () => {
  show(ConnectionComponent);
  const { connectionObs } = TestBed.inject(ConnectionService);
  // Nothing is pending yet, so a first sign-in must launch nothing. The launch is saved
  // afterwards, and the second sign-in has to pick it up.
  connectionObs.next(true);
  expect(designer.reloads).toEqual([]);
  TestBed.inject(ConfigLocalStorageService).saveReloadConfig(
    'nextLoadConfigRedirection',
    'a',
    '_CONFIG',
  );
  connectionObs.next(false);
  connectionObs.next(true);
  expect(designer.reloads).toEqual(['WebAutoRedirection']);
});

it.each([true, false])('signs out only who has agreed to lose what he typed: %s', (agrees) => {
  const connection = Object.assign(TestBed.inject(ConnectionService), { isConnected: true });
  const tests = { scenarios: [], tag: 'typed', coreCommitId: '' };
  const tab = show(ConnectionComponent);
  // Puts an unsaved edit into the raw configuration, which is what makes the sign-out ask its
  // question.
  Object.assign(StaticConfig.config.configVersion?.configRaw ?? {}, { tests });
  designer.agrees = agrees;
  const logout = vi.spyOn(connection, 'logout').mockReturnValue();
  [...tab.querySelectorAll('button')]
    .find(({ textContent }) => textContent.includes('Deconnexion'))
    ?.click();
  expect(designer.questions).toMatchObject([{ message: expect.stringContaining('tests') }]);
  // Number turns the answer into a call count: one when he agrees, none when he refuses.
  expect(logout).toHaveBeenCalledTimes(Number(agrees));
});

it('still names the tag once its launch has made the screen anew', async () => {
  const { connectionObs } = Object.assign(TestBed.inject(ConnectionService), { isConnected: true });
  TestBed.inject(ConfigLocalStorageService).saveReloadConfig('nextLoadTagRedirection', 'a', 'PROD');
  const tab = show(ConnectionComponent);
  connectionObs.next(true);
  // Form bindings made with ngModel fill their inputs asynchronously, so the value can be read
  // only once the screen is stable.
  await screen.whenStable();
  expect(tab.querySelector<HTMLInputElement>('#tag-selection')?.value).toBe('PROD');
});

it('makes a new project once both requests have worked', async () => {
  const form = show(NewProjectFormComponent);
  const create = form.querySelector('button') as HTMLButtonElement;
  answer('js-code-version/get-all', [
    { id: 'v1', version: '1', name: 'one' },
    { id: 'v3', version: '3', name: 'three' },
  ]);
  await screen.whenStable();
  expect([...form.querySelectorAll('option')].map(({ text }) => text)).toEqual(['three', 'one']);
  // The code version is already preselected here, but the name, the code and the description are
  // still empty.
  expect(create.disabled).toBe(true);
  form.querySelectorAll('input').forEach((input, index) => {
    input.value = ['Name', 'new1', 'text'][index];
    input.dispatchEvent(new Event('input'));
  });
  TestBed.tick();

  create.click();
  answer('v2/project/create', {});
  // The first request has worked and the second fails: the form must announce the error, launch
  // nothing and stay usable. The next click therefore sends both requests again.
  answer('v2/project/new1/config', {}, 500);
  expect(designer.notices).toEqual(['Erreur : veuillez réessayer ultérieurement']);
  expect(designer.reloads).toEqual([]);
  create.click();
  answer('v2/project/create', {});
  answer('v2/project/new1/config', {});
  expect(designer.notices.at(-1)).toBe('Le projet a été créé avec succès');
  expect(designer.reloads).toEqual(['WebSelectProject']);
  // The new project joins the list without a fresh read of the projects from the server.
  expect(TestBed.inject(ConnectionService).projectList).toEqual([{ code: 'new1', name: 'Name' }]);
});
