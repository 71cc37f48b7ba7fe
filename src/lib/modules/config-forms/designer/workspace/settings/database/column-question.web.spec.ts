/*
 * Checks the two halves of a column change against one page: the question put to the designer
 * beforehand, and the keys that the writer really changes. The page has uses that should be found
 * beside near misses that should not, such as the same column name in another table. Settings are
 * built from migrations by settingsWith, both for the starting point and for each change, so a
 * test only names the migrations that it adds.
 */
import { TestBed } from '@angular/core/testing';
import { ActionModule } from '#lib/base/action.module';
import { DynamicModule } from '#lib/base/dynamic.module';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { ConfigWriterService } from '#lib/config-management/online/editing/config-writer.service';
import { collectPieces } from '#lib/config-management/online/tree/pieces';
import {
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { Migration, ProjectConfiguration } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../../../platform/testing/test-platform';
import { describeChangedColumns } from './column-question';

useTestPlatform();

/**
 * Every table starts with the same two columns, note and town. A use of note in the site table
 * must therefore be told apart by its table, not by the column name.
 */
const create = (tableName: string): Migration => ({
  id: tableName,
  type: 'createTable',
  tableName,
  fields: ['note', 'town'].map((name) => ({ name, type: 'TEXT' })),
});
/**
 * All changes concern the visit table. The old name matters only for a renaming.
 */
const change = (id: string, type: Migration['type'], name: string, oldName?: string): Migration => {
  return { id, type, tableName: 'visit', fields: [{ name, oldName, type: 'TEXT' }] };
};
const rename = change('01', 'updateColumn', 'remark', 'note');

/** The settings with these migrations beside the two tables. */
function settingsWith(...migrations: Migration[]): ProjectConfiguration['globalConfig'] {
  const all = [create('visit'), create('site'), ...migrations];
  // The migrations are keyed by id, and a later one with the same id would replace the earlier
  // one. An id like 01 keeps its place after the two tables, whereas a key like 1 would be moved
  // to the front of the object.
  const object = { migrations: Object.fromEntries(all.map((each) => [each.id, each])) };
  // The other settings are kept as they are, so that the migrations are the only difference. This
  // reads the current configuration, which must be in place before the call.
  const { object: others } = StaticConfig.globalConfigRaw;
  return {
    class: 'ProjectGlobalConfig',
    object: { ...others, databaseManager: { class: 'DatabaseManager', object } },
  };
}

beforeEach(() => {
  TestBed.configureTestingModule({ imports: [ActionModule, DynamicModule] });
  TestBed.inject(DynamicModule);
  const text = (id: string, key: string) => storedPiece('TextboxQuestion', id, { key });
  // Each table given becomes one action that stores the form there. A form with one table has
  // questions that belong to it alone; a form with two does not.
  const form = (id: string, ...tables: string[]) => {
    const actions = tables.map((database) =>
      storedPiece('SubmitForm', `${id}-${database}`, {
        type: 'storeDB',
        database,
        addDataToForm: [storedPiece('ManageData', `${id}-data`, { evalKey: 'document.note' })],
      }),
    );
    const actionList = storedPiece('ActionList', `${id}-actions`, { actions });
    // The question inside the collection has the key note as well, but the tests expect it neither
    // in the message nor among the renamed ones.
    const elements = [
      text(`${id}-note`, 'note'),
      text(`${id}-town`, 'town'),
      storedPiece('Collection', `${id}-parts`, { elements: [text(`${id}-part`, 'note')] }),
      storedPiece('SubmitButton', `${id}-button`, { actionList }),
    ];
    return storedPiece('Form', id, { elements });
  };
  // The filter names the column as its key and the label names it within an expression, and both
  // should be found. The sort has a longer key that merely begins with note and should not be.
  const list = (database: string) =>
    storedPiece('ListBasic', database, {
      database,
      filters: [storedPiece('Filter', `${database}-filter`, { key: 'note' })],
      sort: [storedPiece('Sort', `${database}-sort`, { key: 'note_other' })],
      elements: [
        storedPiece('Label', `${database}-label`, { evalText: 'pageData.document?.note + 1' }),
      ],
    });
  const search = { listId: 'visit', listFilterField: 'note' };
  const elements = [
    form('plan', 'visit'),
    form('both', 'visit', 'site'),
    list('visit'),
    list('site'),
    storedPiece('GenerateDynamicData', 'search', search),
  ];
  useConfiguration([storedPage('home', { elements })]);
  // Comes after useConfiguration, because settingsWith builds on the configuration in use and the
  // result is stored in it.
  StaticConfig.config.configVersion!.configRaw.globalConfig = settingsWith();
});

/**
 * Compares the settings in place with the same ones plus these migrations, and gives undefined
 * when there is nothing to ask.
 */
const askAbout = (...migrations: Migration[]) =>
  describeChangedColumns(StaticConfig.getWholeConfig(), settingsWith(...migrations))?.message;

it('names what uses a column before it gets another name, or goes', () => {
  // Only plan-note follows the renaming. The form both also stores in the site table, so its
  // question is listed with those to correct by hand. Nothing of the site list appears.
  expect(askAbout(rename)).toBe(
    '« note » de la table « visit » devient « remark ». Ces questions suivent : plan-note (home). ' +
      'À corriger ensuite : plan-data (home), both-note (home), both-data (home), ' +
      'visit-filter (home), visit-label (home), search (home).',
  );
  expect(askAbout(change('01', 'deleteColumn', 'town'))).toContain('plan-town (home)');
  // A new column has no uses yet, and a disabled migration counts as no change, so neither leads
  // to a question.
  expect(askAbout(change('01', 'addColumn', 'floor'))).toBeUndefined();
  expect(askAbout({ ...rename, disabled: true })).toBeUndefined();
});

// In each case before is saved first and after takes its place. In the second one, migration 01
// goes from remark to comment, so the questions have to move on from remark although the migration
// still names note as the old column. In the last one the renaming is withdrawn and the key
// returns to note.
it.each([
  { when: 'is renamed', before: [], after: [rename], key: 'remark' },
  {
    when: 'gets another new name',
    before: [rename],
    after: [change('01', 'updateColumn', 'comment', 'note')],
    key: 'comment',
  },
  { when: 'gets its old name back', before: [rename], after: [], key: 'note' },
])('questions go on filling a column that $when', ({ before, after, key }) => {
  const writer = TestBed.inject(ConfigWriterService);
  const save = (configuration: ProjectConfiguration, ...migrations: Migration[]) =>
    writer.write(configuration, {
      type: 'globalConfig',
      newGlobalConfig: settingsWith(...migrations),
    });
  const first = save(StaticConfig.getWholeConfig(), ...before);
  // Starts from the result of the first save, where the questions may already have the name
  // remark.
  const draft = save(first.configuration, ...after);
  const keyOf = (id: string) =>
    collectPieces(draft.configuration.pages).find(({ object }) => object.id === id)?.object.key;
  // Of the four questions only the first changes: the second fills another column, the third is in
  // a collection, and the fourth belongs to the form that stores in two tables.
  expect(['plan-note', 'plan-town', 'plan-part', 'both-note'].map(keyOf)).toEqual([
    key,
    'town',
    'note',
    'note',
  ]);
  // The page with the changed question has to be reported as touched, and just once.
  expect(draft.impactedElements.routes).toEqual(['home']);
});
