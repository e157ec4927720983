/*
 * The rows that the session holds. The session names the columns it reads itself; the database floor, which knows
 * the tables, adds all the others to these types (scripts/database/sessionRows.ts).
 */

/** A row of the office's codes: a setting, a member of staff, a vehicle, a menu entry … */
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

const emptyColumns = new Proxy(
  {},
  { get: (target, key) => Reflect.get(target, key) ?? (typeof key === 'string' ? '' : undefined) },
);

/** A row that is empty in every column, so that nobody has to ask first whether there is a job, a user, a setting. */
export const blankRow = <T extends { tableID: number }>(columns: Partial<T> = {}): T =>
  Object.setPrototypeOf({ tableID: 0, ...columns }, emptyColumns);
