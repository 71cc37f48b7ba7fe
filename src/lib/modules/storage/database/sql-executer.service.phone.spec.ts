/*
 * Pins down where the phone's executer goes its own way: a missing database makes the call itself
 * throw, and a statement that drops a column is skipped while those around it still run.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { SQLExecuterService } from './sql-executer.service.phone';

describe('SQLExecuterService on the phone', () => {
  useTestPlatform();

  beforeEach(() => vi.spyOn(console, 'log').mockReturnValue());
  afterEach(() => vi.restoreAllMocks());

  it('refuses statements at once while no database is open', () => {
    const executer = TestBed.inject(SQLExecuterService);
    // Nothing subscribes here: the error comes before there is a stream.
    expect(() => executer.executeSelectQuery('SELECT 1')).toThrow('Database is not instanciated');
  });

  it('counts a statement that drops a column as done', async () => {
    const executer = TestBed.inject(SQLExecuterService);
    await firstValueFrom(executer.initializeDataBase('project'));
    const results = await firstValueFrom(
      executer.executeStructureQueries([
        'CREATE TABLE visit (name, town)',
        'ALTER TABLE visit DROP COLUMN town',
        "INSERT INTO visit VALUES ('a', 'b')",
        'SELECT * FROM visit',
      ]),
    );
    // The skipped drop keeps its place as null. The insert of two values works because town is
    // still there.
    expect(results).toEqual([[], null, [], [{ name: 'a', town: 'b' }]]);
  });
});
