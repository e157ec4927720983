import { database, type TableName } from '#database/database';
import { baseValueOf, type MergeableChange } from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { createMovedNotice } from '#records/diary/movedEntries';
import { isCheckColumn } from '#records/items/checks/checkColumns';
import type { IncomingRows } from '../receiving/incoming';
import type { Renumbering } from '../receiving/renumber';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { findAppointmentsWithFinishFromCrew, protectCopiedTimesIfNeeded } from './diaryHours';
import {
  findSolvedItemProblems,
  type MergeInput,
  type MergeResult,
  mergeColumns,
  pickColumns,
  type ValuesByColumn,
} from './mergeColumns';
import { isListOrNotes } from './mergeRules';
import { containsChanges, findOverwrittenChanges, isUnknownToColleague, prepareResending } from './overwrittenChanges';
import { addToEdits, type ColumnEdit, combineEdits, prepareNewBaseValues, readPendingEdits } from './pendingEdits';
import { prepareLoggedUpdate, prepareUnloggedUpdate } from './rowUpdates';

/*
 * Merges the received rows of a table with the user's changes on this device, and prepares the statements that store
 * the result. They run in the transaction that stores the reply.
 */

/**
 * A received row in which the server still has old values, because a colleague has overwritten a newer change of this
 * device. The old values must not be stored, because the row on this device has the right ones.
 */
export interface OutdatedValues {
  receivedRow: ReceivedRow;
  columns: readonly string[];
}

/** The statements that store merged rows, and what must be left out when the received rows themselves are stored. */
export interface MergedRows {
  statements: Statement[];
  outdatedValues: OutdatedValues[];
}

/**
 * Prepares the update of an item after it was checked at an appointment: for example, the item is no longer missing.
 * `clcustid` of the check is the server key of the item.
 */
const prepareItemChanges = (changes: ValuesByColumn, { clcustid: itemKey }: ValuesByColumn): Statement[] =>
  // Only inventory items, which have "Y" in `rcinvent`, because other rows may have the same key (`riid`).
  prepareLoggedUpdate('Remcost', changes, `Y${itemKey}`, { key: 'rcinvent || riid' });

/**
 * Whether a merged row gets a new timestamp (`lastupdated`). It tells other phones that this row was merged with the
 * colleague's change. Otherwise they would think that the change was overwritten by accident.
 *
 * A new timestamp is needed if the merge has changed a column that the user hasn't edited, such as a total, or if both
 * people have changed the same column. Two kinds of columns don't need it: inventory checks have a time of their own,
 * and lists and notes visibly contain both changes.
 */
function needsNewTimestamp({ local, receivedRow, edits }: MergeInput, { conflicts, changes }: MergeResult): boolean {
  const haveUneditedColumnsChanged = Object.keys(changes).some((column) => !edits.has(column));
  if (haveUneditedColumnsChanged) return true;
  const containsBothChanges = (column: string) => {
    const mergedText = changes[column] ?? local[column] ?? '';
    const baseText = baseValueOf(edits.get(column)?.baseAndSentValues);
    return isListOrNotes(column) && containsChanges(mergedText, receivedRow[column] ?? '', baseText);
  };
  return conflicts.some((column) => !isCheckColumn(column) && !containsBothChanges(column));
}

/**
 * Prepares the statements that store a merged row. The user's edits are already pending in the change log. If the merge
 * has changed other columns as well, such as a total, these are added to the change log, so that they are uploaded,
 * too.
 */
function prepareMergedRow(run: SyncRun, input: MergeInput, result: MergeResult): Statement[] {
  const { table, local, receivedRow, edits } = input;
  const { conflicts, changes, itemChanges } = result;
  const rowId = Number(local.tableID);
  const editedValues = pickColumns(changes, (column) => edits.has(column));
  const otherValues = pickColumns(changes, (column) => !edits.has(column));
  const hasNewChanges = Object.keys({ ...otherValues, ...itemChanges }).length > 0;
  if (hasNewChanges) run.syncResult.needsAnotherRequest = true;
  const timestamp: ValuesByColumn = needsNewTimestamp(input, result) ? { lastupdated: timestampForMerge() } : {};
  return [
    ...prepareNewBaseValues(table, rowId, receivedRow, conflicts), // for the next merge
    ...prepareLoggedUpdate(table, otherValues, rowId),
    ...prepareItemChanges(itemChanges, local),
    ...prepareUnloggedUpdate(table, { ...editedValues, ...timestamp }, rowId),
  ];
}

/** A received row that has to be merged, with everything that is known about it. */
interface RowToMerge extends MergeInput {
  /** The user's changes of the row that the server has acknowledged recently. */
  acknowledgedChanges: readonly MergeableChange[];
  /** The server only returns a row that this device has just sent. */
  isAcknowledgement: boolean;
}

/**
 * Returns the changes of a row that the server has acknowledged, but that a colleague has overwritten since. To find
 * them, the received row is compared with the row as it was sent, without the user's later edits.
 */
function findOverwrittenChangesOfRow({
  local,
  receivedRow,
  edits,
  acknowledgedChanges,
}: RowToMerge): MergeableChange[] {
  const valuesBeforeEdits = [...edits].map(([column, edit]) => [
    column,
    baseValueOf(edit.baseAndSentValues) ?? local[column],
  ]);
  const sentRow = { ...local, ...Object.fromEntries(valuesBeforeEdits) };
  return findOverwrittenChanges(acknowledgedChanges, sentRow, receivedRow);
}

/**
 * Two people may have checked the same item at the same appointment: the user has noted it as missing, while a
 * colleague has found it, and both have sent this at the same moment. In this case, returns the statements that remove
 * the mark "missing" from the item.
 */
function prepareProblemRemoval(row: RowToMerge): Statement[] {
  const isSentAtSameMoment = row.acknowledgedChanges.some((change) => isUnknownToColleague(change, row.receivedRow));
  if (!isSentAtSameMoment) return [];
  const resultColumn = 'clcheckedoff'; // the result of the check: "Y" for a found item, "M" for a missing one
  const solvedProblems = findSolvedItemProblems(row, [resultColumn], new Set([resultColumn]));
  return prepareItemChanges(solvedProblems, row.local);
}

/**
 * Merges a received row with the user's changes of the same row. For example, Ann has changed the description of an
 * item, and Ben's phone has sent the item with another room: the merged row has both changes.
 *
 * Ben's phone may also have overwritten a change that Ann's phone had already uploaded. This change then counts as
 * pending again: it is merged with Ben's row, and uploaded once more.
 */
function mergeRow(run: SyncRun, row: RowToMerge, notices: IncomingRows['notices']): MergedRows {
  const { table, local, receivedRow, isAcknowledgement } = row;
  const overwrittenChanges = findOverwrittenChangesOfRow(row);
  const edits = new Map<string, ColumnEdit>();
  for (const change of overwrittenChanges) addToEdits(edits, change);
  // The pending edits are newer than the uploaded ones.
  for (const [column, edit] of row.edits) edits.set(column, combineEdits(edits.get(column), edit));
  // Without edits, there is nothing to merge. But the colleague may have found an item that is marked as missing here.
  if (!edits.size) return { statements: prepareProblemRemoval(row), outdatedValues: [] };

  const input = { table, local, receivedRow, edits };
  const result = mergeColumns(input, isAcknowledgement);
  const statements = prepareMergedRow(run, input, result);
  // Tell the user which of their entries are lost, because the office has moved the diary entry. The status of the
  // entry alone isn't worth a notice.
  const isInputLost = result.discardedColumns.some((column) => !column.startsWith('ddcompleted'));
  if (isInputLost) notices.push(createMovedNotice(local, receivedRow, result.discardedColumns));
  if (!overwrittenChanges.length) return { statements, outdatedValues: [] };

  // Upload the overwritten changes again. The received values, which the server has now, become their base.
  run.syncResult.needsAnotherRequest = true;
  const overwrittenColumns = [...new Set(overwrittenChanges.flatMap((change) => change.columns))];
  const columnsWithNewBase = Object.keys(receivedRow).filter(
    (column) => overwrittenColumns.includes(column) && column !== 'lastupdated',
  );
  const newBaseValues = prepareNewBaseValues(table, Number(local.tableID), receivedRow, columnsWithNewBase);
  return {
    statements: [...prepareResending(overwrittenChanges), ...newBaseValues, ...statements],
    outdatedValues: [{ receivedRow, columns: overwrittenColumns }],
  };
}

/**
 * Merges the received rows of a table with the user's changes of the same rows, and returns the statements that store
 * the result.
 *
 * Two kinds of changes are merged: those that are still pending, and those that the server has acknowledged recently
 * (`acknowledgedChanges`), if a colleague has overwritten them since. The latter are uploaded again.
 */
export async function prepareMergedRows(
  run: SyncRun,
  table: string,
  { rowsToStore, obsoleteChangeIds, notices, acknowledgedRows, restoredRows }: IncomingRows,
  renumberings: readonly Renumbering[],
  acknowledgedChanges: readonly MergeableChange[],
): Promise<MergedRows> {
  const merged: MergedRows = { statements: [], outdatedValues: [] };
  const tableRows = rowsToStore[table] ?? [];
  const receivedRows = new Map(tableRows.flatMap((row) => (row.tableID ? [[Number(row.tableID), row]] : [])));
  if (!receivedRows.size) return merged;
  const pendingEdits = await readPendingEdits(run, table, new Set(receivedRows.keys()), obsoleteChangeIds);
  const acknowledgedChangesOfTable = acknowledgedChanges.filter(
    (change) => change.table === table && receivedRows.has(Number(change.rowId)),
  );
  const rowIds = [
    ...new Set([...pendingEdits.keys(), ...acknowledgedChangesOfTable.map(({ rowId }) => Number(rowId))]),
  ];
  if (!rowIds.length) return merged; // rows without such changes are stored as they were received

  // If nobody has entered the finish of an appointment, the app has copied it from the hours of a crew member. If the
  // colleague's finish is only such a copy, it doesn't replace a copy of this device.
  const appointmentsWithFinishFromCrew =
    table === 'Diary' ? await findAppointmentsWithFinishFromCrew(run, rowsToStore) : undefined;
  const newJobNumbers = new Map<string | undefined, string>(renumberings.map(({ from, to }) => [from, to]));
  const rowsSentFromHere = new Set<unknown>(Object.values(acknowledgedRows).flat());
  const conditions = [{ name: 'tableID', op: 'in', val: rowIds }] as const;
  const storedRows = await database.q({ table: table as TableName, conditions, db: run.db });
  // Rows that the user has deleted, but that come back because a colleague has changed them, aren't stored yet.
  const restoredRowsOfTable = (restoredRows[table] ?? []).map(({ tableID, deletedValues }) => ({
    ...deletedValues,
    tableID,
  }));
  for (const storedRow of [...storedRows, ...restoredRowsOfTable]) {
    const rowId = storedRow.tableID;
    const storedValues = storedRow as object as ValuesByColumn;
    const jobNumber = newJobNumbers.get(storedValues.rpidnumber) ?? storedValues.rpidnumber ?? '';
    const local: ValuesByColumn = { ...storedValues, rpidnumber: jobNumber };
    const receivedRow = receivedRows.get(rowId) as Record<string, string>;
    const edits = pendingEdits.get(rowId) ?? new Map<string, ColumnEdit>();
    if (appointmentsWithFinishFromCrew)
      protectCopiedTimesIfNeeded(edits, appointmentsWithFinishFromCrew.has(local.ddid));
    const isAcknowledgement = rowsSentFromHere.has(receivedRow);
    const changesOfRow = isAcknowledgement
      ? []
      : acknowledgedChangesOfTable.filter((change) => Number(change.rowId) === rowId);
    // If the merge of a row fails, its local changes stay, and all other rows are stored nevertheless.
    try {
      const row = { table, local, receivedRow, edits, acknowledgedChanges: changesOfRow, isAcknowledgement };
      const { statements, outdatedValues } = mergeRow(run, row, notices);
      merged.statements.push(...statements);
      merged.outdatedValues.push(...outdatedValues);
    } catch (error) {
      database.err('Sync')(error);
    }
  }
  return merged;
}
