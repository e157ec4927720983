/*
 * The page can't open database files by itself. A worker does that. These are the requests that the page sends to the
 * worker, and what comes back.
 *
 * Phones close the files of an app in the background. A request then fails with the cause `lost`, and a new worker
 * tries it once more:
 *
 * - If a statement has failed, nothing was stored. The second try runs the whole batch again.
 * - If only the end of the transaction has failed, nobody knows whether it was stored. So the second try first looks
 *   for the last row that the batch has inserted.
 * - If the second try fails in the same way, the device is full. Some browsers don't report this directly.
 */

export type SqlValue = string | number | null;

export interface Statement {
  sql: string;
  values?: readonly SqlValue[];
  /**
   * The number of characters that have to be stored later because of this statement. For example, the draft of a report
   * leads to a PDF with photos. If the device has no room for them, the statement already fails.
   */
  upcomingLength?: number;
}

export interface BatchOptions {
  /** Only large batches are checked at all. */
  skipsRoomCheck?: boolean;
  /** If there is no room left, the batch may use the reserved storage, unless it is large. */
  mayUseReserve?: boolean;
}

/** The statements of a transaction. Thousands of them may have the same SQL, which is only sent once. */
export interface PackedBatch extends BatchOptions {
  sqlTexts: string[];
  /** For each statement, the index of its SQL in `sqlTexts`. */
  sqlIndexes: number[];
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
  /** The system has closed the files. */
  | 'lost'
  | 'full'
  /** The file can't be read as a database. */
  | 'damaged'
  /** Any other error. Usually, the database has refused the statement. */
  | 'refused';

export interface SqlRequests {
  open: { args: [file: string]; result: undefined };
  /** Only the second try has `firstResults`. The list is empty if a statement of the first try has failed. */
  run: { args: [file: string, batch: PackedBatch, firstResults?: PackedResult[]]; result: PackedResult[] };
  close: { args: [file: string]; result: undefined };
  remove: { args: [file: string]; result: undefined };
  names: { args: []; result: string[] };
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

export class SqlError extends Error {
  override readonly name = 'SqlError';
  override readonly cause: SqlCause;
  readonly statementIndex: number | undefined;
  readonly results: PackedResult[] | undefined;
  constructor(failure: SqlFailure) {
    super(failure.message);
    this.cause = failure.cause;
    this.statementIndex = failure.statementIndex;
    this.results = failure.results;
  }
}
