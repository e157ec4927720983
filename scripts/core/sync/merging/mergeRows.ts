import { database, type TableName } from '#database/database';
import { baseValueOf, type MergeableChange } from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { createMovedNotice } from '#records/diary/movedEntries';
import { isCheckColumn } from '#records/items/checks/checkColumns';
import { groupBy } from '#values/lists';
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
import {
  addToEdits,
  type ColumnEdit,
  combineEdits,
  type EditsByColumn,
  prepareNewBaseValues,
  readPendingEdits,
} from './pendingEdits';
import { prepareLoggedUpdate, prepareUnloggedUpdate } from './rowUpdates';

/*
 * Merges the received rows of a table with the user's changes on this device, and prepares the statements that store
 * the result. They run in the transaction that stores the reply.
 */

/**
 * A received row in which the server still has old values, because a colleague has overwritten a newer change of this
 * device. The old values must not be stored, because the row on this device has the right values.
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
 * Prepares the update of an item whose problems were solved by a check at an appointment: for example, the item is no
 * longer missing. `clcustid` of the check is the server key of the item.
 */
const prepareSolvedItemProblems = (
  solvedProblems: ValuesByColumn,
  { clcustid: itemKey }: ValuesByColumn,
): Statement[] =>
  // Only inventory items, which have "Y" in `rcinvent`, because other rows may have the same key (`riid`).
  prepareLoggedUpdate('Remcost', solvedProblems, `Y${itemKey}`, { key: 'rcinvent || riid' });

/**
 * Whether a merged row gets a new timestamp (`lastupdated`). The timestamp tells other phones that this row was merged
 * with the colleague's change. Otherwise the other phones would assume that the change was overwritten by accident.
 *
 * A new timestamp is needed if the merge has changed a column that the user hasn't edited, such as a total, or if both
 * people have changed the same column. Two kinds of columns don't need a new timestamp: inventory checks have a time of
 * their own, and lists and notes visibly contain both changes.
 */
function needsNewTimestamp(
  { local, receivedRow, edits }: MergeInput,
  { conflicts, valuesChangedByMerge }: MergeResult,
): boolean {
  const haveUneditedColumnsChanged = Object.keys(valuesChangedByMerge).some((column) => !edits.has(column));
  if (haveUneditedColumnsChanged) return true;
  const containsBothChanges = (column: string) => {
    const mergedText = valuesChangedByMerge[column] ?? local[column] ?? '';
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
  const { conflicts, valuesChangedByMerge, solvedItemProblems } = result;
  const rowId = Number(local.tableID);
  const valuesOfEditedColumns = pickColumns(valuesChangedByMerge, (column) => edits.has(column));
  const valuesOfOtherColumns = pickColumns(valuesChangedByMerge, (column) => !edits.has(column));
  const hasNewChanges = Object.keys({ ...valuesOfOtherColumns, ...solvedItemProblems }).length > 0;
  if (hasNewChanges) run.syncResult.needsAnotherRequest = true;
  const timestamp: ValuesByColumn = needsNewTimestamp(input, result) ? { lastupdated: timestampForMerge() } : {};
  return [
    ...prepareNewBaseValues(table, rowId, receivedRow, conflicts), // for the next merge
    ...prepareLoggedUpdate(table, valuesOfOtherColumns, rowId),
    ...prepareSolvedItemProblems(solvedItemProblems, local),
    ...prepareUnloggedUpdate(table, { ...valuesOfEditedColumns, ...timestamp }, rowId),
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
 * these changes, the received row is compared with the row that this device has sent. Edits that the user has made
 * after sending don't count.
 */
function findOverwrittenChangesOfRow({
  local,
  receivedRow,
  edits,
  acknowledgedChanges,
}: RowToMerge): MergeableChange[] {
  // In the edited columns, this device has sent the value from before the edit.
  const valuesBeforeEdits = [...edits].map(([column, edit]) => [
    column,
    baseValueOf(edit.baseAndSentValues) ?? local[column],
  ]);
  const sentRow = { ...local, ...Object.fromEntries(valuesBeforeEdits) };
  return findOverwrittenChanges(acknowledgedChanges, sentRow, receivedRow);
}

/**
 * Two people may have checked the same item at the same appointment: the user has noted it as missing, while a
 * colleague has found it, and both have sent their results at the same moment. In this case, returns the statements
 * after which the item is no longer missing.
 */
function prepareProblemsSolvedByColleague(row: RowToMerge): Statement[] {
  const isSentAtSameMoment = row.acknowledgedChanges.some((change) => isUnknownToColleague(change, row.receivedRow));
  if (!isSentAtSameMoment) return [];
  const resultColumn = 'clcheckedoff'; // the result of the check: "Y" for a found item, "M" for a missing one
  const solvedProblems = findSolvedItemProblems(row, [resultColumn], new Set([resultColumn]));
  return prepareSolvedItemProblems(solvedProblems, row.local);
}

/**
 * Returns everything that has to be merged with a received row: the pending edits, and the acknowledged changes that a
 * colleague has overwritten. The pending edits are newer.
 */
function joinEdits(overwrittenChanges: readonly MergeableChange[], pendingEdits: EditsByColumn): EditsByColumn {
  const edits = new Map<string, ColumnEdit>();
  for (const change of overwrittenChanges) addToEdits(edits, change);
  for (const [column, edit] of pendingEdits) edits.set(column, combineEdits(edits.get(column), edit));
  return edits;
}

/**
 * Whether the user has to know that some of their input in a diary entry is lost, because the office has moved the
 * entry. The status of the diary entry (`ddcompleted`, `ddcompletedby`) alone isn't worth a notice.
 */
const isWorkInDiaryLost = ({ discardedColumns }: MergeResult): boolean =>
  discardedColumns.some((column) => !column.startsWith('ddcompleted'));

/**
 * Prepares the statements that upload these changes again, because a colleague has overwritten their columns. The
 * received values, which the server has now, become the base of the next merge.
 */
function prepareOverwrittenChanges(
  { table, local, receivedRow }: RowToMerge,
  overwrittenChanges: readonly MergeableChange[],
  overwrittenColumns: readonly string[],
): Statement[] {
  const columnsWithNewBase = Object.keys(receivedRow).filter(
    (column) => overwrittenColumns.includes(column) && column !== 'lastupdated',
  );
  return [
    ...prepareResending(overwrittenChanges),
    ...prepareNewBaseValues(table, Number(local.tableID), receivedRow, columnsWithNewBase),
  ];
}

/**
 * Merges a received row with the user's changes of the same row. For example, Ann has changed the description of an
 * item, and Ben's phone has sent the item with another room: the merged row has both changes.
 *
 * Ben's phone may also have overwritten a change that Ann's phone had already uploaded. Ann's change then counts as
 * pending: it is merged with Ben's row, and uploaded a second time.
 */
function mergeRow(run: SyncRun, row: RowToMerge, notices: IncomingRows['notices']): MergedRows {
  const { local, receivedRow } = row;
  const overwrittenChanges = findOverwrittenChangesOfRow(row);
  const edits = joinEdits(overwrittenChanges, row.edits);
  // Without edits, there is nothing to merge. But the colleague may have found an item that is marked as missing here.
  if (!edits.size) return { statements: prepareProblemsSolvedByColleague(row), outdatedValues: [] };

  const input: MergeInput = { ...row, edits };
  const result = mergeColumns(input, row.isAcknowledgement);
  const statements = prepareMergedRow(run, input, result);
  if (isWorkInDiaryLost(result)) notices.push(createMovedNotice(local, receivedRow, result.discardedColumns));
  if (!overwrittenChanges.length) return { statements, outdatedValues: [] };

  run.syncResult.needsAnotherRequest = true;
  const overwrittenColumns = [...new Set(overwrittenChanges.flatMap((change) => change.columns))];
  return {
    statements: [...prepareOverwrittenChanges(row, overwrittenChanges, overwrittenColumns), ...statements],
    outdatedValues: [{ receivedRow, columns: overwrittenColumns }],
  };
}

/**
 * Reads the rows with these row IDs as they are on this device, with the numbers that their jobs have now. Rows that
 * the user has deleted are included if they are about to be restored, because a colleague has changed them.
 */
async function readLocalRows(
  { db }: SyncRun,
  table: string,
  rowIds: readonly number[],
  { restoredRows }: IncomingRows,
  renumberings: readonly Renumbering[],
): Promise<ValuesByColumn[]> {
  const newJobNumbers = new Map<string | undefined, string>(renumberings.map(({ from, to }) => [from, to]));
  const conditions = [{ name: 'tableID', op: 'in', val: rowIds }] as const;
  const storedRows = await database.q({ table: table as TableName, conditions, db });
  const rowsToRestore = (restoredRows[table] ?? [])
    .filter(({ tableID }) => rowIds.includes(tableID))
    .map(({ tableID, deletedValues }) => ({ ...deletedValues, tableID }));
  const localRows = [...storedRows, ...rowsToRestore] as object[] as ValuesByColumn[];
  return localRows.map((row) => ({
    ...row,
    rpidnumber: newJobNumbers.get(row.rpidnumber) ?? row.rpidnumber ?? '',
  }));
}

/** A received row that the user has changed, too. The row on this device (`local`) is read later. */
interface ChangedRow extends Omit<RowToMerge, 'local'> {
  edits: Map<string, ColumnEdit>;
}

/** Returns the received rows of a table that the user has changed, too, by row ID. */
async function readChangedRows(
  run: SyncRun,
  table: string,
  { rowsToStore, obsoleteChangeIds, acknowledgedRows }: IncomingRows,
  acknowledgedChanges: readonly MergeableChange[],
): Promise<ReadonlyMap<number, ChangedRow>> {
  const rowsOnDevice = (rowsToStore[table] ?? []).filter(({ tableID }) => tableID);
  if (!rowsOnDevice.length) return new Map();
  const receivedRows = new Map(rowsOnDevice.map((row) => [Number(row.tableID), row as Record<string, string>]));
  const editsByRow = await readPendingEdits(run, table, new Set(receivedRows.keys()), obsoleteChangeIds);
  const acknowledgedChangesByRow = groupBy(
    acknowledgedChanges.filter((change) => change.table === table && receivedRows.has(Number(change.rowId))),
    ({ rowId }) => Number(rowId),
  );
  const rowsSentFromHere = new Set<unknown>(Object.values(acknowledgedRows).flat());
  const createChangedRow = (rowId: number): ChangedRow => {
    const receivedRow = receivedRows.get(rowId)!;
    const isAcknowledgement = rowsSentFromHere.has(receivedRow);
    return {
      table,
      receivedRow,
      edits: editsByRow.get(rowId) ?? new Map<string, ColumnEdit>(),
      acknowledgedChanges: isAcknowledgement ? [] : (acknowledgedChangesByRow.get(rowId) ?? []),
      isAcknowledgement,
    };
  };
  const changedRowIds = [...editsByRow.keys(), ...acknowledgedChangesByRow.keys()];
  return new Map(changedRowIds.map((rowId) => [rowId, createChangedRow(rowId)]));
}

/**
 * Merges the received rows of a table with the user's changes of the same rows, and returns the statements that store
 * the result.
 *
 * Two kinds of changes are merged: those that are still pending, and those that the server has acknowledged recently
 * (`acknowledgedChanges`), if a colleague has overwritten them since. Overwritten changes are uploaded a second time.
 */
export async function prepareMergedRows(
  run: SyncRun,
  table: string,
  incoming: IncomingRows,
  renumberings: readonly Renumbering[],
  acknowledgedChanges: readonly MergeableChange[],
): Promise<MergedRows> {
  const merged: MergedRows = { statements: [], outdatedValues: [] };
  const changedRows = await readChangedRows(run, table, incoming, acknowledgedChanges);
  if (!changedRows.size) return merged; // rows that the user hasn't changed are stored as they were received

  // If nobody has entered the finish of an appointment, the app has copied the finish of a crew member. If the
  // colleague's finish is only such a copy, it doesn't replace a copy of this device.
  const appointmentsWithFinishFromCrew =
    table === 'Diary' ? await findAppointmentsWithFinishFromCrew(run, incoming.rowsToStore) : undefined;
  const localRows = await readLocalRows(run, table, [...changedRows.keys()], incoming, renumberings);
  for (const local of localRows) {
    const row = { ...changedRows.get(Number(local.tableID))!, local };
    if (appointmentsWithFinishFromCrew)
      protectCopiedTimesIfNeeded(row.edits, appointmentsWithFinishFromCrew.has(local.ddid));
    // If the merge of a row fails, its local changes stay, and all other rows are stored nevertheless.
    try {
      const { statements, outdatedValues } = mergeRow(run, row, incoming.notices);
      merged.statements.push(...statements);
      merged.outdatedValues.push(...outdatedValues);
    } catch (error) {
      database.err('Sync')(error);
    }
  }
  return merged;
}
