/*
 * Checks what the executer of the chosen variant must keep to: an id for each insert, errors
 * carried in results, structure runs that stop at a failure, transactions that leave nothing
 * behind, and the right database in use. Before each test a database named project is opened and
 * gets a visit table. Its name column is unique, so inserting a name twice is an easy way to make
 * a statement fail.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { platform } from '#platform';
import type { SqlDatabase } from '#platform';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { SQLExecuterService } from '#variant/storage/database/sql-executer.service';

describe('SQLExecuterService', () => {
  useTestPlatform();
  let executer: SQLExecuterService;

  beforeEach(async () => {
    vi.spyOn(console, 'log').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    executer = TestBed.inject(SQLExecuterService);
    await firstValueFrom(executer.initializeDataBase('project'));
    await firstValueFrom(
      executer.executeStructureQuery(
        `CREATE TABLE visit (xxx_id INTEGER ${executer.getIdSQL()}, name TEXT UNIQUE)`,
      ),
    );
  });

  afterEach(() => vi.restoreAllMocks());

  function insert(name: string) {
    return executer.executeInsertQuery('visit', [name], {}, 'INSERT INTO visit (name) VALUES (?)');
  }

  function names() {
    return firstValueFrom(executer.executeSelectQuery('SELECT name FROM visit ORDER BY xxx_id'));
  }

  it('gives each of two inserts in one turn its own id, in call order', async () => {
    // Both statements start here, before either has finished, so each id must come from the result
    // of its own insert.
    const inserts = [insert('a'), insert('b')].map((stream) => firstValueFrom(stream));
    expect(await Promise.all(inserts)).toMatchObject([{ id: 1 }, { id: 2 }]);
  });

  it('reports a refused insert with its error and without an id', async () => {
    await firstValueFrom(insert('a'));
    const result = await firstValueFrom(insert('a'));
    // The stream doesn't fail: the error arrives as a value, and the missing id tells that no row
    // was made.
    expect(result.id).toBeUndefined();
    expect(String(result.error)).toContain('UNIQUE constraint failed: visit.name');
  });

  it('counts the rows of a batch', async () => {
    const batch = executer.executeMultipleInsertQuery(
      'visit',
      ['a', 'b', 'c'],
      'INSERT INTO visit (name) VALUES (?), (?), (?)',
    );
    expect(await firstValueFrom(batch)).toEqual({ rows: 3 });
  });

  // No match gives an object without documents, whereas a failure gives an empty array and the
  // error.
  it.each([
    {
      name: 'a row that exists',
      query: 'SELECT name FROM visit WHERE xxx_id = 1',
      result: { documents: { name: 'a' } },
    },
    { name: 'no row', query: 'SELECT name FROM visit WHERE xxx_id = 9', result: {} },
    {
      name: 'an unknown table',
      query: 'SELECT name FROM none',
      result: { documents: [], error: expect.any(Error) },
    },
  ])('reads a single row: $name', async ({ query, result }) => {
    await firstValueFrom(insert('a'));
    expect(await firstValueFrom(executer.executeSelectQuery(query, true))).toEqual(result);
  });

  it('runs structure statements up to the first that fails', async () => {
    const statements = [
      "INSERT INTO visit (name) VALUES ('first')",
      null,
      'INSERT INTO none VALUES (1)',
      "INSERT INTO visit (name) VALUES ('last')",
    ];
    await expect(firstValueFrom(executer.executeStructureQueries(statements))).rejects.toThrow(
      'no such table: none',
    );
    // The null was passed over without ending the run. The first row stays, since no transaction
    // holds these statements together.
    expect(await names()).toEqual({ documents: [{ name: 'first' }] });
  });

  it('undoes a transaction that fails', async () => {
    const transaction = executer.executeTransaction([
      { sql: 'INSERT INTO visit (name) VALUES (?)', parameters: ['first'] },
      { sql: 'INSERT INTO none VALUES (1)' },
    ]);
    await expect(firstValueFrom(transaction)).rejects.toThrow('no such table: none');
    expect(await names()).toEqual({ documents: [] });
  });

  it('keeps the open database while another one is deleted', async () => {
    await firstValueFrom(insert('a'));
    await firstValueFrom(executer.initializeDataBase('old'));
    // Makes project the current one again, so that old is no longer in use when it is removed.
    await firstValueFrom(executer.initializeDataBase('project'));
    await platform.databases.remove('old');
    expect(await names()).toEqual({ documents: [{ name: 'a' }] });
  });

  it('stays with the database that was asked for last, whichever opens first', async () => {
    await firstValueFrom(insert('a'));
    const other = await platform.databases.open('other');
    const opening = Promise.withResolvers<SqlDatabase>();
    // Only the next open waits for the promise held by the test. So project, though asked for
    // later, opens first, and other arrives when wantedName is already project.
    vi.spyOn(platform.databases, 'open').mockReturnValueOnce(opening.promise);
    const late = firstValueFrom(executer.initializeDataBase('other'));
    await firstValueFrom(executer.initializeDataBase('project'));
    opening.resolve(other);
    await expect(late).rejects.toThrow('project was opened since');
    expect(await names()).toEqual({ documents: [{ name: 'a' }] });
  });
});
