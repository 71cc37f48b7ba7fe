/*
 * Drives the cards of the versions tab the way a designer would, through their buttons and
 * labelled fields, and plays the server by hand. A test shows one card, answers the requests it
 * sends, then checks request bodies, notices and shared state. The order of the answers matters: a
 * request can be answered only once the step before it has caused it, and changing an entry causes
 * a fresh listing before the update.
 */
import { TestBed } from '@angular/core/testing';
import type { ComponentFixture } from '@angular/core/testing';
import type { Type } from '@angular/core';
import { SERVER, startDesigner } from '#lib/config-management/online/testing/designer';
import type { Witness } from '#lib/config-management/online/testing/designer';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import {
  registerTestKinds,
  storedPage,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { ConfigMigrationsComponent } from './config-migrations.component';
import { RedirectionComponent } from './redirection.component';
import { TagComponent } from './tag.component';
import { VersionComponent } from './version.component';

useTestPlatform();
useModalDialogs();

let designer: Witness;
let card: ComponentFixture<unknown>;

// The cards read static state, so the test configuration is set up anew for each test. The console
// is silenced because several tests provoke failures that the cards log.
beforeEach(() => {
  registerTestKinds();
  useConfiguration([storedPage('home')]);
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  designer = startDesigner();
});
afterEach(() => vi.restoreAllMocks());

/**
 * Its project code is the one in the request addresses, and its code version is the second of
 * those below.
 */
const tag = {
  id: 't1',
  projectCode: '1234',
  displayName: 'Production',
  technicalName: 'PROD',
  codeVersionId: 'v2',
  configCommitId: 'c1',
  databaseInstanceName: 'main',
  globalValues: [{ key: '%%a%%', value: '1' }],
};
const codeVersions = [
  { id: 'v1', version: '1', name: 'one' },
  { id: 'v2', version: '2', name: 'two' },
];

function show(component: Type<unknown>): void {
  card = TestBed.createComponent(component);
  // The first render runs ngOnInit, in which the lists built on ServerList subscribe to the
  // project loads and send their first requests.
  card.detectChanges();
}

function answer(address: string, content: object, status = 200): unknown {
  // Throws unless exactly one request to this address is open, so every call also checks that the
  // card did ask, and asked once.
  const request = designer.http.expectOne(`${SERVER}/${address}`);
  request.flush(content, { status, statusText: 'answered' });
  // The cards keep their data in plain fields, not signals, so the view is marked by hand before
  // the tick renders it.
  card.changeDetectorRef.markForCheck();
  TestBed.tick();
  // What the card had sent, so that a test can answer a request and check its content in one go.
  return request.request.body;
}

const find = <Found extends HTMLElement>(selector: string, text = ''): Found => {
  // An open dialog is searched before the card, so a button found in both is taken from the
  // dialog.
  const places = [document.querySelector('dialog'), card.nativeElement as HTMLElement];
  const found = places
    .flatMap((place) => [...(place?.querySelectorAll<Found>(selector) ?? [])])
    .find((each) => each.textContent.includes(text) || each.ariaLabel === text);
  if (!found) {
    throw new Error(`no ${selector} ${text}`);
  }
  return found;
};

function press(text: string): void {
  find('button', text).click();
  TestBed.tick();
}

async function type(label: string, text: string): Promise<void> {
  // Labels are looked up in the whole document, as the dialog need not lie inside the card.
  // Without a label, or with one that names no field, an input with that aria label is used.
  const { htmlFor } = [...document.querySelectorAll('label')].find((each) =>
    each.textContent.includes(label),
  ) ?? { htmlFor: '' };
  const field = document.getElementById(htmlFor) ?? find<HTMLInputElement>('input', label);
  (field as HTMLInputElement).value = text;
  // Angular's select accessor listens for "change", the one for text inputs for "input".
  field.dispatchEvent(new Event(field.tagName === 'SELECT' ? 'change' : 'input'));
  await card.whenStable();
  TestBed.tick();
}

/**
 * A function, because a dialog that opens again brings a new button.
 */
const save = () => find<HTMLButtonElement>('button', 'Enregistrer');

describe('the tags', () => {
  beforeEach(async () => {
    show(TagComponent);
    answer('js-code-version/get-all', codeVersions);
    answer('tag/1234/get-all', [tag]);
    // Leaves the dialog open on the tag for the tests below. Opening it asks for the last commits
    // of the branch, which is the request answered next.
    press('Modifier Production');
    answer('git/1234/get-last-commits/dev', []);
    await card.whenStable();
    TestBed.tick();
  });

  it('keep what was typed when the server refuses it', async () => {
    await type('Config commit id', 'lost');
    save().click();
    // Before an update is sent the list is fetched again, to merge the typed changes into the
    // newest entry. Here it has not changed, so the tag goes out with the typed commit alone.
    answer('tag/1234/get-all', [tag]);
    const sent = answer('tag/1234/update', { message: 'no commit lost' }, 400);
    expect(sent).toEqual({ ...tag, configCommitId: 'lost' });
    expect(designer.notices).toEqual(['Error : cannot save tag (no commit lost)']);
    // The refusal has opened the dialog again, which asks for the commits once more.
    answer('git/1234/get-last-commits/dev', []);
    await type('Config commit id', 'c2');
    save().click();
    // Others have gone on meanwhile.
    answer('tag/1234/get-all', [{ ...tag, codeVersionId: 'v1', configCommitId: 'c5' }]);
    // The code version was left alone in the dialog, so v1 from the server replaces the listed v2.
    // The commit was typed, so c2 wins over both the listed c1 and the c5 of the others.
    const merged = { ...tag, codeVersionId: 'v1', configCommitId: 'c2' };
    expect(answer('tag/1234/update', {})).toEqual(merged);
    // A successful update is followed by another listing. The changed name proves that the table
    // shows the server's answer and not what was typed.
    answer('tag/1234/get-all', [{ ...tag, displayName: 'New' }]);
    expect(designer.notices.at(-1)).toBe('Tag successfully saved');
    expect(find('tbody', 'New')).toBeTruthy();
  });

  it('warn while they would leave what nobody has sent in a database of another name', async () => {
    // Read anew at each call; undefined stands for no warning on the screen.
    const warning = () => document.querySelector('dialog .note')?.textContent;
    expect(warning()).toBeUndefined();
    await type('Nom technique db locale', 'other');
    // The warning names the database the tag had before, and goes away when that name is typed
    // back.
    expect(warning()).toContain('« main »');
    await type('Nom technique db locale', 'main');
    expect(warning()).toBeUndefined();
  });

  it('take a commit as the screen shows it', async () => {
    // The dialog opened in beforeEach was given no commits, so it is closed and opened again to be
    // given one.
    press('Annuler');
    press('Modifier Production');
    const commitId = '0123456789abcdef';
    answer('git/1234/get-last-commits/dev', [{ commitId, message: '', notes: '' }]);
    // The first 10 of 16 characters, "0123456789", are typed, and the update below must carry the
    // full id.
    await type('Config commit id', commitId.slice(0, 10));
    save().click();
    answer('tag/1234/get-all', [tag]);
    expect(answer('tag/1234/update', {})).toMatchObject({ configCommitId: commitId });
  });

  it('begin with what the others share, and say what is still to be filled in', async () => {
    press('Annuler');
    const shared = { key: '%%backEnd%%', value: 'https://back-end/' };
    // Both tags hold the shared key with the same value, while %%a%% is 1 in one and 2 in the
    // other. So a new tag starts with the shared pair alone.
    StaticOnlineConfig.projectTags = [
      { ...tag, globalValues: [...tag.globalValues, shared] },
      { ...tag, globalValues: [shared, { key: '%%a%%', value: '2' }] },
    ];
    press('Ajouter');
    await card.whenStable();
    const values = document.querySelectorAll<HTMLInputElement>('dialog .value input');
    // Each global value takes two inputs, its key and its value.
    expect([...values].map(({ value }) => value)).toEqual([shared.key, shared.value]);
    await type('display Name', 'Test');
    await type('technical Name', '_LIVE');
    await type('valeur', '');
    // The hint lists the two fields not yet filled in and the value just emptied. The commit is
    // missing from it because a tag named _LIVE needs none.
    expect(document.querySelector('dialog .hint')?.textContent).toBe(
      'Reste à remplir : Nom technique db locale, Version de code, la valeur de %%backEnd%%',
    );
    expect(save().disabled).toBe(true);
  });

  // The case of the letters matters: the lower-case name still asks for a commit.
  it.each([
    { name: '_LIVE', isGood: true },
    { name: '_live', isGood: false },
  ])('need no commit when they deliver what was saved last: $name', async ({ name, isGood }) => {
    await type('Config commit id', '');
    expect(save().disabled).toBe(true);
    await type('technical Name', name);
    expect(save().disabled).toBe(!isGood);
  });
});

it('lets a redirection be saved only while its tag exists', async () => {
  show(RedirectionComponent);
  const redirection = {
    id: 'r1',
    simulatedProjectName: 'Older phones',
    startVersion: 0,
    endVersion: 3,
    simulatedProjectCode: 'old',
    simulatedProjectTagName: 'PROD',
    redirectToProjectCode: '1234',
    redirectToTagId: 'gone',
    redirectToTagName: 'DEV',
  };
  answer('redirection/1234/get-all', [redirection]);
  press('Modifier Older phones');
  expect(save().disabled).toBe(true);
  // Saving is locked before the tags are known, and stays locked afterwards because "gone" is not
  // among them.
  answer('tag/1234/get-all', [tag]);
  expect(save().disabled).toBe(true);
  await type('Redirigé vers tag', 't1');
  save().click();
  answer('redirection/1234/get-all', [redirection]);
  // Choosing the tag by its id also brings in its technical name, so DEV becomes PROD.
  const saved = { ...redirection, redirectToTagId: 't1', redirectToTagName: 'PROD' };
  expect(answer('redirection/1234/update', {})).toEqual(saved);
});

it('saves a version without its git tag, and says both', async () => {
  const project = 'v2/project/1234';
  const list = `${project}/config/list?type=`;
  show(VersionComponent);
  answer(`${list}auto`, []);
  answer(`${list}user`, [{ id: 'old', name: 'Older', date: '2026-12-01T10:00' }]);
  await type('Nom de la version à enregistrer', 'v1');
  press('Save the current version');
  expect(designer.notices).toEqual(['Config name should have at least 3 chars']);
  // The trailing space makes three characters, and the requests below show that it is kept in the
  // name.
  await type('Nom de la version à enregistrer', 'v1 ');
  press('Save the current version');
  // The version is requested only after the git tag has been answered, and goes out although this
  // answer is a conflict.
  answer('git/1234/add-tag', {}, 409);
  const config = { id: 'new', name: 'v1 ', date: '2027-01-01T10:00' };
  expect(answer(`${project}/config`, { config })).toMatchObject({ versionName: 'v1 ' });
  expect(designer.notices.at(-1)).toBe(
    'Config successfully saved. Error : Cannot create this Tag Git',
  );
  // The saved version is put in front of those listed before.
  expect(StaticOnlineConfig.userConfigVersions?.map(({ id }) => id)).toEqual(['new', 'old']);
  expect(designer.reloads).toEqual(['WebSaveConfig']);
});

it('saves a version of the branch where that began, and leaves the one that is open by now', async () => {
  const project = 'v2/project/1234';
  show(VersionComponent);
  answer(`${project}/config/list?type=auto`, []);
  answer(`${project}/config/list?type=user`, []);
  await card.whenStable();
  await type('Nom de la version à enregistrer', 'Before');
  press('Save the current version');
  // Branch, project and pages all change while the git request is still open, that is between the
  // press and the saving of the version.
  StaticOnlineConfig.currentGitBranch = 'other';
  StaticConfig.config.code = 'another project';
  useConfiguration([storedPage('of another project')]);
  answer('git/1234/add-tag', {});
  // The body still has the branch and the page from the time of the press.
  expect(answer(`${project}/config`, { config: {} })).toMatchObject({
    branchName: 'dev',
    config: { pages: [storedPage('home')] },
  });
  expect(designer.notices.at(-1)).toBe('Config successfully saved');
  // The branch open by now is not the saved one, so it must not be loaded again.
  expect(designer.reloads).toEqual([]);
});

it('says why a migration failed', async () => {
  show(ConfigMigrationsComponent);
  const select = find<HTMLSelectElement>('select');
  select.value = 'mig14';
  select.dispatchEvent(new Event('change'));
  press('Lancer');
  // The migration ends asynchronously, so the card is rendered and checked repeatedly until the
  // reason appears.
  await vi.waitFor(() => {
    card.detectChanges();
    expect(find('p', 'mig14 a échoué').textContent).toContain('Shoudl be donne manually');
  });
  // The failed migration must leave the designer on the branch where it was started.
  expect(StaticOnlineConfig.currentGitBranch).toBe('dev');
});
