import { database } from '#database/database';
import { canRestoreDeletedRows, isUserEntered } from '#database/map/enteredColumns';
import type { Statement } from '#device/sql/sql';
import { isCheckColumn } from '#records/items/checks/checkColumns';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isSameValue, localTable, ServerKeyMap } from './keys';
import { SELECT_JSON_VALUES, STATUS_IS_DELETED } from './sqlParts';

/*
 * The user has deleted a row, and the server doesn't know that yet. Meanwhile, a colleague has entered something in the
 * same row. The colleague's work must not be lost. So when the server sends the row, it is restored on this device, and
 * its deletion is never sent.
 */

type Values = Readonly<Record<string, unknown>>;

/** A deletion that is pending in the change log. */
interface Deletion {
  /** The ID of its entry in the change log. */
  changeId: number;
  /** The row ID of the deleted row. */
  rowId: string;
  /** The values of the row when it was deleted. */
  deletedValues: Values;
  /** For the columns that were changed here before the deletion: the values that the server had, as far as is known. */
  serverValues: readonly Values[];
}

/** A pending deletion as it is stored in the change log. `keys` and `previousValues` are JSON. */
interface DeletionEntry {
  changeId: number;
  rowId: string;
  keys: string;
  previousValues: string;
}

/**
 * Returns the rows of a table that the user has deleted, as long as the server may not know of the deletion. They can
 * be found by the keys that the server has given them. Entries of the change log that are about to be removed
 * (`obsoleteChangeIds`) are left out, because the server has already acknowledged them.
 */
async function readPendingDeletions(
  { db }: SyncRun,
  serverTable: string,
  obsoleteChangeIds: readonly number[],
): Promise<ServerKeyMap<Deletion>> {
  // `Sync` is the change log.
  const entries = await database.qp<DeletionEntry>({
    query: `SELECT tableID AS changeId, sid AS rowId, sdata AS keys, sbefore AS previousValues FROM Sync
      WHERE stable = ? AND ${STATUS_IS_DELETED} AND sbefore != '' AND sdata != '' AND tableID NOT IN ${SELECT_JSON_VALUES}`,
    values: [localTable(serverTable), JSON.stringify(obsoleteChangeIds)],
    db,
  });
  const deletions = new ServerKeyMap<Deletion>(serverTable);
  for (const { changeId, rowId, keys, previousValues } of entries) {
    // The last element is the deleted row itself. The others are the server's values from changes that were made
    // before.
    const valuesList: Values[] = JSON.parse(previousValues);
    const deletedValues = valuesList.at(-1)!;
    deletions.add(JSON.parse(keys), { changeId, rowId, deletedValues, serverValues: valuesList.slice(0, -1) });
  }
  return deletions;
}

/** The columns of a material that the app calculates from the inventory. Nobody enters them. */
const calculatedMaterialColumns = ['rcdesc', 'rcest', 'rcact', 'rcdate'];

/**
 * Returns the columns in which a colleague has entered something that this device didn't know when the user deleted the
 * row. Values that the app calculates don't count.
 *
 * The results of inventory checks don't count either if the list of checks has changed, for example from
 * "Loading,Delivery" to "Delivery". The first check has its result in the first column, and so on. So the results may
 * only have moved to other columns.
 */
function findRemoteChanges(table: string, row: ReceivedRow, { deletedValues, serverValues }: Deletion): string[] {
  const isCalculatedMaterial = row.rcautocreate === 'Y'; // the app calculates its quantities from the inventory
  const calculatedColumns = isCalculatedMaterial ? calculatedMaterialColumns : [];
  const isKnownValue = (column: string) => {
    const knownValues = [deletedValues[column], ...serverValues.flatMap((values) => values[column] ?? [])];
    return knownValues.some((value) => isSameValue(row[column], value));
  };
  const changedColumns = Object.keys(row).filter(
    (column) => isUserEntered(table, column) && !calculatedColumns.includes(column) && !isKnownValue(column),
  );
  const hasNewCheckList = changedColumns.includes('rcmarktypeall'); // the column with the list of checks
  return hasNewCheckList ? changedColumns.filter((column) => !isCheckColumn(column)) : changedColumns;
}

/** The columns with the start, finish, breaks and hours of a crew member. */
const timeColumns = ['rcstart', 'rcfinish', 'rcbreaks', 'rcact'];

/**
 * Whether a colleague has only entered the same times for the whole crew of an appointment. Such a change doesn't
 * restore a crew member whom the user has deleted, because nobody has entered anything for this person alone.
 */
function isCrewWideTimeChange(
  row: ReceivedRow,
  changedColumns: readonly string[],
  receivedRows: readonly ReceivedRow[],
): boolean {
  const changedTime = ['rcfinish', 'rcstart'].find((column) => changedColumns.includes(column));
  if (!changedTime || !changedColumns.every((column) => timeColumns.includes(column))) return false;
  // `ddid` is the appointment to which a row with working hours belongs.
  const otherHours = receivedRows.filter((otherRow) => otherRow !== row && otherRow.ddid === row.ddid);
  return otherHours.some((otherRow) => otherRow[changedTime] === row[changedTime]);
}

export interface RestoredRow {
  tableID: number;
  /** The values of the row when it was deleted. */
  deletedValues: Values;
}

/** The lists to which `restoreChangedRows` adds its results. */
interface RestoreResults {
  /** The rows that come back, by local table. */
  restoredRows: Record<string, RestoredRow[]>;
  /** The IDs of the entries that are removed from the change log, because they are no longer pending. */
  obsoleteChangeIds: number[];
}

/** Takes a deletion back: the row is restored, and the deletion is never sent. */
function revokeDeletion(
  { restoredRows, obsoleteChangeIds }: RestoreResults,
  table: string,
  { changeId, rowId, deletedValues }: Deletion,
): void {
  obsoleteChangeIds.push(changeId);
  restoredRows[table] = [...(restoredRows[table] ?? []), { tableID: Number(rowId), deletedValues }];
}

/**
 * Restores rows that the user has deleted, if the server sends them with something that a colleague has entered in the
 * meantime. Otherwise, the colleague's work would be lost. Such a row gets its old row ID and is added to `results`.
 * `unknownRows` are the received rows that aren't on this device.
 */
export async function restoreChangedRows(
  run: SyncRun,
  serverTable: string,
  receivedRows: readonly ReceivedRow[],
  unknownRows: readonly ReceivedRow[],
  results: RestoreResults,
): Promise<void> {
  const table = localTable(serverTable);
  if (!unknownRows.length || !canRestoreDeletedRows(table)) return;
  const deletions = await readPendingDeletions(run, serverTable, results.obsoleteChangeIds);
  for (const row of unknownRows) {
    const deletion = deletions.find(row);
    if (!deletion) continue;
    const changedColumns = findRemoteChanges(table, row, deletion);
    if (!changedColumns.length || isCrewWideTimeChange(row, changedColumns, receivedRows)) continue;
    row.tableID = deletion.rowId;
    revokeDeletion(results, table, deletion);
  }
}

/**
 * Returns the statements that restore rows which the user has deleted, because a colleague has changed the same rows in
 * the meantime. Each row first gets the values that it had when the user deleted it. The colleague's changes are
 * written later, with the other received rows.
 */
export const prepareRestoredRows = ({ restoredRows }: RestoreResults): Statement[] =>
  Object.entries(restoredRows).flatMap(([table, rows]) =>
    rows.map(({ tableID: rowId, deletedValues }) => {
      const columns = ['tableID', ...Object.keys(deletedValues)];
      return {
        sql: `INSERT OR IGNORE INTO ${table} (${columns}) VALUES (${columns.map(() => '?')})`,
        values: [rowId, ...(Object.values(deletedValues) as string[])],
      };
    }),
  );
