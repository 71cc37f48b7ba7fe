import type { SqlRequest } from './sqlite-requests';

/** What the page asks of the worker that holds the databases. Each opening has a number of its own. */
export type SqliteRequest =
  | { kind: 'prepare'; program: WebAssembly.Module }
  | { kind: 'open'; opening: number; folder: string; program: WebAssembly.Module }
  | { kind: 'run'; opening: number; requests: SqlRequest[] }
  | { kind: 'close'; opening: number };

export type OpenRequest = Extract<SqliteRequest, { kind: 'open' }>;
