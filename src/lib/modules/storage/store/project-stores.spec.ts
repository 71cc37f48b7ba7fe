/*
 * Runs the reading and the writing service of a project against a test platform. What one writes
 * the other must read back, and the platform's own key lists show under which names it was really
 * kept. The cases go through values, secrets, text conversion, sign-in state, documents in a
 * database and the logged report.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of, throwError } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { StoredDocument } from '#lib/documents/document-types';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import { createTable, field, loadMigrations } from '#lib/storage/database/testing/test-schema';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { AccessStoreService } from './access-store.service';
import { UpdateStoreService } from './update-store.service';

describe('the stores of a project', () => {
  const phone = useTestPlatform();
  let access: AccessStoreService;
  let update: UpdateStoreService;

  beforeEach(() => {
    // Called without a table here; the document case calls it again with one before it opens its
    // database.
    loadMigrations();
    access = TestBed.inject(AccessStoreService);
    update = TestBed.inject(UpdateStoreService);
  });

  it('keep the values of each project apart, and settings for all of them', () => {
    update.addData({ user: 'Ada', size: 12 }, true);
    update.setConfigData('localStorageConfig', {}, true);
    expect(access.getData('user', 'static')).toBe('Ada');
    // Project values carry the code 1234 as a prefix, while the setting for all projects keeps its
    // bare key.
    expect(phone.settings.keys()).toEqual(['1234_user', '1234_size', 'localStorageConfig']);
    StaticConfig.config.code = '5678';
    // With the other code the key becomes 5678_user. Nothing was stored under it, so the reload
    // gives null, while the unprefixed setting is still found.
    expect(access.getData('user', 'static', true)).toBeNull();
    expect(access.getConfigData('localStorageConfig', 'static')).toEqual({});
  });

  it('keep secrets out of the values', async () => {
    update.addCryptedData({ login: 'Ada', pin: 12 });
    expect(access.getData('login', 'static')).toBeUndefined();
    expect(await firstValueFrom(access.getCryptedData('login'))).toBe('Ada');
    // Secrets are kept as text, so the number 12 comes back as a string.
    expect(await firstValueFrom(access.getCryptedData('pin'))).toBe('12');
    update.removeCryptedData('login');
    expect(await firstValueFrom(access.getCryptedData('login'))).toBeNull();
    // Setting null removes the entry. As the login went before, no key is left.
    update.setCryptedData('pin', null);
    expect(phone.secureStore.keys()).toEqual([]);
    // Stored again so that removing everything has something to remove.
    update.setCryptedData('pin', 34);
    update.removeAlCryptedData();
    expect(phone.secureStore.keys()).toEqual([]);
  });

  it('give values as text', async () => {
    update.setData('size', 12);
    update.setData('list', ['a', 'b']);
    expect(await firstValueFrom(access.getSha256('size', 'oneAnswer'))).toBe('12');
    // The text comes from `String`, which joins a list with commas.
    expect(access.getSha256('list', 'static')).toBe('a,b');
    // The static form throws at the call itself instead of emitting an error, hence the wrapping
    // function.
    expect(() => access.getSha256('none', 'static')).toThrow();
  });

  it.each([
    {
      name: 'nobody',
      session: throwError(() => new Error('no user')),
      token: null,
      isConnected: false,
    },
    {
      name: 'a user',
      session: of({ getIdToken: () => ({ getJwtToken: () => 'token' }) }),
      token: 'token',
      isConnected: true,
    },
  ])('tell that $name is signed in', async ({ session, token, isConnected }) => {
    const setResourceIdentifies = vi.fn();
    // Holds just the two methods that the access service calls on the sign-in service for these
    // questions.
    const signIn = { setResourceIdentifies, loadUserSession: () => session };
    StaticServiceAccessor.setService('awsService', signIn);
    // A failing session must not reach the caller: it turns into a null token here and into false
    // below.
    expect(await firstValueFrom(access.getCognitoToken())).toBe(token);
    expect(await firstValueFrom(access.getCognitoIsConnected())).toBe(isConnected);
    // Each of the two questions sets the identity again before it loads the session.
    expect(setResourceIdentifies).toHaveBeenCalledTimes(2);
  });

  it('write a document now and once, whoever waits for the answer', async () => {
    // The table has to be known before the database is initialised, since migrating is what
    // creates it.
    loadMigrations(createTable('01', 'area', field('api_id', 'INTEGER'), field('name')));
    await firstValueFrom(TestBed.inject(DatabaseSQLService).initAndMigrate('project'));
    const readNames = async () => {
      const documents = await firstValueFrom(access.getAllDocumentForTable('area'));
      return documents.map(({ name }) => name);
    };
    // Nobody ever subscribes to the answer for south, yet its row must exist below: writing does
    // not wait for a subscriber.
    const [north] = ['north', 'south'].map((name) => update.createDocument('area', { name }));
    // Subscribing twice to the same answer must not insert a second row, so both reports name id
    // 1.
    const reports = [await firstValueFrom(north), await firstValueFrom(north)];
    expect(reports).toMatchObject([{ document: { xxx_id: 1 } }, { document: { xxx_id: 1 } }]);
    expect(await readNames()).toEqual(['north', 'south']);

    const document = reports[0].document as StoredDocument;
    // The answer is ignored here too, and the next read already has to show the new name.
    update.updateDocument({ ...document, name: 'east' });
    expect(await readNames()).toEqual(['east', 'south']);
  });

  it('report which data are there, never their values', async () => {
    const lines: string[] = [];
    vi.spyOn(console, 'log').mockImplementation((...line) => lines.push(line.join(' ')));
    update.setData('user', 'Ada', true);
    // The report names only databases that exist, so two are opened: the main one, and one whose
    // name joins code 1234 and instance PROD without a user.
    await phone.databases.open('Main');
    await phone.databases.open('TA_1234_PROD');
    access.logAllLocalDataReport();
    vi.restoreAllMocks();
    // Main is listed twice because the report starts with it and reaches it again at the end, when
    // code, instance and user are all left out. The stored value Ada appears nowhere.
    expect(lines).toEqual([
      'STORAGE REPORT ',
      'storage 1234_user',
      'CRYPTED STORAGE REPORT ',
      'no crypted data on web',
      'DATABASE REPORT',
      'database exists Main',
      'database exists TA_1234_PROD',
      'database exists Main',
    ]);
  });
});
