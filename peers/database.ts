/*
 * Opens the SQLite database in which the server keeps its data, and runs groups of writes on it as
 * a whole. Opening sets the journal mode first and then creates the tables that are missing, so a
 * new file and one in use take the same path. The connection is handed to the caller, who passes
 * it to inTransaction for writes that belong together.
 */
import { DatabaseSync } from 'node:sqlite';

/**
 * This runs at each opening, hence IF NOT EXISTS. A table that is already there stays as it is, so
 * a column added here doesn't reach existing files.
 */
const schema = `
  CREATE TABLE IF NOT EXISTS projects (
    code TEXT PRIMARY KEY, name TEXT NOT NULL, description TEXT NOT NULL, code_version_id TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS commits (
    project_code TEXT NOT NULL, id TEXT NOT NULL, parent_id TEXT, message TEXT NOT NULL,
    notes TEXT NOT NULL, document TEXT NOT NULL, created_at TEXT NOT NULL,
    PRIMARY KEY (project_code, id)
  );
  CREATE TABLE IF NOT EXISTS branches (
    project_code TEXT NOT NULL, name TEXT NOT NULL, commit_id TEXT NOT NULL,
    PRIMARY KEY (project_code, name)
  );
  CREATE TABLE IF NOT EXISTS pushed_edits (
    project_code TEXT NOT NULL, branch TEXT NOT NULL, edit_id TEXT NOT NULL,
    PRIMARY KEY (project_code, branch, edit_id)
  );
  CREATE TABLE IF NOT EXISTS git_tags (
    project_code TEXT NOT NULL, name TEXT NOT NULL, branch TEXT NOT NULL, commit_id TEXT NOT NULL,
    PRIMARY KEY (project_code, name)
  );
  CREATE TABLE IF NOT EXISTS saved_versions (
    project_code TEXT NOT NULL, id TEXT NOT NULL, type TEXT NOT NULL, name TEXT NOT NULL,
    description TEXT NOT NULL, date TEXT NOT NULL, tag_id TEXT, branch TEXT NOT NULL,
    commit_id TEXT NOT NULL, PRIMARY KEY (project_code, id)
  );
  CREATE TABLE IF NOT EXISTS tags (
    project_code TEXT NOT NULL, id TEXT NOT NULL, content TEXT, PRIMARY KEY (project_code, id)
  );
  CREATE TABLE IF NOT EXISTS redirections (
    project_code TEXT NOT NULL, id TEXT NOT NULL, content TEXT NOT NULL,
    PRIMARY KEY (project_code, id)
  );
  CREATE TABLE IF NOT EXISTS assets (
    project_code TEXT NOT NULL, name TEXT NOT NULL, id TEXT NOT NULL, content_type TEXT NOT NULL,
    content BLOB NOT NULL, PRIMARY KEY (project_code, name)
  );
  CREATE TABLE IF NOT EXISTS live_changes (
    id INTEGER PRIMARY KEY AUTOINCREMENT, project_code TEXT NOT NULL, live_code TEXT NOT NULL,
    type TEXT NOT NULL, content TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS code_versions (
    id TEXT PRIMARY KEY, version TEXT NOT NULL, name TEXT NOT NULL, package TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS device_log (id INTEGER PRIMARY KEY AUTOINCREMENT, line TEXT NOT NULL);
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

/** Does all that the work writes, or nothing of it when it fails. */
export function inTransaction<Result>(database: DatabaseSync, work: () => Result): Result {
  // SQLite has no transaction within a transaction: a nested call throws here, before the try, and
  // so leaves the rollback to the outer call.
  database.exec('BEGIN');
  try {
    // The work has to be synchronous. A promise would be returned at once and the transaction
    // committed before its later writes.
    const result = work();
    // COMMIT stands inside the try because it can fail as well, and then needs the same rollback.
    database.exec('COMMIT');
    return result;
  } catch (failure) {
    // A full disk ends it by itself.
    if (database.isTransaction) {
      // Without an open transaction ROLLBACK would throw an error of its own, and the caller would
      // never see the first failure.
      database.exec('ROLLBACK');
    }
    throw failure;
  }
}

/** Opens the one file that holds what the peers were told; ":memory:" keeps nothing. */
export function openDatabase(file: string): DatabaseSync {
  // The timeout lets a statement wait up to five seconds for a lock of another connection before
  // it fails.
  const database = new DatabaseSync(file, { timeout: 5000 });
  // Only a power cut could take the last writes back, and none of them waits for the disk.
  database.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL');
  database.exec(schema);
  return database;
}
