import type {
  SqlDatabase,
  SqlParameters,
  SqlRow,
  SqlStatement,
  SqlValue,
  SqlWriteResult,
} from '../platform';
import type { BoundStatement, SqlOutcome } from './sqlite-connection';

/** Runs statements where the database lies: each on its own, or all as one transaction. */
export type StatementRunner = (
  statements: BoundStatement[],
  isTransaction: boolean,
) => Promise<SqlOutcome[]>;

/** An open database, as the application sees it. */
export class SqliteDatabase implements SqlDatabase {
  constructor(
    readonly name: string,
    private readonly runAll: StatementRunner,
  ) {}

  async select(sql: string, parameters?: SqlParameters): Promise<SqlRow[]> {
    return toRows(await this.runOne(sql, parameters));
  }

  async run(sql: string, parameters?: SqlParameters): Promise<SqlWriteResult> {
    return toWriteResult(await this.runOne(sql, parameters));
  }

  async transaction(statements: SqlStatement[]): Promise<SqlWriteResult[]> {
    return (await this.runAll(statements.map(bind), true)).map(toWriteResult);
  }

  private async runOne(sql: string, parameters?: SqlParameters): Promise<SqlOutcome> {
    return (await this.runAll([bind({ sql, parameters })], false))[0];
  }
}

function bind({ sql, parameters = [] }: SqlStatement): BoundStatement {
  return { sql, parameters: parameters.map(toSqlValue) };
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
