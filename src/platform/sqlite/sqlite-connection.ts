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
const TIMES_COMPILED_AGAIN = 5;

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
  sqlite3_stmt_status(statement: Pointer, counter: number, resets: number): number;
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

/** A text that equal statements share, so that it goes to the worker once for all of them. */
export interface SqlText {
  sql: string;
}

/** A statement with values that SQLite takes as they are. */
export interface BoundStatement {
  text: SqlText;
  parameters: SqlValue[];
}

/** What a statement gave: its rows, laid one after the other in `values`, and what it changed. */
export interface SqlOutcome {
  columns: string[];
  values: SqlValue[];
  lastInsertId: number;
  changes: number;
}

interface StatementColumns {
  names: string[];
  timesCompiledAgain: number;
}

/** A failure that SQLite reports, in its own words. */
export class SqliteError extends Error {
  override readonly name = 'SqliteError';
}

/** The disk is full or refuses access. */
export class DiskFailure extends SqliteError {}

/** The statement begins or ends a transaction, or can't be in one. */
export class OutsideTransaction extends SqliteError {}

const OUTSIDE_TRANSACTION =
  /^(?:[\s;]|--.*(?:\n|$)|\/\*[^]*?\*\/)*(?:BEGIN|COMMIT|END|ROLLBACK|SAVEPOINT|RELEASE|VACUUM)\b/i;

/** One open database. Statements are compiled once, and texts keep every character, null included. */
export class SqliteConnection {
  private readonly calls: Calls;
  private readonly kept = new Map<string, Pointer>();
  private readonly controls = new Map<string, Pointer>();
  private readonly columns = new Map<Pointer, StatementColumns>();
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

  /**
   * Runs a text of one statement, or of several when they take no values, and gives the last outcome.
   * Fails with `OutsideTransaction` for what concerns transactions.
   */
  execute(sql: string, parameters: SqlValue[]): SqlOutcome {
    const kept = this.kept.get(sql);
    if (kept) {
      // Moving it to the end makes the first one the longest unused.
      this.kept.delete(sql);
      this.kept.set(sql, kept);
      return this.runStatement(kept, parameters);
    }
    return this.compileAndRun(sql, parameters);
  }

  /** Runs a text that may have transactions of its own, as long as it ends them. */
  executeAlone(sql: string, parameters: SqlValue[]): SqlOutcome {
    try {
      const outcome = this.compileAndRun(sql, parameters, true);
      if (this.isInTransaction()) {
        throw new SqliteError('A transaction has to be given as a whole');
      }
      return outcome;
    } finally {
      if (this.isInTransaction()) {
        this.control('ROLLBACK');
      }
    }
  }

  /** Runs a statement that begins or ends a transaction, or a part of one. */
  control(sql: string): void {
    let statement = this.controls.get(sql);
    if (!statement) {
      statement = this.withText(sql, (start, end) => this.compile(start, end).statement);
      this.controls.set(sql, statement);
    }
    this.runStatement(statement, []);
  }

  isInTransaction(): boolean {
    return !this.calls.sqlite3_get_autocommit(this.database);
  }

  close(): void {
    [...this.kept.values(), ...this.controls.values()].forEach((each) => this.finalize(each));
    this.sqlite.wasm.dealloc(this.scratch);
    this.sqlite.wasm.dealloc(this.answers);
    this.handle.close();
  }

  private compileAndRun(
    sql: string,
    parameters: SqlValue[],
    mayControlTransactions = false,
  ): SqlOutcome {
    let outcome: SqlOutcome | null = null;
    this.withText(sql, (start, end) => {
      for (let position = start; position < end;) {
        const { statement, rest } = this.compile(position, end);
        if (!statement) {
          break;
        }
        const isOutside = OUTSIDE_TRANSACTION.test(this.readText(position, rest));
        const isWhole = !outcome && !isOutside && this.isBlank(rest, end);
        position = rest;
        try {
          if (isOutside && !mayControlTransactions) {
            throw new OutsideTransaction('A transaction has to be given as a whole');
          }
          if (!isWhole && parameters.length > 0) {
            throw new SqliteError('Values can only be given to a single statement');
          }
          outcome = this.runStatement(statement, parameters);
        } finally {
          if (isWhole) {
            this.keep(sql, statement);
          } else {
            this.finalize(statement);
          }
        }
      }
    });
    return outcome ?? { columns: [], values: [], lastInsertId: 0, changes: 0 };
  }

  /** Lays the text where SQLite finds it, as long as the work lasts. */
  private withText<Result>(sql: string, work: (start: Pointer, end: Pointer) => Result): Result {
    const text = this.encoder.encode(`${sql}\0`);
    const start = this.sqlite.wasm.alloc(text.length);
    this.heap().set(text, start);
    try {
      return work(start, start + text.length - 1);
    } finally {
      this.sqlite.wasm.dealloc(start);
    }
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
    return /^[\s;]*$/.test(this.readText(start, end));
  }

  private readText(start: Pointer, end: Pointer): string {
    return this.decoder.decode(this.heap().subarray(start, end));
  }

  private keep(sql: string, statement: Pointer): void {
    this.kept.set(sql, statement);
    if (this.kept.size > KEPT_STATEMENTS) {
      const [[longestUnused, unused]] = this.kept;
      this.finalize(unused);
      this.kept.delete(longestUnused);
    }
  }

  private finalize(statement: Pointer): void {
    this.calls.sqlite3_finalize(statement);
    this.columns.delete(statement);
  }

  private runStatement(statement: Pointer, parameters: SqlValue[]): SqlOutcome {
    const { calls } = this;
    const places = calls.sqlite3_bind_parameter_count(statement);
    if (places !== parameters.length) {
      throw new SqliteError(`The statement takes ${places} values, not ${parameters.length}`);
    }
    const changesBefore = calls.sqlite3_total_changes(this.database);
    let columns: string[] = [];
    const values: SqlValue[] = [];
    try {
      for (const [index, value] of parameters.entries()) {
        this.check(this.bind(statement, index + 1, value));
      }
      let code = calls.sqlite3_step(statement);
      columns = this.getColumns(statement);
      for (; code === ROW; code = calls.sqlite3_step(statement)) {
        for (let column = 0; column < columns.length; column++) {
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

  /** Their names, which only change when SQLite had to compile the statement again. */
  private getColumns(statement: Pointer): string[] {
    const { calls } = this;
    const timesCompiledAgain = calls.sqlite3_stmt_status(statement, TIMES_COMPILED_AGAIN, 0);
    const known = this.columns.get(statement);
    if (known?.timesCompiledAgain === timesCompiledAgain) {
      return known.names;
    }
    const names = Array.from(
      { length: calls.sqlite3_column_count(statement) },
      (_, column) => this.sqlite.wasm.cstrToJs(calls.sqlite3_column_name(statement, column)) ?? '',
    );
    this.columns.set(statement, { names, timesCompiledAgain });
    return names;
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
      case INTEGER: {
        const value = this.calls.sqlite3_column_double(statement, column);
        // A longer one would have other digits.
        return Number.isSafeInteger(value) ? value : this.readColumnText(statement, column);
      }
      case FLOAT:
        return this.calls.sqlite3_column_double(statement, column);
      default:
        return this.readColumnText(statement, column);
    }
  }

  private readColumnText(statement: Pointer, column: number): string {
    const start = this.calls.sqlite3_column_text(statement, column);
    if (!start) {
      throw new SqliteError('There is not enough memory to read a text');
    }
    return this.readText(start, start + this.calls.sqlite3_column_bytes(statement, column));
  }

  private check(code: number): void {
    if (code !== 0) {
      const reason = this.sqlite.capi.sqlite3_errmsg(this.database);
      // Browsers only report that too little was written, whether room or permission is missing.
      if ((code & 0xff) === INPUT_OUTPUT_FAILURE || (code & 0xff) === FULL) {
        throw new DiskFailure(`The disk is full or refuses access (${reason})`);
      }
      throw new SqliteError(reason);
    }
  }

  private heap(): Uint8Array {
    return this.sqlite.wasm.heap8u();
  }
}
