/*
 * Renders the CSS tab over a small test configuration and drives it as a user does, by typing in
 * the name fields and submitting their forms. Each test starts from the same pieces: `title` and
 * `wide` are used in two pieces each, and only `title` has a stored description. The helpers share
 * `screen` and `element`, which `show` sets, so nothing can be read or typed before it has run.
 * Results are checked in the rendered text and in the configuration, the focused element and the
 * open forms, since a rename has to reach them all.
 */
import { TestBed } from '@angular/core/testing';
import type { ComponentFixture } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { forgetCommits, startDesigner } from '#lib/config-management/online/testing/designer';
import type { Witness } from '#lib/config-management/online/testing/designer';
import { EditedConfigurationService } from '#lib/config-management/online/edited-configuration.service';
import { StyleClassesService } from '#lib/config-management/online/style-classes.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { FocusedElement } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type {
  ConfigVersion,
  ProjectConfiguration,
  StoredPiece,
} from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { TabCssComponent } from './tab-css.component';

useTestPlatform();

let designer: Witness;
let screen: ComponentFixture<TabCssComponent>;
let element: HTMLElement;

beforeEach(() => {
  registerTestKinds();
  // The two spaces are deliberate: a rename has to give `headline  wide`, with the rest of the
  // text as it was.
  const elements = [storedPiece('Panel', 'a', { style: 'title  wide', titleStyle: 'title' })];
  useConfiguration([
    storedPage('home', { style: 'title', elements }),
    storedPage('list', { elements: [storedPiece('Panel', 'b', { style: 'wide' })] }),
  ]);
  designer = startDesigner();
  const properties = { color: { propertyName: 'color', androidValue: 'red' } };
  // Only `title` gets an entry, so `wide` is a class that is used but not described.
  StaticConfig.getWholeConfig().css['title'] = { className: 'title', properties };
  // This is static state that outlives a test, so each one gets a new subject.
  StaticOnlineConfig.focusedElement = new BehaviorSubject<FocusedElement>({});

  show();
});
afterEach(() => forgetCommits(designer.pending));

function show(): void {
  screen = TestBed.createComponent(TabCssComponent);
  element = screen.nativeElement as HTMLElement;
  screen.detectChanges();
}

function refresh(): void {
  // The tests change state outside the view's own events, and a view under OnPush could be passed
  // over without this mark.
  screen.changeDetectorRef.markForCheck();
  screen.detectChanges();
}

/**
 * Runs of white space become one space, so the patterns don't depend on line breaks in the
 * template. What is typed in a field is not part of this text.
 */
const text = () => element.textContent.replace(/\s+/g, ' ');

function fieldOf(name: string): HTMLInputElement {
  const field = element.querySelector<HTMLInputElement>(`[aria-label="Nouveau nom de ${name}"]`);
  if (!field) {
    throw new Error(`${name} is not listed`);
  }
  return field;
}

/**
 * Setting `value` from a script fires no event, so `input` is sent by hand. The name is only typed
 * here, not submitted.
 */
function type(name: string, newName: string): void {
  fieldOf(name).value = newName;
  fieldOf(name).dispatchEvent(new Event('input'));
}

/**
 * The field is looked up by its old name again after typing, as its label changes only once the
 * rename is done.
 */
function rename(oldName: string, newName: string): void {
  type(oldName, newName);
  fieldOf(oldName).form?.dispatchEvent(new Event('submit'));
  refresh();
}

const findPiece = (id: string) => ConfigBrowserService.getConfigPieceById(id) as StoredPiece;

it('lists each class with its uses and what it sets', () => {
  expect(text()).toContain('Classes CSS 2');
  // `title` stands in three places, but two of them are in piece `a`: the 2 counts pieces, not
  // places.
  expect(text()).toMatch(/title2 .*color: red.*wide2 .*AUCUNE CLASSE CORRESPONDANTE/);
});

it('renames a class everywhere, and keeps what is typed in an open form', () => {
  const pieces = TestBed.inject(OpenPiecesService);
  pieces.open(findPiece('a')).write('text', 'typed');
  StaticOnlineConfig.updateFocusedElement(findPiece('a'));
  const page = pieces.open(findPiece('page-home'));
  rename('title', 'headline');
  // The page was opened but not changed, so its form is given up. That of piece `a` holds typed
  // text and has to stay.
  expect(pieces.holds(page)).toBe(false);

  expect(findPiece('a').object).toMatchObject({ style: 'headline  wide', titleStyle: 'headline' });
  expect(StaticOnlineConfig.focusedElement.value.raw?.object['titleStyle']).toBe('headline');
  const open = pieces.open(findPiece('a'));
  expect([open.read('titleStyle'), open.read('text')]).toEqual(['headline', 'typed']);
  expect(open.applyTo(findPiece('a')).object).toMatchObject({
    text: 'typed',
    titleStyle: 'headline',
  });
  expect(text()).toMatch(/headline2 .*color: red/);
});

// `wide` counts as taken although only pieces use it, and `a b c` is long enough but has spaces.
it.each([
  { newName: 'wide', reason: 'existe déjà' },
  { newName: 'title', reason: 'existe déjà' },
  { newName: 'a b c', reason: 'lettre minuscules' },
  { newName: 'ab', reason: '3 charactère' },
])('refuses "$newName", and says why', ({ newName, reason }) => {
  rename('title', newName);
  expect(text()).toContain(reason);
  expect(findPiece('a').object['titleStyle']).toBe('title');
});

it('lists and renames classes that no stored configuration describes yet', () => {
  const { configRaw } = StaticConfig.config.configVersion as ConfigVersion;
  delete (configRaw as Partial<ProjectConfiguration>).css;
  // Taken after `css` is gone and before the rename, so that putting it back undoes only the
  // rename.
  const before = StaticConfig.getWholeConfig();
  show();
  expect(text()).toMatch(/title2 .*AUCUNE CLASSE CORRESPONDANTE.*wide2/);
  rename('title', 'headline');
  expect(text()).toContain('headline');
  expect(TestBed.inject(StyleClassesService).all).toEqual({});
  // The designer drops it again.
  TestBed.inject(EditedConfigurationService).replace(before);
  refresh();
  expect(text()).toMatch(/title2 .*wide2/);
});

it('lists the classes of a version that takes the place of this one, and keeps a typed name', () => {
  const before = StaticConfig.getWholeConfig();
  // Never submitted, so it has to outlive both the rename of the other class and the change of
  // version.
  type('wide', 'broad');
  rename('title', 'headline');
  TestBed.inject(EditedConfigurationService).replace(before);
  refresh();
  expect(text()).toMatch(/title2 .*wide2/);
  expect(fieldOf('wide').value).toBe('broad');
});
