import { inject, Injectable } from '@angular/core';
import { concatMap, from, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { SqlParameters, SqlWriteResult } from '#platform';
import { SQLExecuterService } from '#variant/storage/database/sql-executer.service';
import { getFields, isStructured, sqlName } from './table-columns';
import { getPage } from './unfinished-rows';

/** Names files until the row is there that they are for. */
export const CREATE_NEW_FILES = `CREATE TABLE IF NOT EXISTS xxxNewFiles (
  fileName TEXT PRIMARY KEY, tableName TEXT, page REAL) WITHOUT ROWID`;

/**
 * The files of documents that are being written. They come before their row, and the application may end
 * in between: then the next opening of the database removes them.
 */
@Injectable({ providedIn: 'root' })
export class NewFilesService {
  private readonly executer = inject(SQLExecuterService);

  note(table: string, fileName: string): Observable<SqlWriteResult[]> {
    return this.run('INSERT OR REPLACE INTO xxxNewFiles VALUES (?, ?, ?)', [
      fileName,
      table,
      getPage(),
    ]);
  }

  forget(fileNames: string[]): Observable<SqlWriteResult[]> {
    return this.run('DELETE FROM xxxNewFiles WHERE fileName IN (SELECT value FROM json_each(?))', [
      JSON.stringify(fileNames),
    ]);
  }

  /** Removes the files of an earlier page that no row names. */
  removeStray(): void {
    this.run('SELECT fileName, tableName FROM xxxNewFiles WHERE page <> ?', [getPage()])
      .pipe(
        concatMap(([{ rows }]) => from(rows)),
        concatMap(({ tableName, fileName }) => this.settle(String(tableName), String(fileName))),
      )
      .subscribe({ error: (error) => console.warn('Some files were left behind', error) });
  }

  private settle(table: string, fileName: string): Observable<unknown> {
    return this.isNamed(table, fileName).pipe(
      concatMap((isNamed) =>
        isNamed
          ? of(null)
          : StaticServiceAccessor.getService('fileManagerService').deleteFile({
              fileName,
              origin: 'media',
            }),
      ),
      concatMap(() => this.forget([fileName])),
    );
  }

  /** Whether a row of the table holds the file. */
  private isNamed(table: string, fileName: string): Observable<boolean> {
    const columns = getFields(table).filter(isStructured);
    const conditions = columns.map(({ name }) => `instr(${sqlName(name)}, ?)`);
    return this.run(
      `SELECT xxx_id FROM ${sqlName(table)} WHERE ${conditions.join(' OR ') || 'true'} LIMIT 1`,
      columns.map(() => fileName),
    ).pipe(map(([{ rows }]) => rows.length > 0));
  }

  private run(sql: string, parameters: SqlParameters): Observable<SqlWriteResult[]> {
    return this.executer.executeTransaction([{ sql, parameters }]);
  }
}
