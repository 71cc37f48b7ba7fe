/*
 * Exercises the SQL document service through its public methods against the database of the test
 * platform, and judges it mainly by what it reads back. Most tests run the same path: `open`
 * declares the tables and migrates, `create` or a batch call writes rows, and `find` or
 * `getDocument` reads them again. A table has to be declared and migrated before it is used; some
 * tests leave out one of the two steps to see the failure. The service answers with streams, from
 * which the tests take the first value. Expected ids such as 1, 2 or 9 rely on a fresh database
 * for each test.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, firstValueFrom, isObservable, of } from 'rxjs';
import type { MockInstance } from 'vitest';
import type { Migration } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { runExpression } from '#lib/dynamic/expressions/run-expression';
import { Config } from '#lib/shared/config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { platform } from '#platform';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { DatabaseSQLService } from './database-sql.service';
import type {
  DocumentFilter,
  DocumentRecord,
  DocumentSort,
  StoredDocument,
} from '#lib/documents/document-types';
import { createTable, field, loadMigrations, relation } from './testing/test-schema';
import { isFinishedSQL } from './unfinished-rows';

describe('the documents of a project', () => {
  useTestPlatform();
  let database: DatabaseSQLService;

  beforeEach(() => {
    // The log is muted, but the spy on `console.error` also serves as evidence: a test further
    // down asserts that a refused read leaves a line there.
    vi.spyOn(console, 'log').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    // Stands in for the evaluator of expressions. It answers with a stream in both cases: a plain
    // result is wrapped, while a stream that the expression itself yields is passed on as it is,
    // so that a filter value can come from a `BehaviorSubject`.
    StaticServiceAccessor.setService('evalService', {
      getValue: (expression: string, context: object) => {
        const value = runExpression(`return ${expression}`, { ...context });
        return isObservable(value) ? value : of(value);
      },
    });
    database = TestBed.inject(DatabaseSQLService);
  });
  // Undoes the spies on the console and also the one on `performance.timeOrigin`, which the tests
  // of unfinished documents set.
  afterEach(() => vi.restoreAllMocks());

  const areas = createTable('01', 'area', field('api_id', 'INTEGER'), field('name'));
  // A relation brings two columns: `zone` for the `api_id` of the related document and
  // `zone_localDB` for its `xxx_id`. Without a third argument, as here, the related document is
  // nested under `_rel_zone`.
  const customers = createTable(
    '02',
    'customer',
    field('api_id', 'INTEGER'),
    field('name'),
    field('code'),
    relation('zone', 'area'),
  );
  // The third argument of the relation names the property for the nested document, hence
  // `customer` and not `_rel_client` in the results below.
  const visits = createTable(
    '03',
    'visit',
    field('api_id', 'INTEGER'),
    field('remark'),
    field('length', 'REAL'),
    field('done', 'BOOLEAN'),
    field('photos', 'IMAGE'),
    field('plan', 'JSON'),
    relation('client', 'customer', 'customer'),
  );

  // Uses the same database name each time, so a second call within a test opens the data that the
  // first one left. That is how tests add a table later or play the next page load.
  function open(...migrations: Migration[]): Promise<unknown> {
    loadMigrations(...migrations);
    return firstValueFrom(database.initAndMigrate('project'));
  }

  /** Stores the document and answers how it is read back. */
  async function create(table: string, document: DocumentRecord): Promise<StoredDocument> {
    // The success is asserted here so that a test whose preparation fails stops at the cause, not
    // at a puzzling result later on.
    const report = await firstValueFrom(database.createDocument(table, document));
    expect(report).toMatchObject({ result: 'success', message: '' });
    return report.document as StoredDocument;
  }

  // A limit of 0 means no limit: with it, 250 stored documents come back further down. Relations
  // are left out unless asked for, so a test that looks at nested documents has to set
  // `withRelations`.
  function find(
    table: string,
    filters: DocumentFilter[],
    { sorts = [] as DocumentSort[], context = {}, limit = 0, withRelations = false } = {},
  ): Promise<StoredDocument[]> {
    return firstValueFrom(
      database.getFilterDocuments(table, filters, sorts, context, withRelations, limit, false),
    );
  }

  function names(documents: DocumentRecord[]): unknown[] {
    return documents.map(({ name }) => name);
  }

  describe('read with what they are related to', () => {
    beforeEach(() => open(areas, customers, visits));

    // Both kinds of link occur in one chain. The visit finds Ada by her local id, as she has no
    // `api_id` and `client` is -1; Ada finds the area by `api_id` 3, and her unused `zone_localDB`
    // reads -2. The text 'null' in the JSON column comes back as null, as do the columns that were
    // not given.
    it('nests related documents to any depth', async () => {
      await create('area', { api_id: 3, name: 'north' });
      const { xxx_id } = await create('customer', { name: 'Ada', zone: 3 });
      const photos = [{ picture: { fileName: 'roof.png', origin: 'media' } }];
      const visit = { remark: 'late', photos, plan: 'null', client: -1, client_localDB: xxx_id };
      expect(await create('visit', visit)).toEqual({
        xxx_id: 1,
        xxx_table: 'visit',
        xxx_last_update: 0,
        xxx_deleted: 0,
        api_id: -1,
        remark: 'late',
        length: null,
        done: null,
        photos,
        plan: null,
        client: -1,
        client_localDB: xxx_id,
        customer: expect.objectContaining({
          name: 'Ada',
          zone: 3,
          zone_localDB: -2,
          _rel_zone: expect.objectContaining({ name: 'north' }),
        }),
      });
      // The literal above has no `api_id`, so this shows that `createDocument` writes into the
      // object it is given. Callers that go on using their object see the -1.
      expect(visit).toMatchObject({ api_id: -1 });
    });

    // Ada and Bob both have `api_id` -1, so a link by that number would match either of them;
    // `client_localDB` has to decide. A visit without a customer still carries a `customer`
    // object, whose fields are null.
    it('finds a document that the back end does not know by its local id alone', async () => {
      await create('customer', { name: 'Ada' });
      const bob = await create('customer', { name: 'Bob' });
      await create('visit', { remark: 'late', client: -1, client_localDB: bob.xxx_id });
      await create('visit', { remark: 'lone' });
      const found = await find('visit', [], { withRelations: true });
      expect(
        found.map(({ remark, customer }) => [remark, (customer as DocumentRecord)['name']]),
      ).toEqual([
        ['late', 'Bob'],
        ['lone', null],
      ]);
    });

    // `_notNull` on a relation asks whether a link is set, not whether its target exists: 'there'
    // is found although no customer 57 is stored. 'none' is left out because its columns hold the
    // marker -2, which is not null in SQL.
    it('are asked for by a filter on the relation, whichever way it is linked', async () => {
      const { xxx_id } = await create('customer', { name: 'Ada' });
      await create('visit', { remark: 'here', client: -1, client_localDB: xxx_id });
      await create('visit', { remark: 'there', client: 57 });
      await create('visit', { remark: 'none' });
      const found = await find('visit', [{ key: 'client', value: '_notNull' }]);
      expect(found.map(({ remark }) => remark)).toEqual(['here', 'there']);
    });

    // The visit matches both customers by `api_id` 57, and Bob also by local id, as `ada.xxx_id +
    // 1` is his. A plain join would give the visit twice; expected is one visit with the first
    // customer, from the single read and from the list alike.
    it('stand there once when their relation matches several documents', async () => {
      const ada = await create('customer', { api_id: 57, name: 'Ada' });
      await create('customer', { api_id: 57, name: 'Bob' });
      await create('visit', { client: 57, client_localDB: ada.xxx_id + 1 });
      const isFirst = [{ key: 'xxx_id', value: 1 }];
      const visit = await firstValueFrom(database.getDocument('visit', isFirst, {}, true));
      expect(visit).toMatchObject({ customer: { name: 'Ada' } });
      expect(await find('visit', [], { withRelations: true })).toEqual([visit]);
    });

    // A related column can be named by table and relation (`customerXclient.name`) or by the path
    // in the nested document (`customer__name`). Sorted by name downwards, Bob's visit 'a' comes
    // first, then 'b' and '0' tie with Ada and the one stored earlier wins the second place. The
    // limit must count visits after sorting.
    it.each([
      { sorts: [{ key: 'remark', order: 'desc' }], found: ['b Ada', 'a Bob'] },
      { sorts: [{ key: 'customerXclient.name', order: 'desc' }], found: ['a Bob', 'b Ada'] },
      { sorts: [{ key: 'customer__name', order: 'desc' }], found: ['a Bob', 'b Ada'] },
      { sorts: [], found: ['a Bob', 'b Ada'] },
    ])('limits them in the order of $sorts', async ({ sorts, found }) => {
      await create('customer', { api_id: 1, name: 'Ada' });
      await create('customer', { api_id: 2, name: 'Bob' });
      await create('visit', { remark: 'a', client: 2 });
      await create('visit', { remark: 'b', client: 1 });
      await create('visit', { remark: '0', client: 1 });
      const visits = await find('visit', [], { sorts, limit: 2, withRelations: true });
      const describe = ({ remark, customer }: DocumentRecord) =>
        `${remark} ${(customer as DocumentRecord)['name']}`;
      expect(visits.map(describe)).toEqual(found);
    });

    // In the third filter `customer__name` occurs as a column and inside quotes. Only the column
    // may be translated: 'Bob' joined with the untouched text gives 'Bobcustomer__name'.
    it.each<DocumentFilter>([
      { key: 'customer__name', value: 'Bob' },
      { evalKeyWithoutDocument: 'upper(customer__name)', value: 'BOB' },
      { evalKeyWithoutDocument: "customer__name || 'customer__name'", value: 'Bobcustomer__name' },
    ])('filters them by $key$evalKeyWithoutDocument, limited or not', async (filter) => {
      await create('customer', { api_id: 1, name: 'Ada' });
      await create('customer', { api_id: 2, name: 'Bob' });
      await create('visit', { remark: 'a', client: 1 });
      await create('visit', { remark: 'b', client: 2 });
      const found = { remark: 'b', customer: { name: 'Bob' } };
      // Runs without and with a limit, since a limit must not cut off rows before the filter on
      // the related document has been applied.
      for (const limit of [0, 2]) {
        expect(await find('visit', [filter], { limit, withRelations: true })).toMatchObject([
          found,
        ]);
      }
      const one = database.getDocument('visit', [filter], {}, true);
      expect(await firstValueFrom(one)).toMatchObject(found);
    });

    // Both spellings can be chained over two relations. `customer___rel_zone__name` has three
    // underscores in a row because the separator `__` meets the name `_rel_zone`. The code '007'
    // has to be compared as text, as a number would lose its zeros.
    it.each<{ key: string; value: unknown }>([
      { key: 'customerXclient.code', value: '007' },
      { key: 'customerXclient__areaXzone.name', value: 'north' },
      { key: 'customer__code', value: '007' },
      { key: 'customer___rel_zone__name', value: 'north' },
    ])('filters by $key without reading the related documents', async ({ key, value }) => {
      await create('area', { api_id: 3, name: 'north' });
      await create('customer', { api_id: 12, code: '007', zone: 3 });
      await create('visit', { remark: 'late', client: 12 });
      await create('visit', { remark: 'lone' });
      const found = await find('visit', [{ key, value }]);
      expect(found).toMatchObject([{ remark: 'late', client: 12 }]);
      // The join serves the filter alone; the nested document appears only when the caller asks
      // for relations.
      expect(found[0]).not.toHaveProperty('customer');
    });
  });

  // A table related to itself could nest without end, so nesting stops after one step: Bob carries
  // Ada as `boss`, but Ada carries no `boss` of her own, not even an empty one.
  it('shows a table below itself once, and filters by it', async () => {
    await open(createTable('01', 'person', field('name'), relation('topperson', 'person', 'boss')));
    const ada = await create('person', { name: 'Ada' });
    const bob = await create('person', { name: 'Bob', topperson_localDB: ada.xxx_id });
    expect(bob['boss']).toMatchObject({ name: 'Ada', topperson: -2 });
    expect(bob['boss']).not.toHaveProperty('boss');
    const isBelowAda = { key: 'personXtopperson.name', value: 'Ada' };
    expect(names(await find('person', [isBelowAda]))).toEqual(['Bob']);
  });

  describe('written together', () => {
    beforeEach(() => open(areas));

    // All 250 documents claim the local id 1. Had the ids been kept, they would collide; instead
    // the rows are numbered 1 to 250. Unlike `createDocument`, which marks a missing `api_id` with
    // -1, the batch leaves it null.
    it('go into the database in batches, without their local ids or a marker for their key', async () => {
      const documents = Array.from({ length: 250 }, (_, index) => ({
        name: `a${index}`,
        xxx_id: 1,
      }));
      const report = await firstValueFrom(database.createDocuments('area', documents));
      expect(report).toEqual({ result: 'success', message: '', rows: 250 });
      const stored = await find('area', [], { sorts: [{ key: 'xxx_id' }] });
      expect(stored).toHaveLength(250);
      expect(stored[249]).toMatchObject({ xxx_id: 250, name: 'a249', api_id: null });
    });

    it('are all stored but the batch with one that cannot be', async () => {
      const documents: DocumentRecord[] = Array.from({ length: 250 }, () => ({ name: 'a' }));
      // A list does not fit a text column. The batches hold 100 documents, so index 120 spoils the
      // second one (100 to 199), while 0 to 99 and 200 to 249 are stored: 150 rows.
      documents[120] = { name: ['a', 'list'] };
      const report = await firstValueFrom(database.createDocuments('area', documents));
      expect(report).toMatchObject({ result: 'error', rows: 150 });
      expect(report.message).toContain('a list');
    });

    // Replacing succeeds or fails as a whole. The valid 'new' is not kept when its neighbour `{}`
    // is refused, and 'old' survives. An empty list is a valid replacement that clears the table.
    it('replace the content of a table, or leave it as it is', async () => {
      await create('area', { name: 'old' });
      const replace = (documents: DocumentRecord[]) =>
        firstValueFrom(database.replaceDocuments('area', documents));
      expect(await replace([{ name: 'new' }, { name: {} }])).toMatchObject({
        result: 'error',
        rows: 0,
      });
      expect(names(await find('area', []))).toEqual(['old']);
      expect(await replace([{ name: 'new' }])).toMatchObject({ result: 'success', rows: 1 });
      expect(names(await find('area', []))).toEqual(['new']);
      expect(await replace([])).toMatchObject({ result: 'success', rows: 0 });
      expect(await find('area', [])).toEqual([]);
    });

    // On the web the 15,001st document is dropped and the message tells so; on a native mobile
    // target the limit does not apply. The target is a static setting shared with other tests, so
    // it is set back at the end.
    it.each([
      { target: Config.PLATFORMS.WEB, rows: 15000, message: 'doc nb is limited to 15000 on web' },
      { target: Config.PLATFORMS.MOBILE_NATIVE, rows: 15001, message: '' },
    ])('are $rows of 15001 on $target', async ({ target, rows, message }) => {
      Config.PLATFORM_TARGET = target;
      const documents = Array.from({ length: 15001 }, () => ({}));
      const report = await firstValueFrom(database.createDocuments('area', documents));
      expect(report).toMatchObject({ rows, message: expect.stringContaining(message) });
      Config.PLATFORM_TARGET = Config.PLATFORMS.WEB;
    });

    // A batch of 100 rows with 400 columns would carry 40,000 values, more than SQLite lets one
    // statement bind by default. The documents are sparse, so the last column alone shows that
    // wide rows are accepted.
    it('fit into a table of many columns', async () => {
      const fields = Array.from({ length: 400 }, (_, index) => field(`answer${index}`));
      await open(createTable('02', 'survey', ...fields));
      const surveys = Array.from({ length: 150 }, () => ({ answer399: 'yes' }));
      expect(await firstValueFrom(database.createDocuments('survey', surveys))).toMatchObject({
        result: 'success',
        rows: 150,
      });
    });
  });

  describe('updated', () => {
    beforeEach(() => open(areas));

    // An update replaces the whole row, in contrast to `changeDocument`. The missing `api_id`
    // becomes null, not the -1 that a new document gets.
    it('lose what the update does not carry', async () => {
      const { xxx_id } = await create('area', { name: 'north', api_id: 3, last_update: 99 });
      const update = { xxx_id, name: 'south' };
      const report = await firstValueFrom(database.updateDocument('area', update));
      expect(report.document).toMatchObject({ name: 'south', api_id: null, xxx_last_update: 0 });
    });

    // Neither an unknown id nor a missing one may touch another row or create one. The failure
    // arrives in the report, with an empty list as document, and not as a rejected stream.
    it.each([{ xxx_id: 9 }, {}])(
      'are reported as lost when they are not there: %j',
      async (area) => {
        await create('area', { name: 'north' });
        const report = await firstValueFrom(database.updateDocument('area', area));
        expect(report).toMatchObject({ result: 'error', document: [] });
        expect(report.message).toContain('area holds no document');
        expect(names(await find('area', []))).toEqual(['north']);
      },
    );
  });

  describe('changed', () => {
    beforeEach(() => open(areas, customers, visits));

    // Passes the state the editor started from together with the wanted one, so the service can
    // write the difference. Tests reuse the same `before` after other changes to play someone who
    // works from an outdated copy.
    const change = async (before: DocumentRecord, changes: DocumentRecord) =>
      (await firstValueFrom(database.changeDocument('visit', before, { ...before, ...changes })))
        .document;

    // The second call still carries the old remark 'a', but as that equals `before`, it does not
    // count as a change and the stored 'b' stays. The third call asks for nothing but the values
    // of `before`, so the row stays as it is. The stored `true` reads back as 1.
    it('keep what others stored meanwhile in other columns', async () => {
      const before = await create('visit', { remark: 'a', length: 1, plan: { steps: [1] } });
      await change(before, { remark: 'b', done: true });
      const stored = { remark: 'b', length: 1, done: 1, plan: { steps: [1, 2] } };
      expect(await change(before, { plan: { steps: [1, 2] } })).toMatchObject(stored);
      expect(await change(before, { done: null, remark: 'a' })).toMatchObject(stored);
    });

    // Each letter is one picture. From 'ab' to 'bd' means remove a and add d, so the stored 'bac'
    // becomes 'bcd'. From 'ab' to nothing removes a and b alone, and c and d, which this editor
    // never saw, remain.
    it('keep the pictures that others brought meanwhile, and lose those that were removed', async () => {
      const list = (names: string) => [...names].map((fileName) => ({ thumb: { fileName } }));
      const before = await create('visit', { photos: list('ab') });
      expect(await change(before, { photos: list('bac') })).toMatchObject({ photos: list('bac') });
      expect(await change(before, { photos: list('bd') })).toMatchObject({ photos: list('bcd') });
      expect(await change(before, { photos: [] })).toMatchObject({ photos: list('cd') });
    });

    it('keep what an action writes into an empty column of pictures, even if it is no list', async () => {
      const before = await create('visit', { remark: 'a' });
      expect(await change(before, { photos: 'roof.png' })).toMatchObject({ photos: 'roof.png' });
    });

    // The two columns of a link must be written together. In the last call just `client_localDB`
    // differs from `before`; writing it alone would leave `client` at 57, and the row would point
    // to customer 57 and to Bob at once.
    it('link to one document, whatever both columns held meanwhile', async () => {
      const ada = await create('customer', { name: 'Ada' });
      const bob = await create('customer', { name: 'Bob' });
      const before = await create('visit', { client: -1, client_localDB: ada.xxx_id });
      await change(before, { client: 57, client_localDB: -2 });
      expect(await change(before, { client_localDB: bob.xxx_id })).toMatchObject({
        client: -1,
        client_localDB: bob.xxx_id,
        customer: { name: 'Bob' },
      });
    });

    // The row is looked up by the id of the wanted document, as the 9 in the message shows, and
    // not by that of `before`.
    it('report an error when the row is gone or refuses them', async () => {
      const before = await create('visit', { remark: 'a' });
      const report = (document: DocumentRecord) =>
        firstValueFrom(database.changeDocument('visit', before, document));
      expect(await report({ ...before, remark: ['a'] })).toMatchObject({ result: 'error' });
      expect(await report({ ...before, xxx_id: 9, remark: 'b' })).toMatchObject({
        result: 'error',
        message: 'visit holds no document 9',
      });
      expect(await find('visit', [])).toMatchObject([{ remark: 'a' }]);
    });
  });

  // A relation column may be given the related document itself, from which both ids are derived;
  // the `client_localDB` of 12 given beside it is overwritten. A real `api_id` wins, the local id
  // is used when that is -1, and a document with neither leaves both columns at -2.
  it.each([
    { related: { api_id: 57 }, columns: { client: 57, client_localDB: -2 } },
    { related: { api_id: -1, xxx_id: 3 }, columns: { client: -1, client_localDB: 3 } },
    { related: { name: 'Ada' }, columns: { client: -2, client_localDB: -2 } },
  ])('link to the related document $related that they hold', async ({ related, columns }) => {
    await open(areas, customers, visits);
    await firstValueFrom(
      database.createDocuments('visit', [{ client: related, client_localDB: 12 }, {}]),
    );
    expect(await find('visit', [])).toMatchObject([columns, { client: -2 }]);
  });

  describe('found by filters', () => {
    const things = createTable(
      '01',
      'thing',
      field('name'),
      field('size', 'INTEGER'),
      field('done', 'BOOLEAN'),
      field('plan', 'JSON'),
    );

    beforeEach(async () => {
      await open(things);
      // The rows are chosen for their differences: 'École Nº 1' has no size and holds the text
      // 'true' where '5' holds a boolean, and the deleted row shares size 12 with '5', so a filter
      // that forgot deletion would find one too many.
      await firstValueFrom(
        database.createDocuments('thing', [
          { name: '5', size: 12, done: true, plan: null },
          { name: 'Abc', size: 3, done: false, plan: [1] },
          { name: 'École Nº 1', done: 'true' },
          { name: 'deleted', size: 12, xxx_deleted: 1 },
        ]),
      );
    });

    // Values are fitted to the column: ' 12 ' matches the number 12, and `true` finds both stored
    // forms. Patterns match the whole text, so 'b' does not find 'Abc', and they ignore case
    // beyond ASCII, which SQLite's own LIKE by default does not. '%%' also finds the row whose
    // size is null.
    it.each<{ filter: DocumentFilter; found: string[] }>([
      { filter: { key: 'name', value: 5 }, found: ['5'] },
      { filter: { key: 'size', value: ' 12 ' }, found: ['5'] },
      { filter: { key: 'done', value: true }, found: ['5', 'École Nº 1'] },
      { filter: { key: 'done', value: 'true' }, found: ['5', 'École Nº 1'] },
      { filter: { key: 'done', value: 'false' }, found: ['Abc'] },
      { filter: { key: 'size', value: '_notNull' }, found: ['5', 'Abc'] },
      { filter: { key: 'plan', value: '_notNull' }, found: ['Abc'] },
      { filter: { key: 'xxx_id', value: '2' }, found: ['Abc'] },
      { filter: { key: 'name', value: 'ab%', valueAsLike: true }, found: ['Abc'] },
      { filter: { key: 'name', value: 'b', valueAsLike: true }, found: [] },
      { filter: { key: 'name', value: '%éCOLE nº%', valueAsLike: true }, found: ['École Nº 1'] },
      {
        filter: { key: 'size', value: '%%', valueAsLike: true },
        found: ['5', 'Abc', 'École Nº 1'],
      },
      { filter: { evalKeyWithoutDocument: 'upper(name)', value: 'ABC' }, found: ['Abc'] },
      { filter: { key: 'size', evalValueWithoutDocument: 'page.size' }, found: ['Abc'] },
      { filter: { evalKey: 'document.size * 2', value: 6 }, found: ['Abc'] },
      { filter: { key: 'name', evalValue: 'page.start', valueAsLike: true }, found: ['Abc'] },
    ])('$filter', async ({ filter, found }) => {
      const context = { page: { size: 3, start: 'aB' } };
      expect(names(await find('thing', [filter], { context }))).toEqual(found);
    });

    // The subject never completes, so waiting for its end would hang the read; the value it holds
    // now is taken.
    it('takes the present value of a stream that goes on', async () => {
      const filter = { key: 'size', evalValueWithoutDocument: 'size' };
      const context = { size: new BehaviorSubject(3) };
      expect(names(await find('thing', [filter], { context }))).toEqual(['Abc']);
    });

    // The expression is evaluated on documents already read, so the limit has to wait for it:
    // limited to one row first, the read would get '5' with size 12, and the filter would leave
    // nothing. 'École Nº 1' passes too, as null counts as 0 in `null < 10`, but sorts behind
    // 'Abc'.
    it('orders and limits them, after filters that only an expression decides', async () => {
      const sorts = [{ key: 'size', order: 'desc' }, { evalKey: 'ignored' }, { key: 'name' }];
      expect(names(await find('thing', [], { sorts, limit: 1 }))).toEqual(['5']);
      const isSmall = { evalKey: 'document.size < 10', value: true };
      expect(names(await find('thing', [isSmall], { sorts, limit: 1 }))).toEqual(['Abc']);
    });

    // Either filter would empty the result if it were applied. The dismissed sort would show as
    // well: by size the row with null comes first in SQLite, before 'Abc'.
    it('leaves out dismissed filters and sorts', async () => {
      const filters: DocumentFilter[] = [
        { key: 'size', value: 1, isDismissed: true },
        { evalKey: 'false', value: true, isDismissed: true },
      ];
      const sorts = [{ key: 'size', isDismissed: true }, { key: 'name' }];
      expect(names(await find('thing', filters, { sorts, limit: 2 }))).toEqual(['5', 'Abc']);
    });

    // The expression '1' equals 1 for each document, so three live ones match and the read fails
    // instead of picking one. Size 12 is no such case, since its second row is deleted.
    it('gives the one live document, null for none, and fails for several', async () => {
      const get = (filter: DocumentFilter) =>
        firstValueFrom(database.getDocument('thing', [filter], {}));
      expect(await get({ key: 'size', value: 12 })).toMatchObject({ name: '5' });
      expect(await get({ key: 'size', value: 1 })).toBeNull();
      await expect(get({ evalKey: '1', value: 1 })).rejects.toThrow(
        'More than one document in table (database) "thing"',
      );
    });

    // Names of tables and columns and the sort order become part of the SQL text, as they cannot
    // be bound like values. A name that does not fit makes the read fail and is quoted in the
    // error; of a name with a dot, the part behind the dot is quoted.
    it.each<{
      filters?: DocumentFilter[];
      sorts?: DocumentSort[];
      table?: string;
      refused: string;
    }>([
      { filters: [{ key: 'name = name OR 1', value: 1 }], refused: 'name = name OR 1' },
      { filters: [{ key: 'thing.name; --', value: 1 }], refused: 'name; --' },
      { sorts: [{ key: '(SELECT 1)' }], refused: '(SELECT 1)' },
      { sorts: [{ key: 'name', order: ', 1' }], refused: ', 1' },
      { table: 'thing; DROP TABLE thing', refused: 'thing; DROP TABLE thing' },
    ])('refuses $refused as a name', async ({ filters = [], sorts, table = 'thing', refused }) => {
      await expect(find(table, filters, { sorts })).rejects.toThrow(`"${refused}"`);
    });
  });

  // Each text goes through a text column, a JSON key and value, a list of pictures and two columns
  // of other types, and must also be found by a filter. The samples would reveal faulty quoting, a
  // cut at a NUL character, a dropped byte order mark or changed line ends.
  it('returns every text as it was given', async () => {
    await open(visits, customers, areas);
    const texts = [`'"\\;--/*`, 'a\0b\0', '\uFEFFé 𝄞 \r\n', 'x'.repeat(1_000_000), ''];
    for (const text of texts) {
      const visit = { remark: text, plan: { [text]: text }, photos: [text] };
      const { xxx_id } = await create('visit', { ...visit, length: text, done: text });
      const filters = [{ key: 'remark', value: text }];
      const found = await find('visit', filters);
      expect(found).toEqual([
        expect.objectContaining({ ...visit, xxx_id, length: text, done: text }),
      ]);
    }
  });

  describe('in a database that refuses the read', () => {
    beforeEach(async () => {
      await open(areas);
      // Renames the column behind the service's back: the declared table still has `name`, so the
      // SELECT built from it is refused.
      await (await platform.databases.open('project')).run('ALTER TABLE area RENAME name TO title');
    });

    it('are none for a screen, with a line in the log', async () => {
      expect(await find('area', [{ key: 'name', value: 'a' }])).toEqual([]);
      expect(console.error).toHaveBeenCalledWith('Error in select query: ', expect.anything());
    });

    // An empty answer would be taken for "there is none" and acted upon, so these reads pass the
    // error of the database on, unlike `getFilterDocuments` above.
    it('make a read fail whose caller acts on what is missing', async () => {
      const getOne = database.getDocument('area', [{ key: 'name', value: 'a' }], {});
      await expect(firstValueFrom(getOne)).rejects.toThrow('no such column');
      const getAll = database.getAllDocuments('area', true);
      await expect(firstValueFrom(getAll)).rejects.toThrow('no such column');
    });

    it('make it fail for a table that is not there, too', async () => {
      // Declares the customers without migrating, so the service knows a table that the database
      // lacks.
      loadMigrations(areas, customers);
      expect(await find('customer', [])).toEqual([]);
      const getAll = database.getAllDocuments('customer');
      await expect(firstValueFrom(getAll)).rejects.toThrow('no such table');
    });
  });

  describe('that are not complete', () => {
    let page: MockInstance;
    beforeEach(() => {
      // `performance.timeOrigin` differs from one page load to the next. Holding it at 1 lets a
      // test open the database again as the same page, and a change to 2 plays a reload.
      page = vi.spyOn(performance, 'timeOrigin', 'get').mockReturnValue(1);
      return open(areas);
    });

    const begin = async (name: string) => {
      const report = await firstValueFrom(database.createUnfinishedDocument('area', { name }));
      expect(report.document).toMatchObject({ name, api_id: -1 });
      return report.document as StoredDocument;
    };

    it('are there until the database is opened by the next page', async () => {
      await create('area', { name: 'whole' });
      await begin('abandoned');
      // Writing a begun document finishes it. For `updateDocument` that is a full rewrite; the
      // `changeDocument` below gets the same object twice, so even a change without any difference
      // has to count as confirmation.
      await firstValueFrom(database.updateDocument('area', await begin('rewritten')));
      const confirmed = await begin('confirmed');
      await firstValueFrom(database.changeDocument('area', confirmed, confirmed));
      const all = ['whole', 'abandoned', 'rewritten', 'confirmed'];
      expect(names(await find('area', []))).toEqual(all);
      await open(areas);
      expect(names(await find('area', []))).toEqual(all);

      // Opening again on the same page kept the four rows, since work there may still go on. As
      // page 2, the opening removes 'abandoned', the one document that was begun and never written
      // again.
      page.mockReturnValue(2);
      await open(areas);
      expect(names(await find('area', []))).toEqual(['whole', 'rewritten', 'confirmed']);
    });

    it('are left out by their condition', async () => {
      await create('area', { name: 'whole' });
      await begin('begun');
      const project = await platform.databases.open('project');
      // Reads past the service, because `find` also shows begun documents. Other SQL that must not
      // see them has to add this condition itself.
      const rows = await project.select(`SELECT name FROM area WHERE ${isFinishedSQL('area')}`);
      expect(rows).toEqual([{ name: 'whole' }]);
    });
  });

  // The table is declared but was not migrated. A failed write is told in the report, so the
  // stream gives a value here and does not fail.
  it('tells why a document could not be stored', async () => {
    await open(areas);
    loadMigrations(areas, customers);
    const report = await firstValueFrom(database.createDocument('customer', { name: 'Ada' }));
    expect(report).toEqual({
      result: 'error',
      message: 'no such table: customer',
      document: [],
    });
  });

  it('opens without migrating, and forgets a deleted database', async () => {
    await open(areas);
    loadMigrations(areas, customers);
    // Opening alone creates no tables: the newly declared customers are still absent, which a
    // filtered read answers with an empty list.
    await firstValueFrom(database.initializeDataBase('project'));
    expect(await find('customer', [])).toEqual([]);
    expect(StaticConfig.currentDbName).toBe('project');
    // Nothing is awaited between the two calls, so the deleted name has to be forgotten at once.
    database.dbDelete('project');
    expect(database.dbExists('project')).toBe(false);
  });
});
