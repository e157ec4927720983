/*
 * The rows that the session has in memory. Only the columns that the session itself reads are listed here. The database
 * layer adds all other columns to these types, in `scripts/database/sessionRows.ts`.
 */

/** A row of the reference data: a setting, an employee, a vehicle, a menu entry and so on. */
export interface ReferenceRow {
  tableID: number;
  /** The server's key of the row. */
  rowid: string;
  /** What the code is, such as "Setting", "Menu", "Payemp" (an employee), "Furniture" or "Object". */
  ctype: string;
  /** The code itself, such as "JS". It identifies the row among those of the same type. */
  ccode: string;
  /** The name that the user reads, such as "Jo Smith". */
  cdesc: string;
  /** The value of a parameter. For a setting, what the user has chosen instead of the default (`ckeyaction`). */
  cvalue: string;
  /** Depends on the type: the default of a setting, the page of a menu entry, the action of a diary entry. */
  ckeyaction: string;
  /** The name or number that people use: "T7" for a vehicle, "Jo Smith" for crew, "20001A" for an object. */
  cnumber: string;
  /** The position in lists, such as "010". For a language, the number of its column: 2 stands for `Language.l2`. */
  csort: string;
  /** The branch to which the person, vehicle or location belongs, such as "HAL". */
  cbranch: string;
  /** The branches for which the code is meant. If empty, all. */
  cbranches: string;
  /** The types of jobs for which the code is meant, such as "DOM,OFF". If empty, all. */
  cdomtypes: string;
  /** The types of jobs for which the code is not meant. */
  cextypes: string;
  /** For a type of jobs: "F" for fine art, "C" for the assets of corporate clients. */
  ccorporate: string;
  /** The length, in the company's unit. */
  cdepth: string;
  /** The width, in the company's unit. */
  cwidth: string;
  /** The height, in the company's unit. */
  cheight: string;
  /** The employee's language, such as "German". */
  clanguage: string;
}

export interface JobRow {
  tableID: number;
  /** The number of the job, such as "R10234". A new job has a temporary number until the server gives it one. */
  rnumber: string;
  rpid?: string;
  /** The customer's last name, or the name of a company. */
  rlast: string;
  /** The code of the type of job, such as "DOM" (household). */
  rtype: string;
  /** The code of the job's branch, such as "HAL". */
  rbrch: string;
}

export interface DiaryEntryRow {
  tableID: number;
  /** The server's key of the entry. An entry from this device has a temporary ID, which begins with "-". */
  ddid: string;
  /** The number of the job, such as "R10234". */
  rpidnumber: string;
  /** The name of the action, such as "Pack and uplift". */
  dddesc: string;
}

const emptyColumns = new Proxy(
  {},
  { get: (target, key) => Reflect.get(target, key) ?? (typeof key === 'string' ? '' : undefined) },
);

/** All other columns are empty texts, so that callers can read a missing job, user or setting without a check. */
export const blankRow = <T extends { tableID: number }>(columns: Partial<T> = {}): T =>
  Object.setPrototypeOf({ tableID: 0, ...columns }, emptyColumns);
