/*
 * Runs the migrations on small configurations and checks both the changed pieces and the commits
 * that are left waiting. The use function loads two pages, home and list, and has to come first in
 * a test, because it also creates the designer and the service. The form of a result is read
 * through find and piecesOf, and what was saved through routesOfCommits. Migrations that ask a
 * server are started without waiting for them, so that the test can answer their requests, or
 * change something, before they go on.
 */
import { TestBed } from '@angular/core/testing';
import { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { Migration } from '#lib/config-management/online/editing/migrations/change-pieces';
import { MIGRATIONS } from '#lib/config-management/online/editing/migrations/migrations';
import { runMigration } from '#lib/config-management/online/editing/migrations/run-migration';
import type { ConfigHelperRegistryEntry } from '#lib/config-management/model/registries/registry-entry';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { collectPieces } from '#lib/config-management/online/tree/pieces';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { ConfigPieceProperty, DefinitionExtends } from '#lib/shared/decorators/decorators';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { ConfigMigrationService } from './config-migration.service';
import { SERVER, forgetCommits, startDesigner } from './testing/designer';
import type { Witness } from './testing/designer';

useTestPlatform();

/** Holds pieces wherever the migrations look for them. */
@DefinitionExtends('ConfigPiece')
class AnyKind extends ConfigPiece {
  @ConfigPieceProperty('multi', [])
  filters!: ConfigPiece[];
  @ConfigPieceProperty('multi', [])
  sort!: ConfigPiece[];
  @ConfigPieceProperty('multi', [])
  options!: ConfigPiece[];
  @ConfigPieceProperty('single', null)
  databaseOptions!: ConfigPiece;
  @ConfigPieceProperty('single', null)
  actionList!: ConfigPiece;
  @ConfigPieceProperty('multi', [])
  executionConditions!: ConfigPiece[];

  override get className(): string {
    return 'AnyKind';
  }
}

const KINDS = [
  'DropdownQuestion',
  'DDStaticOption',
  'DDDatabaseConfig',
  'Filter',
  'Sort',
  'Button',
];
const MORE_KINDS = ['DialogChoice', 'ExecutionCondition', 'SubmitForm', 'StorageField', 'Label'];

let designer: Witness;
let service: ConfigMigrationService;

beforeEach(() => {
  registerTestKinds();
  // All these kinds share one class, whose fields cover the places where the tested pieces hold
  // others, so a kind differs from the next by its name alone.
  StaticDecoder.elementDeclarations = [...KINDS, ...MORE_KINDS].map(
    (name) =>
      ({ name, className: 'AnyKind', definition: AnyKind }) as ConfigHelperRegistryEntry as never,
  );
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
});
afterEach(async () => {
  // Empties the list of waiting commits, which the tests compare as a whole.
  await forgetCommits(designer.pending);
  StaticDecoder.elementDeclarations = [];
  vi.restoreAllMocks();
});

function use(elements: StoredPiece[], page: object = {}, actionList?: StoredPiece): void {
  useConfiguration([storedPage('home', { elements, ...page }), storedPage('list')], actionList);
  // Decodes the global settings as the copy being edited, which a test below reads again after its
  // migrations.
  StaticConfig.config.globalConfigEdited = StaticDecoder.configDecodeRec(
    StaticConfig.globalConfigRaw,
    false,
  );
  designer = startDesigner();
  service = TestBed.inject(ConfigMigrationService);
}

function find(id: string): StoredPiece {
  return ConfigBrowserService.getConfigPieceById(id) as StoredPiece;
}

/**
 * Takes one piece or a list. It checks the parts that each new piece must have, an id that begins
 * with its kind and isDismissed false, and leaves the rest for comparison: a Filter with key a and
 * an empty origin becomes { kind: 'Filter', origin: '', key: 'a' }.
 */
const piecesOf = (value: unknown) =>
  (Array.isArray(value) ? value : [value]).map(({ class: kind, object }: StoredPiece) => {
    const { id, inheritData, isDismissed, ...values } = object;
    expect([id?.startsWith(`${kind}-`), isDismissed]).toEqual([true, false]);
    return { kind, origin: inheritData?.origin, ...values };
  });
/**
 * Gives one list of routes for each waiting commit; a commit without pages gives an empty list.
 */
const routesOfCommits = async () =>
  (await designer.pending.getCommits('1234', 'dev')).map(({ impactedConfig }) =>
    (impactedConfig.pages ?? []).map((page) => page.object.route),
  );

it('makes pieces of older records, once', async () => {
  const database = {
    database: 'visit',
    filters: [{ key: 'a', value: 1 }],
    sort: [{ order: 'ASC' }],
  };
  use([
    storedPiece('DropdownQuestion', 'd', {
      options: [{ display: 'A' }],
      databaseOptions: database,
    }),
    storedPiece('SubmitForm', 's', { fields: [{ fieldInForm: 'name' }] }),
  ]);
  // After mig3 databaseOptions is a piece itself, and mig4 and mig5 then change the filters and
  // the sort inside it.
  for (const key of ['mig2', 'mig3', 'mig4', 'mig5']) {
    await service.migrate(key);
  }
  const { options, databaseOptions } = find('d').object;
  expect(piecesOf(options)).toEqual([{ kind: 'DDStaticOption', origin: '', display: 'A' }]);
  const [{ filters, sort }] = piecesOf(databaseOptions) as Record<string, unknown>[];
  expect(piecesOf(filters)).toEqual([{ kind: 'Filter', origin: '', key: 'a', value: 1 }]);
  expect(piecesOf(sort)).toEqual([{ kind: 'Sort', origin: '', order: 'ASC' }]);
  expect(piecesOf(find('s').object['fields'])).toMatchObject([{ fieldInForm: 'name' }]);

  await service.migrate('mig4');
  // The first four commits hold home, so each migration changed the page. The repeated mig4 still
  // makes a commit, because the parts other than pages count as changed, but it holds no page.
  expect(await routesOfCommits()).toEqual([['home'], ['home'], ['home'], ['home'], []]);
});

it('lets the conditions of a target follow those of its origin', async () => {
  const executionConditions = [{ type: 'x', id: 'a', tag: 't', result: true }];
  // The target stands before its origin on the page, so the link between their conditions must
  // also come about in this order.
  use([
    storedPiece('Button', 'target', { executionConditions, inheritData: { origin: 'o' } }),
    storedPiece('Button', 'o', { executionConditions, inheritData: { isOrigin: true } }),
  ]);
  await service.migrate('mig6');
  const [origin] = find('o').object['executionConditions'] as StoredPiece[];
  // The older id and tag move to actionId and actionTag, since id now belongs to the piece that
  // the condition has become.
  expect(origin.object).toMatchObject({ type: 'x', actionId: 'a', actionTag: 't', result: true });
  expect(piecesOf(find('target').object['executionConditions'])[0].origin).toBe(origin.object.id);
});

// Each row gives the whole object expected afterwards, so a field left over from the older form
// fails the test. In mig8 a table without an enabled field stays and one with enabled false goes,
// whether the tables were a list or a record by name; the result is a list. In mig12 a text that
// is already plain stays as it is.
it.each<{ key: string; before: StoredPiece; after: object }>([
  {
    key: 'mig1',
    before: storedPiece('Label', 'x', { isInheritable: true, inheritData: { parent: 'p', a: 1 } }),
    after: { id: 'x', inheritData: { isOrigin: true, origin: 'p' } },
  },
  {
    key: 'mig7',
    before: storedPiece('DialogChoice', 'x', { actions: [storedPiece('Label', 'a')] }),
    after: {
      id: 'x',
      actionList: {
        class: 'ActionList',
        object: { id: expect.any(String), actions: [storedPiece('Label', 'a')] },
      },
    },
  },
  {
    key: 'mig8',
    before: storedPiece('Synchronization', 'x', {
      tables: [{}, { enabled: false }, { enabled: true }].map((each, index) =>
        storedPiece('Label', `t${index}`, each),
      ),
    }),
    after: {
      id: 'x',
      tables: [storedPiece('Label', 't0'), storedPiece('Label', 't2', { enabled: true })],
    },
  },
  {
    key: 'mig8',
    before: storedPiece('Synchronization', 'x', {
      tables: { visit: { name: 'visit' }, customer: { name: 'customer', enabled: false } },
    }),
    after: { id: 'x', tables: [{ name: 'visit' }] },
  },
  {
    key: 'mig11',
    before: storedPiece('Label', 'x', {
      filters: [storedPiece('Log', 'a'), storedPiece('Label', 'b')],
      actionList: storedPiece('Synchro', 'c'),
    }),
    after: { id: 'x', filters: [storedPiece('Label', 'b')] },
  },
  {
    key: 'mig12',
    before: storedPiece('Label', 'x', { evalText: { value: '', keys: [] }, evalLabel: 'a' }),
    after: { id: 'x', evalText: '', evalLabel: 'a' },
  },
])('$key changes the older form', ({ key, before, after }) => {
  use([before]);
  const run = (configuration: ProjectConfiguration) =>
    runMigration(configuration, MIGRATIONS[key] as Migration);
  const once = run(StaticConfig.getWholeConfig());
  // A second run must change nothing, not even the id that mig7 made up for its ActionList in the
  // first.
  expect(run(once)).toEqual(once);
  // Index 0 is the page itself, so index 1 is the piece from the row.
  expect(collectPieces(once.pages)[1].object).toEqual(after);
});

it('brings the back buttons of pages up to date', async () => {
  use([], { backButton: { behavior: 'restricPages', restricPages: ['list'] } });
  // Set on the second page after loading, so that mig9 has the older record on home to change and
  // mig10 the empty text on list.
  StaticConfig.pagesRow[1].object['backButtonBehavior'] = '';
  await service.migrate('mig9');
  await service.migrate('mig10');
  const [home, list] = StaticConfig.pagesRow.map(({ object }) => object);
  expect(home).toMatchObject({
    backButtonBehavior: 'restricPages',
    backButtonRestricPages: ['list'],
  });
  expect('backButton' in home).toBe(false);
  expect(list['backButtonBehavior']).toBe('default');
});

it('changes no page when all of them run once more', async () => {
  const conditions = [{ type: 'x', id: 'a' }];
  use(
    [
      storedPiece('Button', 'b', { isInheritable: false, executionConditions: conditions }),
      storedPiece('DropdownQuestion', 'd', { options: [{}], databaseOptions: { filters: [{}] } }),
    ],
    { backButton: { behavior: 'default' } },
  );
  const keys = Object.keys(service.migrations);
  // Leaves out mig13, mig14 and mig15, of which two ask a server and one fails on purpose. Keys
  // compare as text: mig10 comes before mig13 and passes, while mig2 comes after it and passes by
  // its length of four. The fixes pass as well, so they run at the start and again at the end.
  const order = [...keys.filter((key) => key < 'mig13' || key.length < 5), 'fix1', 'fix2', 'fix3'];
  for (const key of order) {
    await service.migrate(key);
  }
  // Shows that the first round had something to change; otherwise the empty result of the second
  // would prove nothing.
  expect((await routesOfCommits()).flat()).toContain('home');
  // What is listed after this comes from the second round alone.
  await forgetCommits(designer.pending);
  for (const key of order) {
    await service.migrate(key);
  }
  expect((await routesOfCommits()).flat()).toEqual([]);
});

it('keeps the result of a repair that leaves other faults, and saves it with the next', async () => {
  const follower = storedPiece('Label', 'twin', { inheritData: { origin: 'o' } });
  // Two faults at once: the id twin occurs twice, and the follower names an origin that is not
  // marked as one. The first repair leaves the second fault, so its result can't be saved yet.
  use([storedPiece('Label', 'twin'), follower, storedPiece('Label', 'o', { inheritData: {} })]);
  await service.migrate('fix1');
  expect(await routesOfCommits()).toEqual([]);
  expect(designer.notices[0]).toContain('origin inconsistencies');
  await service.migrate('fix3');
  // A single commit carries both repairs, because the pages are compared with the configuration
  // from before fix1.
  expect(await routesOfCommits()).toEqual([['home']]);
  expect(find('twin').object.inheritData).toBeUndefined();
});

it('brings the settings that are being edited up to date, also when it was saved with the next', async () => {
  const follower = storedPiece('Label', 'a', { inheritData: { origin: 'o' } });
  const actionLists = { name: 'ActionList', className: 'ActionList', definition: ActionList };
  // Makes the kind known to the decoder, since both the settings loaded here and the result of
  // mig7 contain an ActionList.
  StaticDecoder.configHelperDeclarations = [actionLists, ...StaticDecoder.configHelperDeclarations];
  const choice = storedPiece('DialogChoice', 'choice', { actions: [storedPiece('Label', 'done')] });
  const actionList = storedPiece('ActionList', 'actions', { actions: [choice] });
  // The origin is again not marked as one. This has nothing to do with mig7, but it keeps the
  // result of mig7 from being saved until fix3 has run.
  use([follower, storedPiece('Label', 'o')], {}, actionList);
  expect(await service.migrate('mig7')).toBe('kept');
  expect(await service.migrate('fix3')).toBe('saved');
  // Read after both migrations, and from the settings being edited rather than the raw ones: the
  // action must be found there inside the list that mig7 put around it.
  const edited = StaticConfig.globalConfigEdited.getAttributes();
  expect(collectPieces(edited).map(({ object }) => object.id)).toContain('done');
});

it('brings the actions of a piece and of its copy to light, and both can be saved', async () => {
  // Each call makes a new action, but with the same id, so the page holds twin twice. The
  // migration must still end as saved, not as kept.
  const actions = () => [storedPiece('Label', 'twin')];
  use(['original', 'copy'].map((id) => storedPiece('DialogChoice', id, { actions: actions() })));
  expect(await service.migrate('mig7')).toBe('saved');
});

it('changes nothing when it fails', async () => {
  use([storedPiece('Label', 'a')]);
  // A copy, because comparing the configuration with itself would hide a change made in place.
  const before = structuredClone(StaticConfig.getWholeConfig());
  await expect(service.migrate('mig14')).rejects.toThrow('Shoudl be donne manually');
  // Every plain object inherits something under this name, so it is refused only if the service
  // looks for keys of the record's own.
  await service.migrate('toString');
  expect(StaticConfig.getWholeConfig()).toEqual(before);
  expect(await routesOfCommits()).toEqual([]);
});

it('takes older style classes from the server', async () => {
  use([]);
  // Not awaited here, as it can't end before the request below is answered.
  const migration = service.migrate('mig13');
  // The request goes out some steps after the call, so the test tries until it is there.
  const request = await vi.waitFor(() =>
    designer.http.expectOne(`${SERVER}/config/1234/get-config-by-commit/1`),
  );
  const texts = {
    webValue: '{width:1px;color:red}',
    androidValue: '{color:red}',
    iosValue: '{color:red}',
  };
  request.flush({ css: [{ className: 'title', ...texts }] });
  await migration;
  const { properties } = StaticConfig.getWholeConfig().css['title'];
  // 1px is split into value and unit. Only the web has a width, so web and mobile differ, while
  // iOS and Android agree in having none; the colour is the same on all three.
  expect(Object.values(properties)).toEqual([
    {
      propertyName: 'width',
      webValue: '1',
      webUnit: 'px',
      iosAndroidSame: true,
      webMobileSame: false,
    },
    expect.objectContaining({ iosValue: 'red', iosAndroidSame: true, webMobileSame: true }),
  ]);
});

it('changes nothing where another branch was opened while the server was asked', async () => {
  use([]);
  const migration = service.migrate('mig13');
  const request = await vi.waitFor(() =>
    designer.http.expectOne(`${SERVER}/config/1234/get-config-by-commit/1`),
  );
  // Changed between the request and its answer, so the answer arrives for a branch that is no
  // longer open.
  StaticOnlineConfig.currentGitBranch = 'other';
  request.flush({ css: [] });
  expect(await migration).toBe('refused');
  expect(await routesOfCommits()).toEqual([]);
  expect(designer.notices).toEqual([expect.stringMatching(/^mig13 n'est pas enregistrée/)]);
});

it('copies older files first, and then changes the pages as they are by now', async () => {
  // The name occurs twice, so replacing just the first would be noticed.
  const text = 'a __img/logo.png__ b __img/logo.png__';
  use([storedPiece('Label', 'a', { text })]);
  const migration = service.migrate('mig15');
  const assets = [{ name: 'img/logo.png' }, { name: 'unused' }];
  const list = await vi.waitFor(() =>
    designer.http.expectOne((each) => each.url === `${SERVER}/dev/v2/project/1234/config`),
  );
  list.flush({ assets });
  const copies: Record<string, string>[] = [];
  // Two open copies would match the same address and make expectOne fail, so this also shows that
  // the next file waits for the answer to the one before.
  while (copies.length < assets.length) {
    const copy = await vi.waitFor(() =>
      designer.http.expectOne(`${SERVER}/dev/utils/copy-s3-file`),
    );
    copies.push(copy.request.body);
    // An edit during the wait. It survives only if the pages are read after the last copy.
    find('a').object['colour'] = 'edited meanwhile';
    copy.flush({ CopyObjectResult: { ETag: 'tag' } });
  }
  await migration;
  const [{ assetName, ...asset }, ...others] = StaticConfig.getWholeConfig().assets;
  // Both files are copied, and the one without an ending gets .bin, but only the file that a page
  // mentions stays in the list of assets.
  expect(copies.map(({ destinationKey }) => destinationKey)).toEqual([
    `1234/img/${assetName}`,
    expect.stringMatching(/^1234\/[a-z0-9]+\.bin$/),
  ]);
  expect(asset).toMatchObject({ name: 'img/logo.png', s3etag: 'tag', s3key: '1234/img/logo.png' });
  expect(others).toEqual([]);
  expect(find('a').object).toMatchObject({
    text: `a ${assetName} b ${assetName}`,
    colour: 'edited meanwhile',
  });
  // The assets go first, in a commit without pages. The one changed page fills the only block of
  // up to ten, and list is missing because nothing on it changed.
  expect(await routesOfCommits()).toEqual([[], ['home']]);
});
