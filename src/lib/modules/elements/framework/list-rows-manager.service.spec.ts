/*
 * Checks which tables and filters a list or a drop-down reads, and how the documents become sorted
 * rows. The store is replaced by a function that notes each call and answers from a small table,
 * so filters and limits are seen only in the notes and the order of the rows is the service's own
 * work. A test may replace `answer` to decide when a table replies.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { Subject, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { PageData } from '#lib/config-forms/definitions/context';
import type { DocumentFilter, StoredDocument } from '#lib/documents/document-types';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { ListRowsManagerService } from './list-rows-manager.service';
import type { ListRow, ListSource } from './list-rows-manager.service';

/**
 * The ids don't follow the order of reading, and two visits share the hour 9, so sorting by id, by
 * value and not at all give different results.
 */
const DOCUMENTS: Record<string, object[]> = {
  visit: [
    { xxx_id: 12, place: 'Bakery', hour: 9 },
    { xxx_id: 40, place: 'School', hour: 10 },
    { xxx_id: 7, place: 'Hotel', hour: 9 },
  ],
  repair: [{ xxx_id: 20, place: 'Garage', hour: 10 }],
};

/**
 * `never` fits every type, so a test can name just the properties it needs.
 */
const filter = (key: string) => ({ key }) as never;
const sort = (evalKey: string | null, order = 'asc') => ({ evalKey, order }) as never;

describe('the rows of a list', () => {
  const pageData: PageData = { currentRoute: 'home', entryData: { day: 1 }, flowData: {} };
  let reads: { table: string; filters: unknown[]; limit?: number | null }[];
  let answer: (table: string) => Observable<StoredDocument[]>;
  let service: ListRowsManagerService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideTranslateService()] });
    service = TestBed.inject(ListRowsManagerService);
    reads = [];
    // A new array for each read keeps a sort in place from reaching the shared table.
    answer = (table) => of([...DOCUMENTS[table]] as StoredDocument[]);
    vi.spyOn(TestBed.inject(AccessStoreService), 'getDocumentsOrFail').mockImplementation(
      (table, filters: DocumentFilter[], _sorts, _context, _withRelations, limit) => {
        reads.push({ table, filters: filters.map(({ key }) => key), limit });
        return answer(table);
      },
    );
  });

  // Returns rows only if the store answers during the subscription, as `of` does; with a later
  // answer the list would still be empty.
  const read = (source: Partial<ListSource>, extraFilters: never[] = []): ListRow[] => {
    let rows: ListRow[] = [];
    const list = { database: null, multipleTable: null, ...source };
    service.getRowsObsForList(list, pageData, extraFilters).subscribe((read) => (rows = read));
    return rows;
  };
  const placesOf = (rows: ListRow[]) => rows.map(({ document }) => document['place']);

  // Without sorts the highest id comes first: 40, 12, 7. A sort without an expression keeps the
  // order of reading, and so does "DESC", since only the lower-case word is known. Equal values
  // keep that order too: with the hour descending, Bakery stays before Hotel.
  it.each([
    { by: 'nothing', sorts: [], places: ['School', 'Bakery', 'Hotel'] },
    { by: 'a column only', sorts: [sort(null)], places: ['Bakery', 'School', 'Hotel'] },
    {
      by: 'one value',
      sorts: [sort('pageData.document.hour', 'desc')],
      places: ['School', 'Bakery', 'Hotel'],
    },
    {
      by: 'two values',
      sorts: [sort('pageData.document.hour'), sort('pageData.document.place', 'desc')],
      places: ['Hotel', 'Bakery', 'School'],
    },
    {
      by: 'an unknown order',
      sorts: [sort('pageData.document.hour', 'DESC')],
      places: ['Bakery', 'School', 'Hotel'],
    },
  ])('are sorted by $by', ({ sorts, places }) => {
    expect(placesOf(read({ database: 'visit', sort: sorts }))).toEqual(places);
  });

  // A single table gets the list's own filters and the extra ones, even when it is named in
  // `multipleTable`, whose filters are then left out. With several tables each gets just its own.
  // A dismissed table isn't read but still counts as one of several, so "repair" keeps "other". An
  // empty `multipleTable` reads nothing, whatever `database` says.
  it.each([
    { tables: 'its own', source: { database: 'visit' }, expected: [['visit', 'own', 'extra']] },
    {
      tables: 'one other',
      source: { multipleTable: [{ databaseNme: 'repair', filters: [filter('other')] }] },
      expected: [['repair', 'own', 'extra']],
    },
    {
      tables: 'two others',
      source: {
        database: 'ignored',
        multipleTable: [
          { databaseNme: 'visit', filters: [filter('other')] },
          { databaseNme: 'repair' },
        ],
      },
      expected: [['visit', 'other'], ['repair']],
    },
    {
      tables: 'the one of two that is not dismissed',
      source: {
        multipleTable: [
          { databaseNme: 'visit', isDismissed: true },
          { databaseNme: 'repair', filters: [filter('other')] },
        ],
      },
      expected: [['repair', 'other']],
    },
    { tables: 'none', source: { database: 'ignored', multipleTable: [] }, expected: [] },
  ])('come from $tables, with the filters that belong there', ({ source, expected }) => {
    const rows = read({ filters: [filter('own')], ...source }, [filter('extra')]);
    expect(reads.map(({ table, filters }) => [table, ...filters])).toEqual(expected);
    // The rows of all tables are joined: three visits and one repair make four.
    expect(rows).toHaveLength(expected.flatMap(([table]) => DOCUMENTS[table]).length);
  });

  it('read the later tables again when an earlier one changes', () => {
    const visits = new Subject<StoredDocument[]>();
    // Taken before `answer` is replaced, because the new function hands it out.
    const repairs = answer('repair');
    answer = (table) => (table === 'visit' ? visits : repairs);
    const results: unknown[][] = [];
    const multipleTable = [{ databaseNme: 'visit' }, { databaseNme: 'repair' }];
    service
      .getRowsObsForList({ database: null, multipleTable }, pageData)
      .subscribe((rows) => results.push(placesOf(rows)));
    visits.next([]);
    visits.next([DOCUMENTS['visit'][0]] as StoredDocument[]);
    // Nothing comes until the visits have answered, and then each answer gives one whole result.
    // Garage with id 20 stands before Bakery with 12, so the order by id runs across the joined
    // tables.
    expect(results).toEqual([['Garage'], ['Garage', 'Bakery']]);
  });

  it('each have page data of their own that hold their document', () => {
    const [first, second] = read({ database: 'visit' });
    expect(first.pageData.document).toBe(first.document);
    // Writing to nested data shows that the rows don't share it: the second row still has day 1,
    // and the caller's page data has neither the new day nor a document.
    first.pageData.entryData['day'] = 2;
    expect(second.pageData.entryData['day']).toBe(1);
    expect(pageData).toEqual({ currentRoute: 'home', entryData: { day: 1 }, flowData: {} });
  });

  it('of a drop-down are limited, and the filters of the moment come first', () => {
    const databaseOptions = { database: 'visit', filters: [filter('own')] };
    service
      .getRowsObsForDropDown({ databaseOptions }, pageData, 100, [filter('typed')])
      .subscribe();
    // For a list the extra filters come last, here they come first. The limit is handed to the
    // store, which has to apply it.
    expect(reads).toEqual([{ table: 'visit', filters: ['typed', 'own'], limit: 100 }]);
  });
});
