/*
 * Turns calls on a database into requests for a runner supplied from outside, and its answers into
 * rows, counts or errors. Every call has its parameters converted first; a read then goes out at
 * once if nothing is queued, while all else joins a queue. A single loop empties that queue batch
 * by batch, so writes are sent in the order they were called. Answers are matched to requests by
 * position, so the runner has to return them in the order of the requests.
 */
import type {
  SqlDatabase,
  SqlParameters,
  SqlRow,
  SqlStatement,
  SqlValue,
  SqlWriteResult,
} from '../platform';
import type { BoundStatement, SqlOutcome, SqlText } from './sqlite-connection';
import type { SqlAnswer, SqlRequest } from './sqlite-requests';

/**
 * A full map is emptied as a whole: the 101st different text finds 100 kept, clears them and is
 * then the only one.
 */
const KEPT_TEXTS = 100;

/** Answers requests where the database lies. Those given together are stored together. */
export type RequestRunner = (requests: SqlRequest[]) => Promise<SqlAnswer[]>;

interface Waiting {
  request: SqlRequest;
  resolve(outcomes: SqlOutcome[]): void;
  reject(error: unknown): void;
}

/**
 * An open database, as the application sees it. While it stores something, all else that is to be
 * stored waits, and then goes together: the wait for the disk is most of what a write costs.
 */
export class SqliteDatabase implements SqlDatabase {
  private waiting: Waiting[] = [];
  /**
   * True from the moment the loop is scheduled until it finds the queue empty, so that a second
   * loop never starts beside it.
   */
  private isStoring = false;
  /**
   * Repeated SQL gets the identical object for as long as it is kept here.
   */
  private readonly texts = new Map<string, SqlText>();

  constructor(
    readonly name: string,
    private readonly answer: RequestRunner,
  ) {}

  select(sql: string, parameters?: SqlParameters): Promise<SqlRow[]> {
    return this.ask('read', [{ sql, parameters }], ([outcome]) => toRows(outcome));
  }

  run(sql: string, parameters?: SqlParameters): Promise<SqlWriteResult> {
    return this.ask('write', [{ sql, parameters }], ([outcome]) => toWriteResult(outcome));
  }

  transaction(statements: SqlStatement[]): Promise<SqlWriteResult[]> {
    return this.ask('transaction', statements, (outcomes) => outcomes.map(toWriteResult));
  }

  private bind({ sql, parameters = [] }: SqlStatement): BoundStatement {
    let text = this.texts.get(sql);
    if (!text) {
      if (this.texts.size === KEPT_TEXTS) {
        this.texts.clear();
      }
      text = { sql };
      this.texts.set(sql, text);
    }
    return { text, parameters: parameters.map(toSqlValue) };
  }

  /** A read only waits for the writes before it. */
  private ask<Result>(
    kind: SqlRequest['kind'],
    statements: SqlStatement[],
    convert: (outcomes: SqlOutcome[]) => Result,
  ): Promise<Result> {
    return new Promise((resolve, reject) => {
      // A refused value throws here, inside the promise, so the call is rejected before anything
      // of it is queued.
      const request = { kind, statements: statements.map((statement) => this.bind(statement)) };
      const asked: Waiting = {
        request,
        resolve: (outcomes) => resolve(convert(outcomes)),
        reject,
      };
      // With a write still queued, the read has to queue as well, or it could miss that write.
      if (kind === 'read' && this.waiting.length === 0) {
        void this.send([asked]);
        return;
      }
      this.waiting.push(asked);
      if (!this.isStoring) {
        this.isStoring = true;
        // What is asked for in the same turn goes along.
        void Promise.resolve().then(() => this.storeWaiting());
      }
    });
  }

  private async storeWaiting(): Promise<void> {
    while (this.waiting.length > 0) {
      const asked = this.waiting;
      this.waiting = [];
      // For write, read, write, read, read the last write is at index 2, so three go as one batch
      // and two reads follow singly. The queue never starts with a read, so the batch has at least
      // one request.
      const end = asked.findLastIndex(({ request }) => request.kind !== 'read') + 1;
      const stored = this.send(asked.slice(0, end));
      for (const read of asked.slice(end)) {
        void this.send([read]);
      }
      // Calls made meanwhile gather in the new list for the next round. A failed batch does not
      // end the loop, because send passes errors to the callers instead of throwing.
      await stored;
    }
    // Nothing is awaited between the last look at the queue and this line, so no call can slip in
    // and be left waiting.
    this.isStoring = false;
  }

  private async send(asked: Waiting[]): Promise<void> {
    try {
      const answers = await this.answer(asked.map(({ request }) => request));
      answers.forEach((answer, index) => {
        if ('failure' in answer) {
          // Only the request that failed is rejected; the others in the batch keep their results.
          asked[index].reject(new Error(answer.failure));
        } else {
          asked[index].resolve(answer.outcomes);
        }
      });
    } catch (error) {
      asked.forEach(({ reject }) => reject(error));
    }
  }
}

function toWriteResult(outcome: SqlOutcome): SqlWriteResult {
  const { lastInsertId, changes } = outcome;
  return { lastInsertId, changes, rows: toRows(outcome) };
}

function toRows({ columns, values }: SqlOutcome): SqlRow[] {
  const rows: SqlRow[] = [];
  // The values lie in one flat list, row after row: columns id and content with 1, 'a', 2, 'b'
  // give two rows, starting at 0 and 2.
  for (let start = 0; start < values.length; start += columns.length) {
    const row: SqlRow = {};
    for (let column = 0; column < columns.length; column++) {
      row[columns[column]] = values[start + column];
    }
    rows.push(row);
  }
  return rows;
}

function toSqlValue(value: unknown): SqlValue {
  switch (typeof value) {
    case 'string':
    case 'number':
      return value;
    case 'boolean':
      return Number(value);
    case 'undefined':
      return null;
    // The type of null is 'object', so it ends up here together with lists, objects and big
    // integers, which are refused.
    default:
      if (value === null) {
        return null;
      }
      throw new TypeError(
        `A database column takes a text, a number or null, not ${describe(value)}`,
      );
  }
}

function describe(value: unknown): string {
  return Array.isArray(value) ? 'a list' : `a value of type ${typeof value}`;
}
