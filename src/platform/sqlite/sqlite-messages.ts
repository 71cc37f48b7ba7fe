import type { BoundStatement, SqlOutcome } from './sqlite-connection';

/** What the page asks of the worker that holds the databases. Each opening has a number of its own. */
export type SqliteRequest =
  | { kind: 'open'; opening: number; folder: string; engineUrl: string }
  | { kind: 'run'; opening: number; statements: BoundStatement[]; isTransaction: boolean }
  | { kind: 'close'; opening: number };

export type OpenRequest = Extract<SqliteRequest, { kind: 'open' }>;

export interface SqliteQuestion {
  id: number;
  request: SqliteRequest;
}

export interface SqliteAnswer {
  id: number;
  outcomes?: SqlOutcome[];
  /** Says why the request failed. */
  failure?: string;
}
