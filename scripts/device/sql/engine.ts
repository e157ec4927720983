import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { createBinder } from './binder';
import type { PackedBatch, PackedResult, SqlCause, SqlFailure, SqlRequests, SqlValue } from './protocol';
import { SqlError } from './protocol';

/** Where the files come from: the private file system in a worker, memory in tests. */
interface FileStore {
  open(file: string): Database | Promise<Database>;
  remove(file: string): void;
  names(): string[];
  /** The browser's own error behind the last failure, of which SQLite tells only that there was one. */
  lastError?(): unknown;
  /** Room that was put by for a device that is full. */
  reserve?: SpaceReserve;
}

export interface SpaceReserve {
  /** As much of it as there still is. */
  take(): Promise<void>;
  release(): Promise<void>;
  /** Whether the device has so many bytes to give beside it. */
  isFree(size: number): Promise<boolean>;
}

export type SqlHandlers = {
  [K in keyof SqlRequests]: (...args: SqlRequests[K]['args']) => Promise<SqlRequests[K]['answer']>;
};

/** What browsers call the troubles with open files. */
const fileCauses: Record<string, SqlCause | undefined> = {
  InvalidStateError: 'lost',
  QuotaExceededError: 'full',
};

const KEPT_STATEMENTS = 200;

/** A file from the office, of this many characters and more, would eat up the reserve. */
const SMALL = 200_000;

/** Each write asks: no list is made for it. */
function lengthOf({ values, upcomingLength }: PackedBatch): number {
  let length = upcomingLength;
  for (const row of values) for (const value of row ?? []) if (typeof value === 'string') length += value.length;
  return length;
}

/** Browsers give a growing file twice the room it had, and from this size on always as much again. */
const LARGEST_STEP = 134_217_728;
const roomFor = (size: number): number =>
  size > LARGEST_STEP ? Math.ceil(size / LARGEST_STEP) * LARGEST_STEP : 2 ** Math.ceil(Math.log2(size));

/** For all the small things that are still entered once there is no room for a photo. */
const SPARE = 1_048_576;

interface OpenFile {
  db: Database;
  /** Preparing an INSERT with 60 columns costs more than running it, so recent ones are kept. */
  statements: Map<string, Kept>;
}

interface Kept {
  statement: PreparedStatement;
  columns: string[];
  /** Answers all rows as one text. */
  isWhole?: boolean;
}

export function createEngine(sqlite3: Sqlite3Static, store: FileStore): SqlHandlers {
  const files = new Map<string, OpenFile>();
  const { capi } = sqlite3;

  const causes = new Map<number, SqlCause>([
    [capi.SQLITE_FULL, 'full'],
    [capi.SQLITE_IOERR, 'lost'],
    [capi.SQLITE_CORRUPT, 'damaged'],
    [capi.SQLITE_NOTADB, 'damaged'],
    [capi.SQLITE_BUSY, 'locked'],
    [capi.SQLITE_LOCKED, 'locked'],
    [capi.SQLITE_CANTOPEN, 'locked'],
  ]);

  function causeOf(error: unknown): SqlCause {
    const { resultCode = 0 } = error as { resultCode?: number };
    // The low byte is the kind, the rest says more about it.
    const kind = resultCode & 0xff;
    const isOfFiles = kind === capi.SQLITE_IOERR || kind === capi.SQLITE_CANTOPEN;
    const { name = '' } = ((isOfFiles && store.lastError?.()) || error) as { name?: string };
    // The library's own error: only a part could be written.
    if (kind === capi.SQLITE_IOERR && name === 'Error') return 'full';
    return fileCauses[name] ?? causes.get(resultCode) ?? causes.get(kind) ?? 'refused';
  }

  function failure(error: unknown, more: Partial<SqlFailure> = {}): SqlError {
    if (error instanceof SqlError) return error;
    const message = error instanceof Error ? error.message : String(error);
    return new SqlError({ cause: causeOf(error), message, ...more });
  }

  /** SQLite writes the rows of a SELECT into one text itself: fetched cell by cell, they take several times as long. */
  function prepare({ db }: OpenFile, sql: string): Kept {
    const plain = db.prepare(sql);
    const columns = plain.columnCount ? plain.getColumnNames([]) : [];
    if (!columns.length || !/^\s*SELECT/i.test(sql)) return { statement: plain, columns };
    plain.finalize();
    const cells = columns.map((_, place) => `c${place}`).join();
    const whole = `WITH found(${cells}) AS (${sql}) SELECT json_group_array(json_array(${cells})) FROM found`;
    return { statement: db.prepare(whole), columns, isWhole: true };
  }

  function forget(file: OpenFile, sql: string): void {
    file.statements.get(sql)?.statement.finalize();
    file.statements.delete(sql);
  }

  function prepared(file: OpenFile, sql: string): Kept {
    const kept = file.statements.get(sql) ?? prepare(file, sql);
    const [oldest = ''] = file.statements.keys();
    if (!file.statements.delete(sql) && file.statements.size >= KEPT_STATEMENTS) forget(file, oldest);
    file.statements.set(sql, kept);
    return kept;
  }

  const bind = createBinder(sqlite3);

  function step(
    file: OpenFile,
    { statement, columns, isWhole }: Kept,
    values: readonly SqlValue[] | undefined,
  ): PackedResult {
    try {
      if (values) bind(statement, values);
      const rows: unknown[] = [];
      while (statement.step()) rows.push(isWhole ? statement.get(0) : statement.get([]));
      if (columns.length)
        return { columns, rows: isWhole ? String(rows[0]) : JSON.stringify(rows), insertId: 0, changes: 0 };
      const insertId = Number(capi.sqlite3_last_insert_rowid(file.db));
      return { columns, rows: '[]', insertId, changes: file.db.changes() };
    } finally {
      statement.reset(true);
    }
  }

  function runAll(file: OpenFile, { texts, steps, values }: PackedBatch): PackedResult[] {
    const results: PackedResult[] = [];
    try {
      file.db.exec('BEGIN IMMEDIATE');
      for (let i = 0; i < steps.length; i++) {
        const sql = texts[steps[i] as number] as string;
        results.push(step(file, prepared(file, sql), values[i]));
        // What was prepared before knows nothing of a new column.
        if (/^\s*ALTER/i.test(sql)) for (const other of [...file.statements.keys()]) forget(file, other);
      }
      file.db.exec('COMMIT');
    } catch (error) {
      const isWhole = results.length === steps.length;
      const named = failure(error, { step: results.length, results: isWhole ? results : undefined });
      // SQLite ends the transaction on its own after some failures (a full disk, for one).
      if (named.cause !== 'lost' && !capi.sqlite3_get_autocommit(file.db)) file.db.exec('ROLLBACK');
      throw named;
    }
    return results;
  }

  /**
   * Whether a transaction reached the file although its end had failed: then its last new row is there. A row id that
   * was used once never names another row.
   */
  function isStored(file: OpenFile, { texts, steps }: PackedBatch, results: PackedResult[]): boolean {
    for (let i = steps.length - 1; i >= 0; i--) {
      const [, table] = /^\s*INSERT INTO (\w+)/i.exec(texts[steps[i] as number] as string) ?? [];
      if (!table || !results[i]?.changes) continue;
      return file.db.selectValue(`SELECT 1 FROM ${table} WHERE rowid = ?`, [results[i]?.insertId ?? 0]) === 1;
    }
    return false;
  }

  /**
   * Whether the database itself can take in what is large. The log may well have room for it, but could never be emptied
   * again: then nothing could be noted any more, not even that a photo was sent.
   */
  async function hasRoom({ db }: OpenFile, batch: PackedBatch): Promise<boolean> {
    const length = lengthOf(batch);
    if (!store.reserve || length < SMALL || batch.skipsRoomCheck) return true;
    const bytes = (pages: string) =>
      Number(db.selectValue(`PRAGMA ${pages}`)) * Number(db.selectValue('PRAGMA page_size'));
    const size = bytes('page_count');
    const needed = size - bytes('freelist_count') + length + SPARE;
    return needed <= size || store.reserve.isFree(roomFor(needed) - size);
  }

  /** Moves what the log holds into the database, so that it begins anew: on a full device, this is room to write in. */
  function emptyLog({ db }: OpenFile): boolean {
    try {
      return db.selectValue('PRAGMA wal_checkpoint(RESTART)') === 0;
    } catch {
      return false;
    }
  }

  /** Files that were opened again a moment ago refuse a write only for want of room; not every browser says so. */
  const isFull = ({ cause }: SqlError, isSecondTry: boolean): boolean =>
    cause === 'full' || (isSecondTry && cause === 'lost');

  /** Answers nothing when there is no room for it, whatever is moved. */
  async function runOnFull(file: OpenFile, batch: PackedBatch): Promise<PackedResult[] | undefined> {
    const retry = (isCertain: boolean) => {
      try {
        if (!capi.sqlite3_get_autocommit(file.db)) file.db.exec('ROLLBACK');
        return emptyLog(file) || isCertain ? runAll(file, batch) : undefined;
      } catch (error) {
        if (!isFull(error as SqlError, true)) throw error;
        return undefined;
      }
    };
    const results = retry(false);
    const mayUseReserve = batch.mayUseReserve && lengthOf(batch) < SMALL;
    if (results || !store.reserve || !mayUseReserve) return results;
    await store.reserve.release();
    try {
      return retry(true);
    } finally {
      await store.reserve.take();
    }
  }

  function close(name: string): void {
    const file = files.get(name);
    if (!file) return;
    for (const { statement } of file.statements.values()) statement.finalize();
    files.delete(name);
    file.db.close();
  }

  async function open(name: string): Promise<void> {
    if (files.has(name)) return;
    try {
      const db = await store.open(name);
      files.set(name, { db, statements: new Map() });
      db.exec('SELECT count(*) FROM sqlite_master');
    } catch (error) {
      const named = failure(error);
      if (named.cause !== 'lost') close(name);
      throw named;
    }
  }

  /** A new thread opens again what was open in the one before, but nothing that was deleted. */
  async function opened(name: string): Promise<OpenFile> {
    if (!files.has(name) && store.names().includes(name)) await open(name);
    const file = files.get(name);
    if (!file) throw new SqlError({ cause: 'refused', message: `database ${name} is not open` });
    return file;
  }

  /** Whatever it was that failed, the app hears whether the files are gone: then another thread opens them. */
  const telling =
    <A extends unknown[], R>(work: (...args: A) => Promise<R>) =>
    (...args: A): Promise<R> =>
      work(...args).catch((error) => {
        throw failure(error);
      });

  return {
    open: telling(async (name) => {
      await open(name);
      return undefined;
    }),
    run: telling(async (name, batch, doubtful) => {
      const file = await opened(name);
      if (doubtful && isStored(file, batch, doubtful)) return doubtful;
      if (!(await hasRoom(file, batch)))
        throw new SqlError({ cause: 'full', message: 'no room for the database to grow' });
      try {
        return runAll(file, batch);
      } catch (error) {
        const results = isFull(error as SqlError, !!doubtful) && (await runOnFull(file, batch));
        if (!results) throw error;
        return results;
      }
    }),
    close: telling(async (name) => {
      close(name);
      return undefined;
    }),
    remove: telling(async (name) => {
      close(name);
      store.remove(name);
      return undefined;
    }),
    async names() {
      return store.names();
    },
    async reserve() {
      await store.reserve?.take();
      return undefined;
    },
  };
}
