/*
 * Tests the table lookups, the base address, the whole document and the reset of StaticConfig. The
 * configuration is static and shared, so each test puts in the parts it needs, and an empty
 * configuration replaces them afterwards. Streams and named services are not part of it, so the
 * tests that need them set them up themselves.
 */
import { BehaviorSubject, firstValueFrom, of } from 'rxjs';
import { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import type { TableField } from '#lib/documents/config-document';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { StaticConfig } from './static-config';
import type { CurrentState } from './static-config';

const text: TableField = { name: 'title', type: 'TEXT' };
const relation: TableField = {
  name: 'customer',
  type: 'RELATION',
  relation: { dbName: 'customers', objectFieldName: 'name' },
};

/**
 * The cast allows partial settings: a test gives only what its getters read. A second call
 * replaces the earlier settings as a whole.
 */
function loadSettings(settings: Partial<ProjectGlobalConfig>): void {
  StaticConfig.config.globalConfigDecoded = settings as ProjectGlobalConfig;
}

afterEach(() => {
  StaticConfig.config = StaticConfig.getBaseEmpty();
});

describe('StaticConfig', () => {
  it('knows the unique key and the relations of each table', () => {
    // The three tables cover a set key, an empty one and a missing one; the last two both fall
    // back to 'api_id'.
    const tables = {
      visits: { name: 'visits', fields: [text, relation], uniqKey: 'visit_id' },
      notes: { name: 'notes', fields: [text], uniqKey: '' },
      photos: { name: 'photos', fields: [] },
    };
    loadSettings({ databaseManager: new DatabaseManager({ tables }) });
    expect(['visits', 'notes', 'photos'].map((name) => StaticConfig.getUniqKey(name))).toEqual([
      'visit_id',
      'api_id',
      'api_id',
    ]);
    expect(StaticConfig.getRelations('visits')).toEqual([relation]);
    expect(StaticConfig.getRelations('notes')).toEqual([]);
    expect(() => StaticConfig.getUniqKey('none')).toThrow('no table defined with name none');
    expect(() => StaticConfig.getRelations('none')).toThrow(
      'table none is not defined in databasManager',
    );
  });

  it('evaluates the base address only when it is an expression', async () => {
    // The service echoes what it is asked, so the result shows whether it was called and with
    // what. With the flag false the same text must come back untouched, quotes included.
    StaticServiceAccessor.setService('evalService', {
      getValue: (expression: string, context: object) => of({ expression, context }),
    });
    loadSettings({ apiBaseUrl: '"https://" + host', apiBaseUrlEvaluate: false });
    expect(await firstValueFrom(StaticConfig.apiBaseUrl)).toBe('"https://" + host');
    loadSettings({ apiBaseUrl: '"https://" + host', apiBaseUrlEvaluate: true });
    expect(await firstValueFrom(StaticConfig.apiBaseUrl)).toEqual({
      expression: '"https://" + host',
      context: {},
    });
    // The reset in afterEach covers only the configuration, so the service is removed here.
    StaticServiceAccessor.instanciatedServices.clear();
  });

  it('gives the whole document with the installed translations', () => {
    // The stored and the installed translations differ, so that the result shows which of them
    // were used.
    const configVersion = StaticConfig.getBaseConfigEmpty();
    configVersion.configRaw.translations = { fr: { hello: 'stored' } };
    StaticConfig.config.configVersion = configVersion;
    StaticConfig.config.translations = { fr: { hello: 'installed' } };
    const whole = StaticConfig.getWholeConfig();
    expect(whole).toEqual({
      ...configVersion.configRaw,
      translations: { fr: { hello: 'installed' } },
    });
    // The check with toBe asks for the same array: changing a page in the result changes the
    // loaded one too.
    expect(whole.pages).toBe(StaticConfig.pagesRow);
  });

  it('forgets the configuration and the page on screen for a reload', () => {
    // The reset sends a blank state into this stream, so the stream must exist before emptyConfigs
    // is called.
    StaticConfig.currentState = new BehaviorSubject<CurrentState>({
      entryData: null,
      currentRoute: 'list',
      flowData: null,
    });
    StaticConfig.config.code = '1234';
    // This changes the loaded translations object itself. The reset builds a new one, so the entry
    // is gone afterwards.
    StaticConfig.config.translations.fr = {};
    StaticConfig.emptyConfigs();
    expect(StaticConfig.configCode).toBeNull();
    expect(StaticConfig.translations).toEqual({});
    expect(StaticConfig.currentState.value).toEqual({
      entryData: {},
      currentRoute: '',
      flowData: null,
    });
  });
});
