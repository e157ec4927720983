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
 * Merges the received rows of a table with the user's changes of the same rows, and prepares the statements that store
 * the result. They run in the transaction that stores the reply.
 *
 * The changes are those that are still pending, and those that the server has acknowledged, but that a colleague has
 * overwritten since (see `overwrittenChanges`). The latter are sent a second time.
 */

/**
 * The server still has old values in these columns, because a colleague has overwritten a newer change of this device.
 * The old values must not be stored.
 */
export interface OutdatedValues {
  receivedRow: ReceivedRow;
  columns: readonly string[];
}

export interface MergedRows {
  statements: Statement[];
  outdatedValues: OutdatedValues[];
}

/** `clcustid` of a check is the server key of its item. */
const prepareSolvedItemProblems = (
  solvedProblems: ValuesByColumn,
  { clcustid: itemKey }: ValuesByColumn,
): Statement[] =>
  // Other rows may have the same `riid`, but only items of the inventory have "Y" in `rcinvent`.
  prepareLoggedUpdate('Remcost', solvedProblems, `Y${itemKey}`, { key: 'rcinvent || riid' });

/**
 * The timestamp tells other phones that this row was merged with the colleague's change, and hasn't overwritten it by
 * accident. Two kinds of conflicts don't need a new one: inventory checks have a time of their own, and lists and notes
 * visibly contain both changes.
 */
function needsNewTimestamp(
  { local, receivedRow, edits }: MergeInput,
  { conflicts, valuesChangedByMerge }: MergeResult,
): boolean {
  const haveUneditedColumnsChanged = Object.keys(valuesChangedByMerge).some((column) => !edits.has(column));
  if (haveUneditedColumnsChanged) return true;
  const containsBothChanges = (column: string) => {
    const mergedText = valuesChangedByMerge[column] ?? local[column] ?? '';
    const baseText = baseValueOf(edits.get(column)?.possibleServerValues);
    return isListOrNotes(column) && containsChanges(mergedText, receivedRow[column] ?? '', baseText);
  };
  return conflicts.some((column) => !isCheckColumn(column) && !containsBothChanges(column));
}

/** The user's edits are already in the change log. Other columns that the merge has changed are added to it. */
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
    ...prepareNewBaseValues(table, rowId, receivedRow, conflicts),
    ...prepareLoggedUpdate(table, valuesOfOtherColumns, rowId),
    ...prepareSolvedItemProblems(solvedItemProblems, local),
    ...prepareUnloggedUpdate(table, { ...valuesOfEditedColumns, ...timestamp }, rowId),
  ];
}

interface RowToMerge extends MergeInput {
  acknowledgedChanges: readonly MergeableChange[];
  isAcknowledgement: boolean;
}

function findOverwrittenChangesOfRow({
  local,
  receivedRow,
  edits,
  acknowledgedChanges,
}: RowToMerge): MergeableChange[] {
  // In the columns that were edited since, this device has sent the value from before the edit.
  const valuesBeforeEdits = [...edits].map(([column, edit]) => [
    column,
    baseValueOf(edit.possibleServerValues) ?? local[column],
  ]);
  const sentRow = { ...local, ...Object.fromEntries(valuesBeforeEdits) };
  return findOverwrittenChanges(acknowledgedChanges, sentRow, receivedRow);
}

/**
 * The user has noted an item as missing, while a colleague has found it at the same appointment, and both have sent
 * their results at the same moment. Then the item is no longer missing.
 */
function prepareProblemsSolvedByColleague(row: RowToMerge): Statement[] {
  const isSentAtSameMoment = row.acknowledgedChanges.some((change) => isUnknownToColleague(change, row.receivedRow));
  if (!isSentAtSameMoment) return [];
  const resultColumn = 'clcheckedoff';
  const solvedProblems = findSolvedItemProblems(row, [resultColumn], new Set([resultColumn]));
  return prepareSolvedItemProblems(solvedProblems, row.local);
}

/** The pending edits are newer than the overwritten changes, so they are added last. */
function joinEdits(overwrittenChanges: readonly MergeableChange[], pendingEdits: EditsByColumn): EditsByColumn {
  const edits = new Map<string, ColumnEdit>();
  for (const change of overwrittenChanges) addToEdits(edits, change);
  for (const [column, edit] of pendingEdits) edits.set(column, combineEdits(edits.get(column), edit));
  return edits;
}

/** The status of the diary entry (`ddcompleted`, `ddcompletedby`) alone isn't worth a notice. */
const isWorkInDiaryLost = ({ discardedColumns }: MergeResult): boolean =>
  discardedColumns.some((column) => !column.startsWith('ddcompleted'));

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

/** Includes rows that the user has deleted, if they are about to be restored because a colleague has changed them. */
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

/** The row on this device (`local`) is read later. */
interface ChangedRow extends Omit<RowToMerge, 'local'> {
  edits: Map<string, ColumnEdit>;
}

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
