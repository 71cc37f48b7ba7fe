/*
 * Runs the real SQL engine in the thread of the test, without a worker: each database hands its
 * requests straight to the function that answers them. A connection in the map is the database
 * itself, since its content lies in memory and ends when the connection is closed.
 */
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import type { Databases, SqlDatabase } from '../platform';
import { SqliteConnection } from '../sqlite/sqlite-connection';
import { SqliteDatabase } from '../sqlite/sqlite-database';
import { answerSqlRequests } from '../sqlite/sqlite-requests';

/** Each engine has memory of its own, which is never given back. */
let engine: ReturnType<typeof sqlite3InitModule> | undefined;

/** Real SQLite databases in memory. They last until they are removed. */
export class TestDatabases implements Databases {
  obstacle: Databases['obstacle'] = null;
  private readonly connections = new Map<string, SqliteConnection>();

  prepare(): void {}

  exists(name: string): boolean {
    return this.connections.has(name);
  }

  names(): string[] {
    return [...this.connections.keys()];
  }

  async open(name: string): Promise<SqlDatabase> {
    const sqlite = await (engine ??= sqlite3InitModule());
    // Opening a name again gives the same connection, and so the data written before.
    const connection =
      this.connections.get(name) ?? new SqliteConnection(sqlite, new sqlite.oo1.DB(':memory:'));
    this.connections.set(name, connection);
    return new SqliteDatabase(name, async (requests) => answerSqlRequests(connection, requests));
  }

  async tryOut<Result>(work: (database: SqlDatabase) => Promise<Result>): Promise<Result> {
    const name = 'tried out';
    // Removed also when the work fails, so the next trial starts empty.
    return work(await this.open(name)).finally(() => this.remove(name));
  }

  async putAside(name: string): Promise<string> {
    const asideName = `${name} put aside`;
    // The connection moves with its data: "project" becomes "project put aside", and opening
    // "project" again starts an empty database.
    this.connections.set(asideName, this.connections.get(name) as SqliteConnection);
    this.connections.delete(name);
    return asideName;
  }

  async closeAll(): Promise<void> {}

  async remove(name: string): Promise<void> {
    this.connections.get(name)?.close();
    this.connections.delete(name);
  }
}
