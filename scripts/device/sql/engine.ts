import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import type { PackedBatch, PackedResult, Requests, SqlCause, SqlValue } from './protocol';
import { SqlError } from './protocol';

/** Where the files come from: the private file system in a worker, memory in tests. */
export interface FileStore {
  open(file: string): Database | Promise<Database>;
  remove(file: string): void;
  names(): string[];
}

export type Handlers = { [K in keyof Requests]: (...args: Requests[K]['args']) => Promise<Requests[K]['answer']> };

/** What browsers call the troubles with their files. */
export const fileCauses: Record<string, SqlCause | undefined> = {
  NoModificationAllowedError: 'locked',
  InvalidStateError: 'locked',
  QuotaExceededError: 'full',
};

const KEPT_STATEMENTS = 200;

interface OpenFile {
  db: Database;
  /** Preparing an INSERT with 60 columns costs more than running it, so recent ones are kept. */
  statements: Map<string, PreparedStatement>;
}

export function createEngine(sqlite3: Sqlite3Static, store: FileStore): Handlers {
  const files = new Map<string, OpenFile>();
  const { capi } = sqlite3;

  const causes = new Map<number, SqlCause>([
    [capi.SQLITE_FULL, 'full'],
    // The browser's files give no other reason when a write has failed for want of room.
    [capi.SQLITE_IOERR, 'full'],
    [capi.SQLITE_CORRUPT, 'damaged'],
    [capi.SQLITE_NOTADB, 'damaged'],
    [capi.SQLITE_BUSY, 'locked'],
    [capi.SQLITE_LOCKED, 'locked'],
    [capi.SQLITE_CANTOPEN, 'locked'],
  ]);

  function causeOf(error: unknown): SqlCause {
    const { name = '', resultCode = 0 } = error as { name?: string; resultCode?: number };
    // The low byte is the kind, the rest says more about it.
    return fileCauses[name] ?? causes.get(resultCode) ?? causes.get(resultCode & 0xff) ?? 'refused';
  }

  function failure(error: unknown, step?: number): SqlError {
    if (error instanceof SqlError) return error;
    return new SqlError({
      cause: causeOf(error),
      message: error instanceof Error ? error.message : String(error),
      step,
    });
  }

  function prepared(file: OpenFile, sql: string): PreparedStatement {
    let statement = file.statements.get(sql);
    if (statement) {
      file.statements.delete(sql);
    } else {
      statement = file.db.prepare(sql);
      const [oldest] = file.statements.keys();
      if (oldest !== undefined && file.statements.size >= KEPT_STATEMENTS) {
        file.statements.get(oldest)?.finalize();
        file.statements.delete(oldest);
      }
    }
    file.statements.set(sql, statement);
    return statement;
  }

  const {
    sqlite3_column_type: typeOf,
    sqlite3_column_bytes: sizeOf,
    sqlite3_column_text: textOf,
  } = sqlite3.wasm.exports;
  const utf8 = new TextDecoder('utf-8', { ignoreBOM: true });

  /**
   * Most columns of most rows are blank: to fetch and hand over each of them would take most of the time. The other
   * texts are read where they lie, for the package's checks around each cell cost more than the cell.
   */
  function rowOf(statement: PreparedStatement, width: number): SqlValue[] {
    const { pointer } = statement;
    const row: SqlValue[] = [];
    for (let i = 0; i < width; i++) {
      if (typeOf(pointer, i) !== capi.SQLITE_TEXT) row.push(i, statement.get(i) as SqlValue);
      else if (sizeOf(pointer, i)) {
        const start = textOf(pointer, i);
        row.push(i, utf8.decode(sqlite3.wasm.heap8u().subarray(start, start + sizeOf(pointer, i))));
      }
    }
    return row;
  }

  function step(file: OpenFile, statement: PreparedStatement, values: readonly SqlValue[] | undefined): PackedResult {
    try {
      if (values?.length) statement.bind(values as SqlValue[]);
      const rows: SqlValue[][] = [];
      // The first step may learn of a column that the table got since the statement was prepared.
      for (let width = 0; statement.step(); rows.push(rowOf(statement, width))) width ||= statement.columnCount;
      if (statement.columnCount > 0) {
        return { columns: statement.getColumnNames([]), rows, insertId: 0, changes: 0 };
      }
      return {
        columns: [],
        rows,
        insertId: Number(capi.sqlite3_last_insert_rowid(file.db)),
        changes: file.db.changes(),
      };
    } finally {
      statement.reset(true);
    }
  }

  function opened(name: string): OpenFile {
    const file = files.get(name);
    if (!file) throw new SqlError({ cause: 'refused', message: `database ${name} is not open` });
    return file;
  }

  function runAll(file: OpenFile, { texts, steps, values }: PackedBatch): PackedResult[] {
    const results: PackedResult[] = [];
    file.db.exec('BEGIN IMMEDIATE');
    try {
      for (let i = 0; i < steps.length; i++) {
        results.push(step(file, prepared(file, texts[steps[i] as number] as string), values[i]));
      }
      file.db.exec('COMMIT');
    } catch (error) {
      const named = failure(error, results.length);
      // SQLite ends the transaction on its own after some failures (a full disk, for one).
      if (!capi.sqlite3_get_autocommit(file.db)) file.db.exec('ROLLBACK');
      throw named;
    }
    return results;
  }

  function close(name: string): void {
    const file = files.get(name);
    if (!file) return;
    for (const statement of file.statements.values()) statement.finalize();
    files.delete(name);
    file.db.close();
  }

  return {
    async open(name) {
      if (files.has(name)) return undefined;
      try {
        const db = await store.open(name);
        files.set(name, { db, statements: new Map() });
        db.exec('SELECT count(*) FROM sqlite_master');
      } catch (error) {
        close(name);
        throw failure(error);
      }
      return undefined;
    },
    async run(name, batch) {
      return runAll(opened(name), batch);
    },
    async close(name) {
      close(name);
      return undefined;
    },
    async remove(name) {
      close(name);
      store.remove(name);
      return undefined;
    },
    async names() {
      return store.names();
    },
  };
}
