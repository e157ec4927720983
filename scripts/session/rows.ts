/*
 * The rows that the session has in memory. Only the columns that the session itself reads are listed here. The database
 * layer adds all other columns to these types, in `scripts/database/sessionRows.ts`.
 */

/** A code of the office: a setting, an employee, a vehicle, a menu entry and so on. */
export interface CodeRow {
  tableID: number;
  rowid: string;
  ctype: string;
  ccode: string;
  cdesc: string;
  cvalue: string;
  ckeyaction: string;
  cnumber: string;
  csort: string;
  cbranch: string;
  cbranches: string;
  cdomtypes: string;
  cextypes: string;
  ccorporate: string;
  cdepth: string;
  cwidth: string;
  cheight: string;
  clanguage: string;
}

export interface RemovalRow {
  tableID: number;
  rnumber: string;
  rpid?: string;
  rlast: string;
  rtype: string;
  rbrch: string;
}

export interface DiaryRow {
  tableID: number;
  ddid: string;
  rpidnumber: string;
  dddesc: string;
}

/** An object in which each property is an empty text. */
const emptyColumns = new Proxy(
  {},
  { get: (target, key) => Reflect.get(target, key) ?? (typeof key === 'string' ? '' : undefined) },
);

/**
 * Returns a row with the given columns. All other columns are empty texts. It stands for a missing job, user or
 * setting, so that callers can read its columns without checking whether it exists.
 */
export const blankRow = <T extends { tableID: number }>(columns: Partial<T> = {}): T =>
  Object.setPrototypeOf({ tableID: 0, ...columns }, emptyColumns);
