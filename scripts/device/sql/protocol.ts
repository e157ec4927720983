/** What crosses between the page and the thread that holds the database files. */

export type SqlValue = string | number | null;

export interface Statement {
  sql: string;
  values?: readonly SqlValue[];
  /** So many characters will be written next: a device without room for them refuses this already. */
  upcomingLength?: number;
}

/** What a batch of statements may do on a device that is full, or nearly so. */
export interface BatchOptions {
  /** Even a large batch is run without checking first whether there is room for it. */
  skipsRoomCheck?: boolean;
  /** If there is no room left, the batch may use the reserved storage, unless it is large. */
  mayUseReserve?: boolean;
}

/** A batch names each text once: thousands of rows share one INSERT. */
export interface PackedBatch extends BatchOptions {
  texts: string[];
  steps: number[];
  values: (readonly SqlValue[])[];
  upcomingLength: number;
}

export interface PackedResult {
  columns: string[];
  /** The cells of each row, as JSON. */
  rows: string;
  insertId: number;
  changes: number;
}

export type SqlCause =
  /** Another window of the app holds the files. */
  | 'locked'
  /** The browser has no place for files: an old one, a private window, or an address without https. */
  | 'absent'
  /** The system has taken the open files away, as phones do with an app that was put aside. */
  | 'lost'
  /** The device has no room left for the write. */
  | 'full'
  /** The file can't be read as a database. */
  | 'damaged'
  /** The database refused the statement. */
  | 'refused';

export interface SqlRequests {
  open: { args: [file: string]; answer: undefined };
  /** `doubtful`, on a second try: the results of the first, of which nobody knows whether its end still reached the file. */
  run: { args: [file: string, batch: PackedBatch, doubtful?: PackedResult[]]; answer: PackedResult[] };
  close: { args: [file: string]; answer: undefined };
  remove: { args: [file: string]; answer: undefined };
  names: { args: []; answer: string[] };
  /** Puts room by, for what must still be written on a full device. */
  reserve: { args: []; answer: undefined };
}

export interface SqlFailure {
  cause: SqlCause;
  message: string;
  /** Position of the refused statement in its batch. */
  step?: number;
  /** What all statements had answered, where only the end of their transaction failed. */
  results?: PackedResult[];
}

export class SqlError extends Error {
  override readonly name = 'SqlError';
  override readonly cause: SqlCause;
  readonly step: number | undefined;
  readonly results: PackedResult[] | undefined;
  constructor(failure: SqlFailure) {
    super(failure.message);
    this.cause = failure.cause;
    this.step = failure.step;
    this.results = failure.results;
  }
}
