// SQLite as its own documentation shows it: what the database layer is compared with.
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';

// Other ways to store files, which it would try to set up.
globalThis.sqlite3ApiConfig = { disable: { vfs: { opfs: true, 'opfs-wl': true } } };

const sqlite = await sqlite3InitModule();
const pool = await sqlite.installOpfsSAHPoolVfs({ directory: 'plain' });
const database = new pool.OpfsSAHPoolDb('/main');
// Stored as safely, and as fast, as the application's own databases.
database.exec('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL');

/** Runs the statement once for each list of values, as one transaction, and answers all rows. */
addEventListener('message', ({ data: { sql, values } }) => {
  const rows = [];
  database.transaction(() => {
    const statement = database.prepare(sql);
    for (const parameters of values) {
      if (parameters.length > 0) {
        statement.bind(parameters);
      }
      while (statement.step()) {
        rows.push(statement.get({}));
      }
      statement.reset();
    }
    statement.finalize();
  });
  postMessage(rows);
});
postMessage('ready');
