import { DatabaseSync } from 'node:sqlite';

const schema = `
  CREATE TABLE IF NOT EXISTS versions (
    project_code TEXT NOT NULL, commit_id TEXT NOT NULL, document TEXT NOT NULL, created_at TEXT NOT NULL,
    PRIMARY KEY (project_code, commit_id)
  );
  CREATE TABLE IF NOT EXISTS branches (
    project_code TEXT NOT NULL, name TEXT NOT NULL, commit_id TEXT NOT NULL,
    PRIMARY KEY (project_code, name)
  );
  CREATE TABLE IF NOT EXISTS live_changes (
    id INTEGER PRIMARY KEY AUTOINCREMENT, project_code TEXT NOT NULL, live_code TEXT NOT NULL,
    type TEXT NOT NULL, content TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS device_log (id INTEGER PRIMARY KEY AUTOINCREMENT, line TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS documents (
    id INTEGER PRIMARY KEY AUTOINCREMENT, project_code TEXT NOT NULL, table_name TEXT NOT NULL,
    content TEXT NOT NULL, updated_at TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS users (
    pool TEXT NOT NULL, user_name TEXT NOT NULL, name TEXT NOT NULL, email TEXT NOT NULL,
    is_temporary INTEGER NOT NULL, salt TEXT NOT NULL, verifier TEXT NOT NULL,
    code_hash TEXT, code_expires_at INTEGER, code_attempts INTEGER,
    PRIMARY KEY (pool, user_name)
  );
  CREATE TABLE IF NOT EXISTS refresh_tokens (
    hash TEXT PRIMARY KEY, pool TEXT NOT NULL, user_name TEXT NOT NULL, expires_at INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS secrets (name TEXT PRIMARY KEY, content BLOB NOT NULL);
`;

/** Opens the one file that holds what the peers were told; ":memory:" keeps nothing. */
export function openDatabase(file: string): DatabaseSync {
  const database = new DatabaseSync(file);
  database.exec('PRAGMA journal_mode = WAL');
  database.exec(schema);
  return database;
}
