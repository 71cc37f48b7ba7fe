/*
 * Saves project settings through `EditedSettingsService` and checks what gets stored, what the
 * designer is told or asked, and what happens to pieces that inherit from others. Most tests
 * follow one path: stored state is placed in `StaticConfig`, `takeBack` makes the service start
 * from it, an edit goes into `globalConfigEdited` or through `settings.part`, and `save` resolves
 * to whether it was recorded. Raw state stands for what is stored, edited state for what is still
 * in the form. Notices and questions are read from the `designer` witness, which is new for each
 * test.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { startDesigner } from '#lib/config-management/online/testing/designer';
import type { Witness } from '#lib/config-management/online/testing/designer';
import { applyOrigin } from '#lib/config-management/online/editing/inheritance';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { Migration, Migrations, StoredPage } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { EditedSettingsService } from './edited-settings.service';

useTestPlatform();

/**
 * Keys each migration by its id, so a later one with the same id would replace the earlier. Ids
 * such as '01' are not integer keys to JavaScript, so the record keeps the order of the arguments,
 * which the checks on `storedIds` rely on.
 */
const record = (...migrations: Migration[]): Migrations =>
  Object.fromEntries(migrations.map((migration) => [migration.id, migration]));
/**
 * Creates the table `visit`, in the singular, with the one text column `remark`. The other
 * migrations here are written against that schema.
 */
const visits: Migration = {
  id: '01',
  type: 'createTable',
  tableName: 'visit',
  fields: [{ name: 'remark', type: 'TEXT' }],
};
/**
 * Fails on purpose: it updates `visits`, while the table that migration 01 creates is `visit`.
 */
const broken: Migration = {
  id: '02',
  type: 'customSQL',
  customSql: 'UPDATE visits SET remark = 1',
};

let designer: Witness;
let settings: EditedSettingsService;

/**
 * Makes the given migrations the stored ones. Everything set up before is replaced, so pages that
 * a test needs have to be pushed after this call.
 */
function load(...migrations: Migration[]): void {
  useConfiguration([]);
  const { object } = StaticConfig.globalConfigRaw;
  object.databaseManager = {
    class: 'DatabaseManager',
    object: { migrations: record(...migrations) },
  };
  // Comes last, so that the service starts from the migrations just put in place and counts them
  // as stored, not as edits.
  settings.takeBack();
}

/**
 * Replaces the whole edited record before saving. A migration that is left out is thereby removed,
 * and a call without arguments removes them all.
 */
function save(...migrations: Migration[]): Promise<boolean> {
  StaticConfig.globalConfigEdited.databaseManager.migrations = record(...migrations);
  return firstValueFrom(settings.save());
}

/**
 * Reads the raw configuration and not the edited one, so it tells what a save really recorded.
 * Without a database manager the list is empty.
 */
const storedIds = () =>
  Object.keys(StaticConfig.globalConfigRaw.object.databaseManager?.object.migrations ?? {});

// The kinds and an empty configuration are in place before the designer starts and the service is
// created.
beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  registerTestKinds();
  useConfiguration([]);
  designer = startDesigner();
  settings = TestBed.inject(EditedSettingsService);
});
afterEach(() => vi.restoreAllMocks());

// Each row is saved as migration 02 behind `visits`. The expected reason starts with the id, then
// the type and the table as far as they are given, then the fault. For example, adding `remark` to
// `visit` collides with the column that 01 already made, while adding `day` to `visits` finds no
// such table.
it.each<{ added: Partial<Migration>; reason: string }>([
  { added: {}, reason: '02 : choisissez son type' },
  { added: { type: 'createTable' }, reason: '02 createTable : nommez la table impactée' },
  {
    added: { type: 'createTable', tableName: 'site', fields: [{ name: '', type: 'TEXT' }] },
    reason: "02 createTable site : un champ n'a pas de nom",
  },
  {
    added: { type: 'addColumn', tableName: 'visit', fields: [{ name: 'next', type: 'RELATION' }] },
    reason: '02 addColumn visit : choisissez la base de donnée liée à « next »',
  },
  {
    added: { type: 'addColumn', tableName: 'visit', fields: [{ name: 'remark', type: 'TEXT' }] },
    reason: '02 addColumn visit : error addColumn : column remark allready exist',
  },
  {
    added: { type: 'addColumn', tableName: 'visits', fields: [{ name: 'day', type: 'TEXT' }] },
    reason: "02 addColumn visits : error addColumn : table visits doesn't exist",
  },
  {
    added: { type: 'addColumn', tableName: 'visit', fields: [{ name: 'le jour', type: 'TEXT' }] },
    reason: '02 addColumn visit : "le jour" can\'t be the name of a table or a column',
  },
  {
    added: { type: 'createTable', tableName: 'visit', fields: [{ name: 'day', type: 'TEXT' }] },
    reason: '02 createTable visit : table visit allready exist, without day',
  },
  {
    added: { type: 'createTable', tableName: 'visit', fields: [] },
    reason: '02 createTable visit : table visit allready exist, with remark',
  },
  { added: broken, reason: '02 customSQL : no such table: visits' },
])('refuses a migration that can not run, and keeps it: $reason', async ({ added, reason }) => {
  // Only 01 is stored, so the fault of 02 is new with this save and must stop it.
  load(visits);
  expect(await save(visits, { id: '02', ...added })).toBe(false);
  expect(designer.notices).toEqual([`Rien n'est enregistré : une migration échoue. ${reason}`]);
  expect(storedIds()).toEqual(['01']);
  // The edited settings still hold both migrations after the refusal, so the designer can correct
  // the faulty one instead of typing it again.
  expect(Object.keys(StaticConfig.globalConfigEdited.databaseManager.migrations)).toHaveLength(2);
});

// None of these three could run alone: 03 and 04 need the table of 01, and 05 reads both the
// column that 04 renamed from `remark` to `comment` and `next_localDB`, which is there once 03 has
// added the relation `next`.
it('runs the migrations as they build on each other, and only warns of a fault that was there', async () => {
  const related: Migration[] = [
    {
      id: '03',
      type: 'addColumn',
      tableName: 'visit',
      fields: [
        { name: 'next', type: 'RELATION', relation: { dbName: 'visit', objectFieldName: '' } },
      ],
    },
    {
      id: '04',
      type: 'updateColumn',
      tableName: 'visit',
      fields: [{ name: 'comment', type: 'TEXT', oldName: 'remark' }],
    },
    { id: '05', type: 'customSQL', customSql: 'UPDATE visit SET comment = next_localDB' },
  ];
  load(visits);
  expect(await save(visits, ...related)).toBe(true);
  expect(designer.notices).toEqual([expect.stringContaining('quand vous relancerez le projet')]);
  // Emptying the array in place keeps the witness's own list, so the next check sees the messages
  // of the second save alone.
  designer.notices.length = 0;
  // Now 02 is stored before the save. The same fault that is refused when new gives a warning
  // here, and the migrations after it are still recorded.
  load(visits, broken, ...related);
  expect(await save(visits, broken, ...related)).toBe(true);
  expect(storedIds()).toEqual(['01', '02', '03', '04', '05']);
  expect(designer.notices).toEqual([
    'Une migration échoue sur tout nouvel appareil. 02 customSQL : no such table: visits',
  ]);
});

it('counts no change in the settings of a new project, nor in those that were just saved', async () => {
  // Every call decodes its own clone. The edited and the decoded settings are thus equal but share
  // no objects, and the raw configuration is not touched by decoding.
  const decode = () =>
    StaticDecoder.configDecodeRec<ProjectGlobalConfig>(
      structuredClone(StaticConfig.globalConfigRaw),
      false,
    );
  Object.assign(StaticConfig.config, {
    globalConfigEdited: decode(),
    globalConfigDecoded: decode(),
  });
  expect(settings.changeCount).toBe(0);
  expect(await save(visits)).toBe(true);
  expect(settings.changeCount).toBe(0);
  // The dot does not match a line break, so the pattern asks for the restart on one line and «
  // ManageDatabase » on the next.
  expect(designer.notices).toEqual([
    expect.stringMatching(/quand vous relancerez le projet.*\n.*« ManageDatabase »/),
  ]);
});

// The first save changes the flows and leaves the migrations alone, so the notice about flows must
// be the only one. The second save drops the migration that creates `visit`, while the piece
// `rows` on the page `home` still names that table.
it('says that flows count from the next launch on, and what still reads a table that is gone', async () => {
  load(visits);
  StaticConfig.pagesRow.push(
    storedPage('home', { elements: [storedPiece('Panel', 'rows', { database: 'visit' })] }),
  );
  StaticConfig.globalConfigEdited.transitionManager.flows = [{ name: 'chosen', pageGroups: [] }];
  expect(await save(visits)).toBe(true);
  expect(designer.notices).toEqual([expect.stringMatching(/^Le simulateur suivra ces flux/)]);
  designer.notices.length = 0;
  expect(await save()).toBe(true);
  expect(designer.notices).toEqual([
    expect.stringContaining(
      'Plus aucune migration ne crée la table « visit », dont se servent : rows (home)',
    ),
  ]);
});

// `site` copies the fields of `visits` and has no `api_id`, whereas `tool` has one, so `site`
// alone is named. The stored table `visit` lacks the column too, but it is not new and brings no
// notice.
it('names a new table that can not be synchronised', async () => {
  load(visits);
  const fields: Migration['fields'] = [{ name: 'api_id', type: 'INTEGER' }];
  await save(
    visits,
    { ...visits, id: '02', tableName: 'site' },
    { ...visits, id: '03', tableName: 'tool', fields },
  );
  expect(designer.notices).toEqual([expect.stringMatching(/« site » ne peut pas.*« api_id »$/)]);
});

it('asks before a column goes that pages name', async () => {
  load(visits);
  const label = storedPiece('Panel', 'label', { text: 'document.remark' });
  StaticConfig.pagesRow.push(storedPage('home', { database: 'visit', elements: [label] }));
  // Takes its table and fields from `visits`, so it drops `remark` from `visit`, the column that
  // the label reads as `document.remark`.
  const removal: Migration = { ...visits, id: '02', type: 'deleteColumn' };
  // The refusal comes first because it must leave the stored migrations as they were; the second
  // round then meets the same question. `pop` takes each question away, so a round can't pass on
  // the one before it.
  for (const agrees of [false, true]) {
    designer.agrees = agrees;
    expect(await save(visits, removal)).toBe(agrees);
    expect(designer.questions.pop()?.message).toContain("S'en servent : label (home)");
    expect(storedIds()).toEqual(agrees ? ['01', '02'] : ['01']);
  }
});

// The follower sits in the settings' action list and its origin on a page. Typing 'Own' into the
// follower has to end its following of `text` but not of `colour`: when the origin later becomes
// 'New' and 'red', the follower ends with 'Own' and 'red'.
it.each([
  { fields: { text: true, colour: true } },
  // Older pieces lack the flag of a property that their kind got later, and follow all the same.
  { fields: {} },
])('what was typed over an origin stays when that is saved: $fields', async ({ fields }) => {
  const actionLists = { name: 'ActionList', className: 'ActionList', definition: ActionList };
  // Declares the action list to the decoder, ahead of the kinds that are already there.
  StaticDecoder.configHelperDeclarations = [actionLists, ...StaticDecoder.configHelperDeclarations];
  const origin = storedPiece('Panel', 'origin', { text: 'Old', inheritData: { isOrigin: true } });
  const follower = applyOrigin(storedPiece('Panel', 'follower'), origin);
  // Replaces whatever flags `applyOrigin` set, so that the second row really starts without any.
  Object.assign(follower.object.inheritData as object, { fields });
  const actionList = storedPiece('ActionList', 'actions', { actions: [follower] });
  useConfiguration([storedPage('home', { elements: [origin] })], actionList);
  settings.takeBack();
  const list = settings.part.part(StaticConfig.globalConfigEdited.actionList as object);
  // Writes through the part of the follower, not straight into its object, so that the service can
  // take note of what was typed.
  list.part(list.readList('actions')[0]).write('text', 'Own');
  await firstValueFrom(settings.save());

  // The update gets a clone, so the stored origin keeps 'Old' until the manager applies the
  // change.
  const elementRaw = structuredClone(origin);
  Object.assign(elementRaw.object, { text: 'New', colour: 'red' });
  const place = { updatePageRoute: 'home', orphanRemove: false };
  const manager = TestBed.inject(OnlineConfigManagerService);
  manager.saveConfigRaw({ type: 'updateElement', elementRaw, ...place });
  const saved = ConfigBrowserService.getConfigPieceById('follower');
  expect(saved?.object).toMatchObject({ text: 'Own', colour: 'red' });
});

it('a save of something else leaves alone what follows an older action', async () => {
  const actionLists = { name: 'ActionList', className: 'ActionList', definition: ActionList };
  StaticDecoder.configHelperDeclarations = [actionLists, ...StaticDecoder.configHelperDeclarations];
  // The follower on the page has had its `elements` emptied, while its origin in the settings
  // still holds `inner`. If saving another setting passed the action on again, `inner` would come
  // back to the follower.
  const elements = [storedPiece('Panel', 'inner', { inheritData: { isOrigin: true } })];
  // A save would store it without the default.
  const values = { title: null, elements, inheritData: { isOrigin: true } };
  const action = storedPiece('Panel', 'action', values);
  const follower = applyOrigin(storedPiece('Panel', 'follower'), action);
  // The designer wanted that one without it.
  follower.object['elements'] = [];
  const actionList = storedPiece('ActionList', 'actions', { actions: [action] });
  useConfiguration([storedPage('home', { elements: [follower] })], actionList);
  settings.takeBack();
  // Touches `apiBaseUrl` alone; the action itself is not edited.
  settings.part.write('apiBaseUrl', 'https://new');
  expect(await firstValueFrom(settings.save())).toBe(true);
  expect(ConfigBrowserService.getConfigPieceById('follower')?.object['elements']).toEqual([]);
});

// Origin and follower are both in the settings here. The first save changes `text` from 'Old' to
// 'New' in the origin, and the follower has to receive it in the edited settings as well as in the
// stored ones. Otherwise the second save, which only changes `apiBaseUrl`, would write 'Old' back.
it('the next save keeps what an action of the settings got from another one there', async () => {
  const actionLists = { name: 'ActionList', className: 'ActionList', definition: ActionList };
  StaticDecoder.configHelperDeclarations = [actionLists, ...StaticDecoder.configHelperDeclarations];
  const origin = storedPiece('Panel', 'origin', { text: 'Old', inheritData: { isOrigin: true } });
  const actions = [origin, applyOrigin(storedPiece('Panel', 'follower'), origin)];
  useConfiguration([storedPage('home')], storedPiece('ActionList', 'actions', { actions }));
  settings.takeBack();
  const list = settings.part.part(StaticConfig.globalConfigEdited.actionList as object);
  list.part(list.readList('actions')[0]).write('text', 'New');
  await firstValueFrom(settings.save());
  expect(settings.changeCount).toBe(0);
  settings.part.write('apiBaseUrl', 'https://new');
  await firstValueFrom(settings.save());
  expect(ConfigBrowserService.getConfigPieceById('follower')?.object['text']).toBe('New');
});

// Renaming the page `home` to `start` also changes `launchPage` in the edited settings. That
// update must neither drop the typed address nor make it count as stored.
it('knows what is typed also after another edit has changed the settings', () => {
  useConfiguration([storedPage('home')]);
  StaticConfig.globalConfigRaw.object.launchPage = 'home';
  settings.takeBack();
  settings.part.write('apiBaseUrl', 'https://typed');
  // Cloned so that the stored page still has its old route when `updatePage` looks at the change.
  const pageRaw = structuredClone(ConfigBrowserService.getPage('home') as StoredPage);
  pageRaw.object.route = 'start';
  TestBed.inject(OnlineConfigManagerService).updatePage('home', pageRaw);
  expect(StaticConfig.globalConfigEdited.launchPage).toBe('start');
  expect(settings.hasChanges).toBe(true);
});
