/*
 * Parts of SQL that many statements of this folder need. The change log is the table `Sync`. Each of its entries has
 * the table (`stable`), the row ID (`sid`) and the job (`sfk`) of a changed row, and what was done to it (`sstatus`).
 */

/** Selects the values of a list. The whole list is passed to the statement as one parameter, a JSON text. */
export const SELECT_JSON_VALUES = '(SELECT value FROM json_each(?))';

/** Selects the IDs of all rows of a table that are in the change log. The name of the table is a parameter. */
export const SELECT_CHANGED_ROW_IDS = 'SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ?';

export const STATUS_IS_ADDED = "sstatus = 'A'";
export const STATUS_IS_MODIFIED = "sstatus = 'M'";
export const STATUS_IS_DELETED = "sstatus = 'D'";
export const STATUS_IS_NOT_DELETED = "sstatus != 'D'";
