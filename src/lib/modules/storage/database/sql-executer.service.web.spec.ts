import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import type { SqlWriteResult } from '#platform';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { SQLExecuterService } from './sql-executer.service.web';

describe('SQLExecuterService in the browser', () => {
  useTestPlatform();

  it('reports statements as failed while no database is open', async () => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    const executer = TestBed.inject(SQLExecuterService);
    const insert = executer.executeInsertQuery('visit', [], {}, 'INSERT INTO visit DEFAULT VALUES');
    expect(await firstValueFrom(insert)).toMatchObject({
      error: new Error('Database is not instanciated'),
    });
    expect(log).toHaveBeenCalledWith(
      'error during executing insert from queue query',
      'INSERT INTO visit DEFAULT VALUES',
    );
    log.mockRestore();
  });

  it('writes a waiting insert into the database that was open when it was asked for', async () => {
    const executer = TestBed.inject(SQLExecuterService);
    const first = await firstValueFrom(executer.initializeDataBase('first user'));
    await first.run('CREATE TABLE visit (name)');
    const writing = Promise.withResolvers<SqlWriteResult>();
    vi.spyOn(first, 'run').mockReturnValueOnce(writing.promise);
    const [, waiting] = ['a', 'b'].map((name) =>
      executer.executeInsertQuery('visit', [name], {}, 'INSERT INTO visit VALUES (?)'),
    );
    await firstValueFrom(executer.initializeDataBase('second user'));
    writing.resolve({ lastInsertId: 1, changes: 1, rows: [] });
    expect(await firstValueFrom(waiting)).toMatchObject({ id: 1 });
    expect(await first.select('SELECT name FROM visit')).toEqual([{ name: 'b' }]);
  });
});
