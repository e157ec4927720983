/*
 * The page can't open database files by itself. A worker does that. These are the requests that the page sends to the
 * worker, and what comes back.
 */

export type SqlValue = string | number | null;

export interface Statement {
  sql: string;
  values?: readonly SqlValue[];
  /**
   * The number of characters that will be stored later, because this is stored now. If the device has no room for them,
   * the statement already fails.
   */
  upcomingLength?: number;
}

/** What a batch of statements may do on a device that is full, or nearly so. */
export interface BatchOptions {
  /** Even a large batch is run without checking first whether there is room for it. */
  skipsRoomCheck?: boolean;
  /** If there is no room left, the batch may use the reserved storage, unless it is large. */
  mayUseReserve?: boolean;
}

/** The statements of a transaction. Thousands of them may have the same SQL, which is only sent once. */
export interface PackedBatch extends BatchOptions {
  sqlTexts: string[];
  /** For each statement, the index of its SQL in `sqlTexts`. */
  sqlIndexes: number[];
  /** For each statement, its values. */
  values: (readonly SqlValue[])[];
  upcomingLength: number;
}

export interface PackedResult {
  columns: string[];
  /** A JSON text with a list of values for each row. */
  rows: string;
  insertId: number;
  changes: number;
}

export type SqlCause =
  /** Another window of the app has opened the files. */
  | 'locked'
  /** The browser doesn't let the app store files: it is old, the window is private, or the address isn't https. */
  | 'absent'
  /** The system has closed the files, as phones do with an app in the background. */
  | 'lost'
  /** The device has no room left for the write. */
  | 'full'
  /** The file can't be read as a database. */
  | 'damaged'
  /** The database refused the statement. */
  | 'refused';

/** The requests to the worker: for each one its arguments, and the type of its result. */
export interface SqlRequests {
  open: { args: [file: string]; result: undefined };
  /**
   * `firstResults` is only there if the system has closed the files during the first try. If it isn't empty, only the
   * end of the transaction has failed. Then nobody knows whether the transaction was stored.
   */
  run: { args: [file: string, batch: PackedBatch, firstResults?: PackedResult[]]; result: PackedResult[] };
  close: { args: [file: string]; result: undefined };
  remove: { args: [file: string]; result: undefined };
  names: { args: []; result: string[] };
  /** Reserves storage for the most important writes on a full device. */
  reserve: { args: []; result: undefined };
}

export interface SqlFailure {
  cause: SqlCause;
  message: string;
  /** The index of the refused statement in its batch. */
  statementIndex?: number;
  /** The results of all statements, if only the end of their transaction has failed. */
  results?: PackedResult[];
}

/** An error of the database. Its `cause`, such as "full" or "locked", tells how the app can react. */
export class SqlError extends Error {
  override readonly name = 'SqlError';
  override readonly cause: SqlCause;
  readonly statementIndex: number | undefined;
  /** The results of all statements, if only the end of their transaction has failed. */
  readonly results: PackedResult[] | undefined;
  constructor(failure: SqlFailure) {
    super(failure.message);
    this.cause = failure.cause;
    this.statementIndex = failure.statementIndex;
    this.results = failure.results;
  }
}
