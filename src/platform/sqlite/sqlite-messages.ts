import type { SqlRequest } from './sqlite-requests';

/** What the page asks of the worker that holds the databases. Each opening has a number of its own. */
export type SqliteRequest =
  | { kind: 'prepare'; program: WebAssembly.Module }
  | { kind: 'open'; opening: number; folder: string | null; program: WebAssembly.Module }
  | { kind: 'run'; opening: number; requests: SqlRequest[] }
  | { kind: 'rest' }
  | { kind: 'close'; opening: number };

/** Without a folder, the database lies in memory. */
export type OpenRequest = Extract<SqliteRequest, { kind: 'open' }>;
