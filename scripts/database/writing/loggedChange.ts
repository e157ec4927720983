import type { Statement } from '#device/sql/sql';
import type { AcknowledgedEntry, ChangeLogEntry } from '../rows';

/*
 * The change log (table `Sync`) has an entry for everything that was done to a row and that the server hasn't
 * acknowledged yet. Its columns have short names, and some of them hold several things at once. So the synchronisation
 * reads an entry as a `Change`, and only SQL uses the names of the columns.
 */

/** How a column got its value, if the user didn't just enter it. The change log stores these words. */
export const VALUE_ORIGINS = {
  /** The user has incremented or decremented the number, and not typed it. */
  incremented: 'counted',
  /** The app has filled in the column, because nobody had entered anything. */
  filledIn: 'filled',
  automatic: 'unasked',
  /** The value was combined from several duplicate rows. */
  combined: 'gathered',
} as const;

export type ValueOrigin = (typeof VALUE_ORIGINS)[keyof typeof VALUE_ORIGINS];

/** By column. A column that the user has simply entered is missing. */
export type ValueOrigins = Readonly<Record<string, ValueOrigin | undefined>>;

export const statusLetters = { added: 'A', changed: 'M', deleted: 'D' } as const;

type ChangeStatus = keyof typeof statusLetters;

/** Something that was done to a row. A row that was changed several times has several changes. */
export interface Change {
  /** Later changes have higher IDs. */
  changeId: number;
  table: string;
  rowId: string;
  /** The number of the job, or the key of a day, such as "2026-03-01" or "2026-03-01-1". Is empty for any other row. */
  job: string;
  status: ChangeStatus;
  /** The columns that were changed. Is empty for "added" and "deleted", and if all columns have to be sent. */
  columns: readonly string[];
  /**
   * For a deleted row, its keys. For a new row that was sent without a reply, the contents that were sent, because the
   * server may have stored them.
   */
  rowSnapshot?: Readonly<Record<string, unknown>>;
  /**
   * Is empty if the change wasn't sent, or if the server has refused it. Otherwise it is the time of the last reply
   * that the device had received when it sent the change. For example, if the last reply came at 8:00 and the change
   * was sent at 11:00, it is 8:00. Deletions, and entries that only send a whole row again, never get a time.
   *
   * For an acknowledged change (table `Taken`), it is the time of the acknowledgement.
   */
  sentAt: string;
}

/** A change of some columns, with everything that is needed to merge it with the changes of colleagues. */
export interface MergeableChange extends Change {
  /**
   * The values that the server may have in each changed column: first the one from before the change, then those that
   * were sent without a reply.
   */
  possibleServerValues: Readonly<Record<string, readonly string[] | undefined>>;
  valueOrigins: ValueOrigins;
  /** The timestamp (`lastupdated`) that the row had when the change was sent. */
  sentRowTimestamp?: string;
  /**
   * The timestamp (`lastupdated`) of the server's row in which this change was missing. The change is then sent again,
   * but only once because of the same row.
   */
  overwritingRowTimestamp?: string;
}

export const baseValueOf = (serverValues: readonly string[] = []): string | undefined => serverValues[0];

/** If no value was sent without a reply, returns the one from before the change. */
export const lastSentValueOf = (serverValues: readonly string[] = []): string | undefined => serverValues.at(-1);

export function parseChange(
  entry: Pick<ChangeLogEntry, 'tableID' | 'stable' | 'sid' | 'sfk' | 'sstatus' | 'sdata' | 'lastupdated'>,
): Change {
  const { sstatus: statusLetter, sdata: details } = entry;
  const change = {
    changeId: entry.tableID,
    table: entry.stable,
    rowId: entry.sid,
    job: entry.sfk,
    sentAt: entry.lastupdated,
  };
  // The details of a changed row are the changed columns, such as "rcdesc,rcroom". Those of other rows are JSON.
  if (statusLetter === statusLetters.changed)
    return { ...change, status: 'changed', columns: details ? details.split(',') : [] };
  const status = statusLetter === statusLetters.added ? 'added' : 'deleted';
  return { ...change, status, columns: [], rowSnapshot: details ? JSON.parse(details) : undefined };
}

/** The name under which the column `sbefore` keeps `sentRowTimestamp`, beside the names of the changed columns. */
export const SENT_ROW_TIMESTAMP = 'stamped';

/** The name under which the column `sbefore` keeps `overwritingRowTimestamp`. */
const OVERWRITING_ROW_TIMESTAMP = 'answered';

/** Reads an entry of the change log, or of the table `Taken` if the server has acknowledged the change. */
export function parseMergeableChange(entry: AcknowledgedEntry): MergeableChange {
  const { sbefore: serverValuesJson, skinds: valueOriginsJson } = entry;
  const storedValues = Object.entries<unknown>(JSON.parse(serverValuesJson || '{}'));
  // Each name has a single value or a list of values, and null stands for an unknown value.
  const valuesByName = storedValues.map(([name, stored]) => [name, [stored].flat().filter((value) => value !== null)]);
  const {
    [SENT_ROW_TIMESTAMP]: sentRowTimestamps,
    [OVERWRITING_ROW_TIMESTAMP]: overwritingRowTimestamps,
    ...possibleServerValues
  }: Record<string, string[] | undefined> = Object.fromEntries(valuesByName);
  return {
    ...parseChange({ ...entry, sstatus: statusLetters.changed }),
    possibleServerValues,
    valueOrigins: JSON.parse(valueOriginsJson || '{}'),
    sentRowTimestamp: sentRowTimestamps?.[0],
    overwritingRowTimestamp: overwritingRowTimestamps?.[0],
  };
}

function serializeValues(values: object): string {
  const json = JSON.stringify(values);
  return json === '{}' ? '' : json;
}

/** Adds an existing change to the change log once more, so that it is sent again. */
export function prepareChangeInsert(change: MergeableChange): Statement {
  const { table, rowId, job, columns, possibleServerValues, valueOrigins, sentRowTimestamp, overwritingRowTimestamp } =
    change;
  const serverValues = serializeValues({
    ...possibleServerValues,
    [SENT_ROW_TIMESTAMP]: sentRowTimestamp,
    [OVERWRITING_ROW_TIMESTAMP]: overwritingRowTimestamp === undefined ? undefined : [overwritingRowTimestamp],
  });
  return {
    sql: "INSERT INTO Sync (stable, sid, sfk, sstatus, sdata, skinds, sbefore) VALUES (?, ?, ?, 'M', ?, ?, ?)",
    values: [table, rowId, job, columns.join(), serializeValues(valueOrigins), serverValues],
  };
}

export const isNewJob = ({ table, status }: Change): boolean => table === 'Removal' && status === 'added';

/** Returns "Remcost/12", for example. */
export const changedRowKeyOf = ({ table, rowId }: Pick<Change, 'table' | 'rowId'>): string => `${table}/${rowId}`;
