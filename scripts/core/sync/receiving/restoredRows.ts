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

interface Deletion {
  changeId: number;
  rowId: string;
  /** The values of the row when it was deleted. */
  deletedValues: Values;
  /** For the columns that were changed here before the deletion: the values that the server had, as far as is known. */
  serverValues: readonly Values[];
}

/** `keys` and `previousValues` are JSON. */
interface DeletionEntry {
  changeId: number;
  rowId: string;
  keys: string;
  previousValues: string;
}

async function readPendingDeletions(
  { db }: SyncRun,
  serverTable: string,
  obsoleteChangeIds: readonly number[],
): Promise<ServerKeyMap<Deletion>> {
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

const calculatedMaterialColumns = ['rcdesc', 'rcest', 'rcact', 'rcdate'];

/**
 * The results of inventory checks don't count if the list of checks has changed, for example from "Loading,Delivery" to
 * "Delivery". The first check has its result in the first column, and so on. So the results may only have moved to
 * other columns.
 */
function findRemoteChanges(table: string, row: ReceivedRow, { deletedValues, serverValues }: Deletion): string[] {
  const isCalculatedMaterial = row.rcautocreate === 'Y';
  const calculatedColumns = isCalculatedMaterial ? calculatedMaterialColumns : [];
  const isKnownValue = (column: string) => {
    const knownValues = [deletedValues[column], ...serverValues.flatMap((values) => values[column] ?? [])];
    return knownValues.some((value) => isSameValue(row[column], value));
  };
  const changedColumns = Object.keys(row).filter(
    (column) => isUserEntered(table, column) && !calculatedColumns.includes(column) && !isKnownValue(column),
  );
  const hasNewCheckList = changedColumns.includes('rcmarktypeall');
  return hasNewCheckList ? changedColumns.filter((column) => !isCheckColumn(column)) : changedColumns;
}

const timeColumns = ['rcstart', 'rcfinish', 'rcbreaks', 'rcact'];

/**
 * Times for the whole crew of an appointment don't restore a crew member whom the user has deleted, because nobody has
 * entered anything for this person alone.
 */
function isCrewWideTimeChange(
  row: ReceivedRow,
  changedColumns: readonly string[],
  receivedRows: readonly ReceivedRow[],
): boolean {
  const changedTime = ['rcfinish', 'rcstart'].find((column) => changedColumns.includes(column));
  if (!changedTime || !changedColumns.every((column) => timeColumns.includes(column))) return false;
  const otherHours = receivedRows.filter((otherRow) => otherRow !== row && otherRow.ddid === row.ddid);
  return otherHours.some((otherRow) => otherRow[changedTime] === row[changedTime]);
}

export interface RestoredRow {
  tableID: number;
  deletedValues: Values;
}

interface RestoreResults {
  /** By local table. */
  restoredRows: Record<string, RestoredRow[]>;
  obsoleteChangeIds: number[];
}

function revokeDeletion(
  { restoredRows, obsoleteChangeIds }: RestoreResults,
  table: string,
  { changeId, rowId, deletedValues }: Deletion,
): void {
  obsoleteChangeIds.push(changeId);
  restoredRows[table] = [...(restoredRows[table] ?? []), { tableID: Number(rowId), deletedValues }];
}

/** `unknownRows` are the received rows that aren't on this device. If one is restored, it gets its old row ID. */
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

/** The colleague's changes are written later, with the other received rows. */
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
