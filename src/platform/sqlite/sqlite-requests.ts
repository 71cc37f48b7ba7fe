import { DiskFailure, OutsideTransaction } from './sqlite-connection';
import type { BoundStatement, SqliteConnection, SqlOutcome } from './sqlite-connection';

/** What is asked of a database at one time: to read, to run statements, or to run all of them or none. */
export interface SqlRequest {
  kind: 'read' | 'write' | 'transaction';
  statements: BoundStatement[];
}

/** What the statements of a request gave, or why it failed. */
export type SqlAnswer = { outcomes: SqlOutcome[] } | { failure: string };

/**
 * Answers requests in their order. Those that come together share one transaction, and so one wait for
 * the disk; one that fails takes back its own changes only.
 */
export function answerSqlRequests(
  connection: SqliteConnection,
  requests: SqlRequest[],
): SqlAnswer[] {
  if (requests.length > 1) {
    try {
      return inTransaction(connection, () =>
        requests.map((request) => answerWithin(connection, request)),
      );
    } catch {
      // Nothing of it is stored. One by one each tells how it ends.
    }
  }
  return requests.map((request) => answerAlone(connection, request));
}

function answerWithin(connection: SqliteConnection, { kind, statements }: SqlRequest): SqlAnswer {
  // A statement that fails takes back what it did by itself.
  const isWhole = kind === 'transaction';
  if (isWhole) {
    connection.control('SAVEPOINT request');
  }
  try {
    return { outcomes: runAll(connection, statements) };
  } catch (error) {
    const concernsAll = error instanceof DiskFailure || error instanceof OutsideTransaction;
    if (concernsAll || !connection.isInTransaction()) {
      throw error;
    }
    if (isWhole) {
      connection.control('ROLLBACK TO request');
    }
    return { failure: getMessage(error) };
  } finally {
    if (isWhole && connection.isInTransaction()) {
      connection.control('RELEASE request');
    }
  }
}

function answerAlone(connection: SqliteConnection, { kind, statements }: SqlRequest): SqlAnswer {
  try {
    const outcomes =
      kind === 'transaction'
        ? runTransaction(connection, statements)
        : runAll(connection, statements);
    return { outcomes };
  } catch (error) {
    return { failure: getMessage(error) };
  }
}

/** Where one of the statements can't be part of a transaction, each is run by itself. */
function runTransaction(connection: SqliteConnection, statements: BoundStatement[]): SqlOutcome[] {
  try {
    return inTransaction(connection, () => runAll(connection, statements));
  } catch (error) {
    if (error instanceof OutsideTransaction) {
      return statements.map(({ text, parameters }) =>
        connection.executeAlone(text.sql, parameters),
      );
    }
    throw error;
  }
}

function inTransaction<Result>(connection: SqliteConnection, work: () => Result): Result {
  try {
    connection.control('BEGIN IMMEDIATE');
    const result = work();
    connection.control('COMMIT');
    return result;
  } catch (error) {
    // Left open, it would take in what others write next, and nothing of that would be durable.
    if (connection.isInTransaction()) {
      connection.control('ROLLBACK');
    }
    throw error;
  }
}

function runAll(connection: SqliteConnection, statements: BoundStatement[]): SqlOutcome[] {
  return statements.map(({ text, parameters }) => connection.execute(text.sql, parameters));
}

function getMessage(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
