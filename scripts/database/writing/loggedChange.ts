import type { Statement } from '#device/sql/sql';
import type { Sync, Taken } from '../rows';

/*
 * The change log (table `Sync`) has an entry for everything that was done to a row and that the office doesn't have
 * yet. Its columns have short names, and some of them hold several things at once. So the synchronisation reads an
 * entry as a `Change`, and only SQL uses the names of the columns.
 */

/**
 * How a column got its value, if the user didn't just enter it: they have counted it up or down, the app has filled it
 * in because nobody had entered anything, the app has written it by itself, or it was gathered from several rows.
 */
export type ValueOrigin = 'counted' | 'filled' | 'unasked' | 'gathered';

/** By column. A column that was simply entered is missing. */
export type ValueOrigins = Readonly<Record<string, ValueOrigin | undefined>>;

/** The letters by which the change log and the office name what was done to a row. */
export const statusLetters = { added: 'A', changed: 'M', deleted: 'D' } as const;

type ChangeStatus = keyof typeof statusLetters;

/** Something that was done to a row. A row that was changed several times has several changes. */
export interface Change {
  /** The row ID of the entry itself. Later changes have higher IDs. */
  changeId: number;
  table: string;
  /** The row ID of the changed row, as a text. */
  rowId: string;
  /** The number of the job, or the key of a day, such as "2026-03-01" or "2026-03-01-1". Is empty for any other row. */
  job: string;
  status: ChangeStatus;
  /** The columns that were changed. Is empty for "added" and "deleted", and if all columns have to be sent. */
  columns: readonly string[];
  /** The keys of a deleted row, or what was first sent of a new row that the office may therefore have already. */
  loggedRow?: Readonly<Record<string, unknown>>;
  /** The office's time when the change was last sent. Is empty if it wasn't sent, or if the office has refused it. */
  sentAt: string;
}

/** A change of some columns, with everything that is needed to merge it with the changes of colleagues. */
export interface MergeableChange extends Change {
  /**
   * The values that the office had in each changed column, as far as this device knows: first the one from before the
   * change, then those that were sent without a reply.
   */
  possibleServerValues: Readonly<Record<string, readonly string[] | undefined>>;
  valueOrigins: ValueOrigins;
  /** What the row had in `lastupdated` when the change was sent. */
  sentRowTimestamp?: string;
  /**
   * The `lastupdated` of the office's row in which this change was missing. The change is then sent again, but only
   * once because of the same row.
   */
  overwritingRowTimestamp?: string;
}

/** Reads an entry of the change log. */
export function parseChange(
  entry: Pick<Sync, 'tableID' | 'stable' | 'sid' | 'sfk' | 'sstatus' | 'sdata' | 'lastupdated'>,
): Change {
  const { sstatus, sdata } = entry;
  const change = {
    changeId: entry.tableID,
    table: entry.stable,
    rowId: entry.sid,
    job: entry.sfk,
    sentAt: entry.lastupdated,
  };
  if (sstatus === statusLetters.changed)
    return { ...change, status: 'changed', columns: sdata ? sdata.split(',') : [] };
  const status = sstatus === statusLetters.added ? 'added' : 'deleted';
  return { ...change, status, columns: [], loggedRow: sdata ? JSON.parse(sdata) : undefined };
}

/** The name under which the column `sbefore` keeps `sentRowTimestamp`, beside the names of the changed columns. */
export const SENT_ROW_TIMESTAMP = 'stamped';

/** The name under which the column `sbefore` keeps `overwrittenBy`. */
const OVERWRITTEN_BY = 'answered';

/** Reads a change of some columns: from the change log, or from the table `Taken` if the office has acknowledged it. */
export function parseMergeableChange(entry: Taken): MergeableChange {
  const storedValues = Object.entries<unknown>(JSON.parse(entry.sbefore || '{}'));
  // Each name has a single value or a list of values, and null stands for an unknown one.
  const valuesByName = storedValues.map(([name, stored]) => [name, [stored].flat().filter((value) => value !== null)]);
  const {
    [SENT_ROW_TIMESTAMP]: sentRowTimestamps,
    [OVERWRITTEN_BY]: timestampsOfOverwritingRow,
    ...officeValues
  }: Record<string, string[] | undefined> = Object.fromEntries(valuesByName);
  return {
    ...parseChange({ ...entry, sstatus: statusLetters.changed }),
    possibleServerValues: officeValues,
    valueOrigins: JSON.parse(entry.skinds || '{}'),
    sentRowTimestamp: sentRowTimestamps?.[0],
    overwritingRowTimestamp: timestampsOfOverwritingRow?.[0],
  };
}

/** Serializes values for the change log, which has an empty text if there are none. */
function serializeValues(values: object): string {
  const json = JSON.stringify(values);
  return json === '{}' ? '' : json;
}

/** Prepares the statement that adds a change to the log, so that it is sent again. */
export function prepareChangeInsert(change: MergeableChange): Statement {
  const { table, rowId, job, columns, possibleServerValues, valueOrigins, sentRowTimestamp, overwritingRowTimestamp } =
    change;
  const valuesBefore = serializeValues({
    ...possibleServerValues,
    [SENT_ROW_TIMESTAMP]: sentRowTimestamp,
    [OVERWRITTEN_BY]: overwritingRowTimestamp === undefined ? undefined : [overwritingRowTimestamp],
  });
  return {
    sql: "INSERT INTO Sync (stable, sid, sfk, sstatus, sdata, skinds, sbefore) VALUES (?, ?, ?, 'M', ?, ?, ?)",
    values: [table, rowId, job, columns.join(), serializeValues(valueOrigins), valuesBefore],
  };
}

/** Whether a change is a job that was created on this device. */
export const isNewJob = ({ table, status }: Change): boolean => table === 'Removal' && status === 'added';

/** Returns the table and the row ID of the changed row, such as "Remcost/12". */
export const changedRowKeyOf = ({ table, rowId }: Pick<Change, 'table' | 'rowId'>): string => `${table}/${rowId}`;
