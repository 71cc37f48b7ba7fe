import type { SqlDatabase, SqlRow, SqlStatement, SqlValue, SqlWriteResult } from '../platform';
import type { SqlOutcome } from './sqlite-connection';

/** Runs statements where the database lies: each on its own, or all as one transaction. */
export interface StatementRunner {
  run(statements: SqlStatement[], isTransaction: boolean): Promise<SqlOutcome[]>;
  close(): Promise<void>;
}

/** An open database, as the application sees it. */
export class SqliteDatabase implements SqlDatabase {
  constructor(
    readonly name: string,
    private readonly runner: StatementRunner,
  ) {}

  async select(sql: string, parameters: SqlValue[] = []): Promise<SqlRow[]> {
    return toRows(await this.runOne(sql, parameters));
  }

  async run(sql: string, parameters: SqlValue[] = []): Promise<SqlWriteResult> {
    return toWriteResult(await this.runOne(sql, parameters));
  }

  async transaction(statements: SqlStatement[]): Promise<SqlWriteResult[]> {
    const bound = statements.map(({ sql, parameters = [] }) => {
      return { sql, parameters: parameters.map(toSqlValue) };
    });
    return (await this.runner.run(bound, true)).map(toWriteResult);
  }

  close(): Promise<void> {
    return this.runner.close();
  }

  private async runOne(sql: string, parameters: SqlValue[]): Promise<SqlOutcome> {
    const statement = { sql, parameters: parameters.map(toSqlValue) };
    return (await this.runner.run([statement], false))[0];
  }
}

function toWriteResult(outcome: SqlOutcome): SqlWriteResult {
  const { lastInsertId, changes } = outcome;
  return { lastInsertId, changes, rows: toRows(outcome) };
}

function toRows({ columns, values }: SqlOutcome): SqlRow[] {
  const rows: SqlRow[] = [];
  for (let start = 0; start < values.length; start += columns.length) {
    const row: SqlRow = {};
    for (let column = 0; column < columns.length; column++) {
      row[columns[column]] = values[start + column];
    }
    rows.push(row);
  }
  return rows;
}

/** Documents are not typed: a missing value is null, a switch is 1 or 0, anything structured is refused. */
function toSqlValue(value: unknown): SqlValue {
  switch (typeof value) {
    case 'string':
    case 'number':
      return value;
    case 'boolean':
      return Number(value);
    case 'undefined':
      return null;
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
