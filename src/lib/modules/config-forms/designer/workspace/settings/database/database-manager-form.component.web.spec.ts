/*
 * Drives the form through its elements, as a designer would, and checks the edited settings, the
 * warnings shown and the count of changes. Before each test, three migrations that create tables
 * are stored, decoded into edited settings and handed to a new component. `open` and `enter` click
 * and type, then draw the form again through `refresh`. Each test first appends the form to the
 * document, since `enter` looks up fields there.
 */
import { TestBed } from '@angular/core/testing';
import type { ComponentFixture } from '@angular/core/testing';
import { EditedSettingsService } from '#lib/config-forms/designer/workspace/settings/edited-settings.service';
import { startDesigner } from '#lib/config-management/online/testing/designer';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import {
  registerTestKinds,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { Migration } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../../../platform/testing/test-platform';
import { DatabaseManagerFormComponent } from './database-manager-form.component';

useTestPlatform();

let panel: ComponentFixture<DatabaseManagerFormComponent>;

/**
 * A function, because `takeBack` puts another object in the place of the edited settings.
 */
const migrations = () => Object.values(StaticConfig.globalConfigEdited.databaseManager.migrations);
const element = () => panel.nativeElement as HTMLElement;

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  registerTestKinds();
  useConfiguration([]);
  startDesigner();
  // The only column is `day`, so each table lacks the column of the default key. The test about
  // keys builds on that.
  const create = (id: string, tableName: string): Migration => {
    return { id, type: 'createTable', tableName, fields: [{ name: 'day', type: 'TEXT' }] };
  };
  const stored = {
    '01': create('01', 'visit'),
    '02': create('02', 'site'),
    '03': create('03', 'part'),
  };
  // Has to come before `takeBack`, which decodes the edited settings from a copy of the raw ones.
  // Migrations stored afterwards would not show up in the form.
  StaticConfig.globalConfigRaw.object.databaseManager = {
    class: 'DatabaseManager',
    object: { migrations: stored },
  };
  const settings = TestBed.inject(EditedSettingsService);
  settings.takeBack();
  panel = TestBed.createComponent(DatabaseManagerFormComponent);
  // The getters of the component read from this input, so it must be set before the first drawing.
  panel.componentRef.setInput('part', settings.part);
  panel.detectChanges();
});
afterEach(() => vi.restoreAllMocks());

/**
 * The whole text of the fold has to be the id. Where none matches, nothing is clicked and the test
 * goes on without an error.
 */
function open(id: string): void {
  [...element().querySelectorAll<HTMLElement>('.fold')]
    .find(({ textContent }) => textContent.trim() === id)
    ?.click();
  refresh();
}

function enter(label: string, text: string): void {
  const { htmlFor } = [...element().querySelectorAll('label')].find(
    ({ textContent }) => textContent.trim() === label,
  ) as HTMLLabelElement;
  // Finds only what is attached to the document.
  const field = document.getElementById(htmlFor) as HTMLInputElement;
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  // Has to bubble, for the component listens on its host element and calls `settle` from there.
  field.dispatchEvent(new Event('change', { bubbles: true }));
  refresh();
}

function refresh(): void {
  panel.changeDetectorRef.markForCheck();
  panel.detectChanges();
}

it('disables what comes after a migration once, when that is disabled', () => {
  document.body.append(element());
  const disabled = () => migrations().flatMap(({ id, disabled: isOff }) => (isOff ? id : []));
  open('02');
  enter('Désactivé', 'Oui');
  expect(disabled()).toEqual(['02', '03']);
  // '03' was disabled along with '02' and is enabled again by hand, which the next change of '02'
  // must respect.
  open('03');
  enter('Désactivé', 'Non');
  open('02');
  // '02' was already disabled when it was opened again, so this change does not count as disabling
  // it.
  enter('Table impactée', 'sites');
  expect(disabled()).toEqual(['02']);
});

it('names a column without blanks around it, and relates any column to any table, saved or not', () => {
  document.body.append(element());
  open('02');
  // No stored migration makes this table. It can be chosen below because the choices include what
  // unsaved migrations create.
  enter('Table impactée', 'place');
  open('03');
  enter('Nom', ' visit ');
  enter('Type de données', 'Relation');
  enter('Base de donnée liée', 'place');
  // The stored column had no relation. Choosing the type adds an empty one, in which only the
  // table is then filled in.
  expect(migrations()[2].fields).toEqual([
    { name: 'visit', type: 'RELATION', relation: { dbName: 'place', objectFieldName: '' } },
  ]);
});

it('says which tables lack the column of their key, and clears the key of one', () => {
  document.body.append(element());
  const heading = () => element().querySelector('summary')?.textContent;
  expect(heading()).toContain('sans colonne « api_id »');
  const table = StaticConfig.globalConfigEdited.databaseManager.tables['visit'];
  table.uniqKey = 'day';
  refresh();
  expect(heading()).not.toContain('sans colonne');
  // The emptied key is kept as null, so the default one counts again and the warning returns.
  enter('Clé unique', '');
  expect(heading()).toContain('sans colonne');
  expect(table.uniqKey).toBeNull();
});

it('counts what was changed in one migration also after others came and went', () => {
  document.body.append(element());
  const { part } = TestBed.inject(EditedSettingsService);
  const press = (selector: string) => {
    element().querySelector<HTMLElement>(selector)?.click();
    refresh();
  };
  open('02');
  enter('Table impactée', 'place');
  const counts = [part.changeCount];
  press('.btn.text');
  counts.push(part.changeCount);
  press('.folded:last-of-type [app-remove]');
  counts.push(part.changeCount);
  press('.folded [app-remove]');
  counts.push(part.changeCount);
  // The table name of '02' makes one change and the added migration a second. Removing that one
  // leads back to one, and removing the stored '01' makes two.
  expect(counts).toEqual([1, 2, 1, 2]);
  expect(migrations().map(({ id }) => id)).toEqual(['02', '03']);
});
