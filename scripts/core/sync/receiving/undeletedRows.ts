import { database } from '#database/database';
import { canRestoreDeletedRows, isUserEntered } from '#database/map/enteredColumns';
import type { Statement } from '#device/sql/sql';
import { isCheckColumn } from '#records/items/checks/checkColumns';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isSameValue, localTable, ServerKeyMap } from './keys';

/*
 * The user has deleted a row, and the office doesn't know that yet. Meanwhile, a colleague has entered something in the
 * same row. The colleague's work must not be lost. So the row comes back when the office sends it, and its deletion is
 * never sent.
 */

type Values = Readonly<Record<string, unknown>>;

/** A deletion that is pending in the change log. */
interface Deletion {
  /** The row ID of its entry in the change log. */
  entryId: number;
  /** The row ID of the deleted row. */
  rowId: string;
  /** The values of the row when it was deleted. */
  before: Values;
  /** For the columns that were changed here before the deletion, the values that the office had, as far as is known. */
  officeValues: readonly Values[];
}

interface DeletionEntry {
  tableID: number;
  sid: string;
  sdata: string;
  sbefore: string;
}

/**
 * Returns the rows of a table that the user has deleted and of which the office doesn't know that yet. They are found
 * by the office's keys. Deletions in `settledChanges` are left out, because the office knows of them by now.
 */
async function readPendingDeletions(
  { db }: SyncRun,
  officeTable: string,
  settledChanges: readonly number[],
): Promise<ServerKeyMap<Deletion>> {
  // In the change log (`Sync`), "D" is a deletion. `sdata` has the keys of the deleted row, and `sbefore` its values.
  const entries = await database.qp<DeletionEntry>({
    query: `SELECT tableID, sid, sdata, sbefore FROM Sync WHERE stable = ? AND sstatus = 'D'
      AND sbefore != '' AND sdata != '' AND tableID NOT IN (SELECT value FROM json_each(?))`,
    values: [localTable(officeTable), JSON.stringify(settledChanges)],
    db,
  });
  const deletions = new ServerKeyMap<Deletion>(officeTable);
  for (const { tableID: entryId, sid: rowId, sdata: keys, sbefore: knownValues } of entries) {
    // The last element is the deleted row itself. The others belong to changes that were made before.
    const valuesList: Values[] = JSON.parse(knownValues);
    const deletion = { entryId, rowId, before: valuesList.at(-1)!, officeValues: valuesList.slice(0, -1) };
    deletions.add(JSON.parse(keys), deletion);
  }
  return deletions;
}

/** The columns of a material that the app calculates from the inventory. Nobody enters them. */
const calculatedMaterialColumns = ['rcdesc', 'rcest', 'rcact', 'rcdate'];

/**
 * Returns the columns in which a colleague has entered something that this device didn't know when it deleted the row.
 * If the list of the job's checks has changed, the results of the checks have only moved to other columns and don't
 * count.
 */
function findRemoteChanges(table: string, row: ReceivedRow, { before, officeValues }: Deletion): string[] {
  const calculatedColumns = row.rcautocreate === 'Y' ? calculatedMaterialColumns : [];
  const isKnownValue = (column: string) => {
    const knownValues = [before[column], ...officeValues.flatMap((values) => values[column] ?? [])];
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
 * Whether a colleague has only entered the same times for the whole crew of a visit. A crew member who was deleted here
 * then stays deleted, because nobody has entered anything for this person alone.
 */
function hasOnlyCrewTimes(
  row: ReceivedRow,
  changedColumns: readonly string[],
  receivedRows: readonly ReceivedRow[],
): boolean {
  const changedTime = ['rcfinish', 'rcstart'].find((column) => changedColumns.includes(column));
  const hasSameTime = (otherRow: ReceivedRow) =>
    otherRow !== row && otherRow.ddid === row.ddid && otherRow[changedTime!] === row[changedTime!];
  return (
    !!changedTime && changedColumns.every((column) => timeColumns.includes(column)) && receivedRows.some(hasSameTime)
  );
}

export interface UndeletedRow {
  tableID: number;
  /** The values of the row when it was deleted. */
  deletedValues: Values;
}

/** What `undeleteChangedRows` adds its results to. */
interface Undeletions {
  /** The rows that come back, by local table. */
  undeletedRows: Record<string, UndeletedRow[]>;
  /** The entries of the change log that are no longer pending. */
  settledChangeIds: number[];
}

/** Takes a deletion back: the row is restored, and the deletion is never sent. */
function revokeDeletion(
  { undeletedRows, settledChangeIds }: Undeletions,
  table: string,
  { entryId, rowId, before }: Deletion,
): void {
  settledChangeIds.push(entryId);
  undeletedRows[table] = [...(undeletedRows[table] ?? []), { tableID: Number(rowId), deletedValues: before }];
}

/**
 * Finds received rows that the user has deleted, but in which a colleague has entered something. Such a row comes back:
 * it gets its old row ID, and is added to `undeletions`. `unknownRows` are the received rows that aren't on this
 * device.
 */
export async function undeleteChangedRows(
  run: SyncRun,
  officeTable: string,
  receivedRows: readonly ReceivedRow[],
  unknownRows: readonly ReceivedRow[],
  undeletions: Undeletions,
): Promise<void> {
  const table = localTable(officeTable);
  if (!unknownRows.length || !canRestoreDeletedRows(table)) return;
  const deletions = await readPendingDeletions(run, officeTable, undeletions.settledChangeIds);
  for (const row of unknownRows) {
    const deletion = deletions.find(row);
    const changedColumns = deletion ? findRemoteChanges(table, row, deletion) : [];
    if (!deletion || !changedColumns.length || hasOnlyCrewTimes(row, changedColumns, receivedRows)) continue;
    row.tableID = deletion.rowId;
    revokeDeletion(undeletions, table, deletion);
  }
}

/**
 * Returns the statements that insert the rows as they were when they were deleted. The received values are written
 * later.
 */
export const prepareUndeletedRows = ({ undeletedRows }: Undeletions): Statement[] =>
  Object.entries(undeletedRows).flatMap(([table, rows]) =>
    rows.map(({ tableID, deletedValues }) => ({
      sql: `INSERT OR IGNORE INTO ${table} (${['tableID', ...Object.keys(deletedValues)]})
        VALUES (?${', ?'.repeat(Object.keys(deletedValues).length)})`,
      values: [tableID, ...(Object.values(deletedValues) as string[])],
    })),
  );
