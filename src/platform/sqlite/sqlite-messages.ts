import type { BoundStatement, SqlOutcome } from './sqlite-connection';

/** What the page asks of the worker that holds the databases. */
export type SqliteRequest =
  | { kind: 'open'; folder: string; engineUrl: string }
  | { kind: 'run'; folder: string; statements: BoundStatement[]; isTransaction: boolean }
  | { kind: 'close'; folder: string };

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
