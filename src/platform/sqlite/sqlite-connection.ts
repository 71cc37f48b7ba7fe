import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import type { SqlValue } from '../platform';

const KEPT_STATEMENTS = 100;
const SCRATCH_BYTES = 64 * 1024;

// Result codes, column types and memory rules of SQLite's own interface.
const INPUT_OUTPUT_FAILURE = 10;
const FULL = 13;
const ROW = 100;
const DONE = 101;
const INTEGER = 1;
const FLOAT = 2;
const NULL = 5;
const COPY_BEFORE_RETURN = -1;
const PREPARE_TO_KEEP = 1;

type Pointer = number;

/** SQLite's functions as the machine code exports them, without conversions. */
interface Calls {
  sqlite3_prepare_v3(
    database: Pointer,
    sql: Pointer,
    bytes: number,
    flags: number,
    statement: Pointer,
    rest: Pointer,
  ): number;
  sqlite3_step(statement: Pointer): number;
  sqlite3_reset(statement: Pointer): number;
  sqlite3_clear_bindings(statement: Pointer): number;
  sqlite3_finalize(statement: Pointer): number;
  sqlite3_bind_parameter_count(statement: Pointer): number;
  sqlite3_bind_null(statement: Pointer, position: number): number;
  sqlite3_bind_int(statement: Pointer, position: number, value: number): number;
  sqlite3_bind_int64(statement: Pointer, position: number, value: bigint): number;
  sqlite3_bind_double(statement: Pointer, position: number, value: number): number;
  sqlite3_bind_text(
    statement: Pointer,
    position: number,
    text: Pointer,
    bytes: number,
    memory: number,
  ): number;
  sqlite3_column_count(statement: Pointer): number;
  sqlite3_column_name(statement: Pointer, column: number): Pointer;
  sqlite3_column_type(statement: Pointer, column: number): number;
  sqlite3_column_double(statement: Pointer, column: number): number;
  sqlite3_column_text(statement: Pointer, column: number): Pointer;
  sqlite3_column_bytes(statement: Pointer, column: number): number;
  sqlite3_last_insert_rowid(database: Pointer): bigint;
  sqlite3_total_changes(database: Pointer): number;
  sqlite3_get_autocommit(database: Pointer): number;
}

/** A statement with values that SQLite takes as they are. */
export interface BoundStatement {
  sql: string;
  parameters: SqlValue[];
}

/** What a statement gave: its rows, laid one after the other in `values`, and what it changed. */
export interface SqlOutcome {
  columns: string[];
  values: SqlValue[];
  lastInsertId: number;
  changes: number;
}

/** A failure that SQLite reports, in its own words. */
export class SqliteError extends Error {
  override readonly name = 'SqliteError';
}

/** One open database. Statements are compiled once, and texts keep every character, null included. */
export class SqliteConnection {
  private readonly calls: Calls;
  private readonly kept = new Map<string, Pointer>();
  private readonly encoder = new TextEncoder();
  private readonly decoder = new TextDecoder('utf-8', { ignoreBOM: true });
  private readonly database: Pointer;
  private readonly answers: Pointer;
  /** Where texts stand on their way to a statement, but for very long ones. */
  private readonly scratch: Pointer;

  constructor(
    private readonly sqlite: Sqlite3Static,
    private readonly handle: InstanceType<Sqlite3Static['oo1']['DB']>,
  ) {
    this.calls = sqlite.wasm.exports;
    this.database = Number(handle.pointer);
    this.answers = this.sqlite.wasm.alloc(8);
    this.scratch = this.sqlite.wasm.alloc(SCRATCH_BYTES);
  }

  /** Runs the statements as one transaction, all or none, or each on its own. */
  run(statements: BoundStatement[], isTransaction: boolean): SqlOutcome[] {
    try {
      if (isTransaction) {
        this.execute('BEGIN IMMEDIATE');
      }
      const outcomes = statements.map(({ sql, parameters }) => this.execute(sql, parameters));
      if (isTransaction) {
        this.execute('COMMIT');
      }
      if (this.isInTransaction()) {
        throw new SqliteError('A transaction has to be given as a whole');
      }
      return outcomes;
    } catch (error) {
      // Left open, it would take in what others write next, and nothing of that would be durable.
      if (this.isInTransaction()) {
        this.execute('ROLLBACK');
      }
      throw error;
    }
  }

  close(): void {
    for (const statement of this.kept.values()) {
      this.calls.sqlite3_finalize(statement);
    }
    this.kept.clear();
    this.sqlite.wasm.dealloc(this.scratch);
    this.sqlite.wasm.dealloc(this.answers);
    this.handle.close();
  }

  private isInTransaction(): boolean {
    return !this.calls.sqlite3_get_autocommit(this.database);
  }

  /** Runs a text of one statement, or of several when they take no values, and gives the last outcome. */
  private execute(sql: string, parameters: SqlValue[] = []): SqlOutcome {
    const kept = this.kept.get(sql);
    if (kept) {
      // Moving it to the end makes the first one the longest unused.
      this.kept.delete(sql);
      this.kept.set(sql, kept);
      return this.runStatement(kept, parameters);
    }
    return this.compileAndRun(sql, parameters);
  }

  private compileAndRun(sql: string, parameters: SqlValue[]): SqlOutcome {
    const text = this.encoder.encode(`${sql}\0`);
    const start = this.sqlite.wasm.alloc(text.length);
    this.heap().set(text, start);
    const end = start + text.length - 1;
    let outcome: SqlOutcome | null = null;
    try {
      for (let position = start; position < end;) {
        const { statement, rest } = this.compile(position, end);
        position = rest;
        if (!statement) {
          break;
        }
        const isWhole = !outcome && this.isBlank(rest, end);
        if (!isWhole && parameters.length > 0) {
          this.calls.sqlite3_finalize(statement);
          throw new SqliteError('Values can only be given to a single statement');
        }
        try {
          outcome = this.runStatement(statement, parameters);
        } finally {
          if (isWhole) {
            this.keep(sql, statement);
          } else {
            this.calls.sqlite3_finalize(statement);
          }
        }
      }
    } finally {
      this.sqlite.wasm.dealloc(start);
    }
    return outcome ?? { columns: [], values: [], lastInsertId: 0, changes: 0 };
  }

  private compile(position: Pointer, end: Pointer): { statement: Pointer; rest: Pointer } {
    this.check(
      this.calls.sqlite3_prepare_v3(
        this.database,
        position,
        end - position + 1,
        PREPARE_TO_KEEP,
        this.answers,
        this.answers + 4,
      ),
    );
    const [statement, rest] = new Uint32Array(this.heap().buffer, this.answers, 2);
    return { statement, rest };
  }

  private isBlank(start: Pointer, end: Pointer): boolean {
    return /^[\s;]*$/.test(this.decoder.decode(this.heap().subarray(start, end)));
  }

  private keep(sql: string, statement: Pointer): void {
    this.kept.set(sql, statement);
    if (this.kept.size > KEPT_STATEMENTS) {
      const [[longestUnused, unused]] = this.kept;
      this.calls.sqlite3_finalize(unused);
      this.kept.delete(longestUnused);
    }
  }

  private runStatement(statement: Pointer, parameters: SqlValue[]): SqlOutcome {
    const { calls } = this;
    const places = calls.sqlite3_bind_parameter_count(statement);
    if (places !== parameters.length) {
      throw new SqliteError(`The statement takes ${places} values, not ${parameters.length}`);
    }
    const changesBefore = calls.sqlite3_total_changes(this.database);
    const columns: string[] = [];
    const values: SqlValue[] = [];
    try {
      for (const [index, value] of parameters.entries()) {
        this.check(this.bind(statement, index + 1, value));
      }
      let code = calls.sqlite3_step(statement);
      const count = calls.sqlite3_column_count(statement);
      for (let column = 0; column < count; column++) {
        columns.push(this.sqlite.wasm.cstrToJs(calls.sqlite3_column_name(statement, column)) ?? '');
      }
      for (; code === ROW; code = calls.sqlite3_step(statement)) {
        for (let column = 0; column < count; column++) {
          values.push(this.read(statement, column));
        }
      }
      this.check(code === DONE ? 0 : code);
    } finally {
      calls.sqlite3_reset(statement);
      calls.sqlite3_clear_bindings(statement);
    }
    return {
      columns,
      values,
      lastInsertId: Number(calls.sqlite3_last_insert_rowid(this.database)),
      changes: calls.sqlite3_total_changes(this.database) - changesBefore,
    };
  }

  private bind(statement: Pointer, position: number, value: SqlValue): number {
    if (value === null) {
      return this.calls.sqlite3_bind_null(statement, position);
    }
    if (typeof value === 'string') {
      return this.bindText(statement, position, value);
    }
    if ((value | 0) === value) {
      return this.calls.sqlite3_bind_int(statement, position, value);
    }
    return Number.isSafeInteger(value)
      ? this.calls.sqlite3_bind_int64(statement, position, BigInt(value))
      : this.calls.sqlite3_bind_double(statement, position, value);
  }

  private bindText(statement: Pointer, position: number, text: string): number {
    const { wasm } = this.sqlite;
    const mostBytes = text.length * 3;
    const isLong = mostBytes > SCRATCH_BYTES;
    const start = isLong ? wasm.alloc(mostBytes) : this.scratch;
    try {
      const place = this.heap().subarray(start, start + mostBytes);
      const { written } = this.encoder.encodeInto(text, place);
      return this.calls.sqlite3_bind_text(statement, position, start, written, COPY_BEFORE_RETURN);
    } finally {
      if (isLong) {
        wasm.dealloc(start);
      }
    }
  }

  private read(statement: Pointer, column: number): SqlValue {
    switch (this.calls.sqlite3_column_type(statement, column)) {
      case NULL:
        return null;
      case INTEGER:
      case FLOAT:
        return this.calls.sqlite3_column_double(statement, column);
      default: {
        const start = this.calls.sqlite3_column_text(statement, column);
        if (!start) {
          throw new SqliteError('There is not enough memory to read a text');
        }
        const bytes = this.calls.sqlite3_column_bytes(statement, column);
        return this.decoder.decode(this.heap().subarray(start, start + bytes));
      }
    }
  }

  private check(code: number): void {
    if (code !== 0) {
      const reason = this.sqlite.capi.sqlite3_errmsg(this.database);
      // Browsers only report that too little was written, whether room or permission is missing.
      const isDiskFailure = (code & 0xff) === INPUT_OUTPUT_FAILURE || (code & 0xff) === FULL;
      throw new SqliteError(
        isDiskFailure ? `The disk is full or refuses access (${reason})` : reason,
      );
    }
  }

  private heap(): Uint8Array {
    return this.sqlite.wasm.heap8u();
  }
}
