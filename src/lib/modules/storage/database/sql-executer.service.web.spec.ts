/*
 * Covers the browser's executer in two situations: without a database, where the failure must
 * reach both the result and the log instead of being thrown, and during a switch of databases,
 * where a write must stay with the one that was current at the call.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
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

  it('writes into the database that was open when it was asked for', async () => {
    const executer = TestBed.inject(SQLExecuterService);
    const first = await firstValueFrom(executer.initializeDataBase('first user'));
    await first.run('CREATE TABLE visit (name)');
    const inserts = ['a', 'b'].map((name) =>
      executer.executeInsertQuery('visit', [name], {}, 'INSERT INTO visit VALUES (?)'),
    );
    // Nobody has subscribed to the inserts yet, but they were handed to the first database when
    // they were called. The streams still give their results afterwards, and id 2 shows that both
    // rows went there.
    await firstValueFrom(executer.initializeDataBase('second user'));
    expect(await firstValueFrom(inserts[1])).toMatchObject({ id: 2 });
    expect(await first.select('SELECT name FROM visit')).toEqual([{ name: 'a' }, { name: 'b' }]);
  });
});
