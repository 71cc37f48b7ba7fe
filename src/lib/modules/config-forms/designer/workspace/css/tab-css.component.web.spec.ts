import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { forgetCommits, startDesigner } from '#lib/config-management/online/testing/designer';
import type { Witness } from '#lib/config-management/online/testing/designer';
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
let text: () => string;
let rename: (oldName: string, newName: string) => void;

beforeEach(() => {
  registerTestKinds();
  const elements = [storedPiece('Panel', 'a', { style: 'title  wide', titleStyle: 'title' })];
  useConfiguration([
    storedPage('home', { style: 'title', elements }),
    storedPage('list', { elements: [storedPiece('Panel', 'b', { style: 'wide' })] }),
  ]);
  designer = startDesigner();
  const properties = { color: { propertyName: 'color', androidValue: 'red' } };
  StaticConfig.getWholeConfig().css['title'] = { className: 'title', properties };
  StaticOnlineConfig.focusedElement = new BehaviorSubject<FocusedElement>({});

  show();
});
afterEach(() => forgetCommits(designer.pending));

function show(): void {
  const screen = TestBed.createComponent(TabCssComponent);
  const element = screen.nativeElement as HTMLElement;
  screen.detectChanges();
  text = () => element.textContent.replace(/\s+/g, ' ');
  rename = (oldName, newName) => {
    const input = element.querySelector<HTMLInputElement>(
      `[aria-label="Nouveau nom de ${oldName}"]`,
    );
    const form = input?.form;
    if (!input || !form) {
      throw new Error(`${oldName} is not listed`);
    }
    input.value = newName;
    input.dispatchEvent(new Event('input'));
    form.dispatchEvent(new Event('submit'));
    screen.changeDetectorRef.markForCheck();
    screen.detectChanges();
  };
}

const findPiece = (id: string) => ConfigBrowserService.getConfigPieceById(id) as StoredPiece;

it('lists each class with its uses and what it sets', () => {
  expect(text()).toContain('Classes CSS 2');
  expect(text()).toMatch(/title2 .*color: red.*wide2 .*AUCUNE CLASSE CORRESPONDANTE/);
});

it('renames a class everywhere, and keeps what is typed in an open form', () => {
  const pieces = TestBed.inject(OpenPiecesService);
  pieces.open(findPiece('a')).write('text', 'typed');
  StaticOnlineConfig.updateFocusedElement(findPiece('a'));
  const page = pieces.open(findPiece('page-home'));
  rename('title', 'headline');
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
  show();
  expect(text()).toMatch(/title2 .*AUCUNE CLASSE CORRESPONDANTE.*wide2/);
  rename('title', 'headline');
  expect(text()).toContain('headline');
  expect(TestBed.inject(StyleClassesService).all).toEqual({});
});
