import { database, type TableName } from '#database/database';
import type { MergeableChange } from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { createMovedNotice } from '#records/diary/movedEntries';
import { isCheckColumn } from '#records/items/checks/checkColumns';
import type { IncomingRows } from '../receiving/incoming';
import type { Renumbering } from '../receiving/renumber';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { findAppointmentsFinishedByLine, treatFilledTimesAsEntered } from './diaryHours';
import {
  findSolvedProblems,
  type MergeInput,
  type MergeResult,
  mergeColumns,
  pickColumns,
  type ValuesByColumn,
} from './mergeColumns';
import { isListOrNotes } from './mergeRules';
import { containsChanges, findOverwrittenChanges, isUnknownToWriter, prepareResending } from './overwrittenChanges';
import { addToEdits, type ColumnEdit, combineEdits, prepareRebasedEdits, readPendingEdits } from './pendingEdits';
import { prepareLoggedUpdate, prepareRowUpdate } from './rowUpdates';

/*
 * Merges the rows of a reply with the changes that were made on this device, and prepares the statements that store the
 * result. They run in the transaction that stores the reply.
 */

/**
 * The office's row of a change that is sent again still has the old values in these columns. They must not be stored,
 * because the row on this device has the right ones.
 */
export interface ColumnsToSkip {
  receivedRow: ReceivedRow;
  columns: readonly string[];
}

/** The statements that store merged rows, and what must be left out when the received rows themselves are stored. */
export interface MergedRows {
  statements: Statement[];
  columnsToSkip: ColumnsToSkip[];
}

/**
 * Prepares the change of an item that follows from its check at a diary entry: for example, the item is no longer
 * missing. The column `clcustid` of the check has the key of the item.
 */
const prepareItemChanges = (changes: ValuesByColumn, { clcustid }: ValuesByColumn): Statement[] =>
  prepareLoggedUpdate('Remcost', changes, `Y${clcustid}`, { key: 'rcinvent || riid' });

/**
 * Whether a merged row needs a new time in `lastupdated`. By this time, other phones see whether the writer of the row
 * has known the change of a colleague, or has overwritten it without knowing of it.
 *
 * So it is needed if a value was merged from the changes of two people. It isn't needed for checks, which have a time
 * of their own, nor for lists and notes that visibly contain both changes.
 */
function needsNewTimestamp({ local, receivedRow, edits }: MergeInput, { conflicts, changes }: MergeResult): boolean {
  if (Object.keys(changes).some((column) => !edits.has(column))) return true;
  const containsBothChanges = (column: string) => {
    const mergedText = changes[column] ?? local[column] ?? '';
    const base = edits.get(column)?.possibleServerValues[0];
    return isListOrNotes(column) && containsChanges(mergedText, receivedRow[column] ?? '', base);
  };
  return conflicts.some((column) => !isCheckColumn(column) && !containsBothChanges(column));
}

/**
 * Prepares the statements that store a merged row. `edits` are the columns that were edited on this device and are
 * already pending. If the merge has also changed other columns, such as a total, these are added to the change log, so
 * that the office gets them as well.
 */
function prepareMergedRow(run: SyncRun, input: MergeInput, result: MergeResult): Statement[] {
  const { table, local, receivedRow, edits } = input;
  const { conflicts, changes, itemChanges } = result;
  const rowId = Number(local.tableID);
  const editedValues = pickColumns(changes, (column) => edits.has(column));
  const otherValues = pickColumns(changes, (column) => !edits.has(column));
  // The new changes aren't part of a request that is already being prepared.
  if (Object.keys({ ...otherValues, ...itemChanges }).length) run.syncResult.needsAnotherRequest = true;
  const timestamp: ValuesByColumn = needsNewTimestamp(input, result) ? { lastupdated: timestampForMerge() } : {};
  return [
    ...prepareRebasedEdits(table, rowId, receivedRow, conflicts),
    ...prepareLoggedUpdate(table, otherValues, rowId),
    ...prepareItemChanges(itemChanges, local),
    ...prepareRowUpdate(table, { ...editedValues, ...timestamp }, rowId),
  ];
}

/** A received row that has to be merged, with everything that is known about it. */
interface RowToMerge extends MergeInput {
  /** The changes of the row that the office has acknowledged a short while ago. */
  acknowledged: readonly MergeableChange[];
  /** The office has sent the row in reply to a change of this device. */
  isAcknowledgement: boolean;
}

/**
 * Returns the acknowledged changes of a row that a colleague has overwritten. They are compared with the row as it was
 * sent, so without the edits that are still pending.
 */
function findOverwrittenChangesOf({ local, receivedRow, edits, acknowledged }: RowToMerge): MergeableChange[] {
  const valuesBeforeEdits = [...edits].map(([column, edit]) => [column, edit.possibleServerValues[0] ?? local[column]]);
  const sentRow = { ...local, ...Object.fromEntries(valuesBeforeEdits) };
  return findOverwrittenChanges(acknowledged, sentRow, receivedRow);
}

/**
 * Prepares the change of an item that two people have checked at the same diary entry. If it was noted as missing here,
 * and a colleague has found it and sent this at the same moment, the item is no longer missing.
 */
function prepareFoundItem(row: RowToMerge): Statement[] {
  const isSentAtSameMoment = row.acknowledged.some((change) => isUnknownToWriter(change, row.receivedRow));
  if (!isSentAtSameMoment) return [];
  const resultColumn = 'clcheckedoff';
  const solvedProblems = findSolvedProblems(row, [resultColumn], new Set([resultColumn]));
  return prepareItemChanges(solvedProblems, row.local);
}

/**
 * Merges a received row with what was changed in it on this device. For example, Ann has changed the description of an
 * item, and Ben's phone has sent the item with another room: the merged row has both changes.
 *
 * Ben's phone may also have overwritten a change that Ann's phone had already sent. Then this change is merged like a
 * pending one, and is sent again.
 */
function mergeRow(run: SyncRun, row: RowToMerge, notices: IncomingRows['notices']): MergedRows {
  const { table, local, receivedRow, isAcknowledgement } = row;
  const overwrittenChanges = findOverwrittenChangesOf(row);
  const edits = new Map<string, ColumnEdit>();
  for (const change of overwrittenChanges) addToEdits(edits, change);
  // The pending edits were made after the sent ones.
  for (const [column, edit] of row.edits) edits.set(column, combineEdits(edits.get(column), edit));
  if (!edits.size) return { statements: prepareFoundItem(row), columnsToSkip: [] };

  const input = { table, local, receivedRow, edits };
  const result = mergeColumns(input, isAcknowledgement);
  const statements = prepareMergedRow(run, input, result);
  if (result.discardedColumns.some((column) => !column.startsWith('ddcompleted')))
    notices.push(createMovedNotice(local, receivedRow, result.discardedColumns));
  if (!overwrittenChanges.length) return { statements, columnsToSkip: [] };

  // The overwritten changes are sent again. The office now has the received values in their columns.
  run.syncResult.needsAnotherRequest = true;
  const columns = [...new Set(overwrittenChanges.flatMap((change) => change.columns))];
  const rebasedColumns = Object.keys(receivedRow).filter(
    (column) => columns.includes(column) && column !== 'lastupdated',
  );
  const rebasedEdits = prepareRebasedEdits(table, Number(local.tableID), receivedRow, rebasedColumns);
  return {
    statements: [...prepareResending(overwrittenChanges), ...rebasedEdits, ...statements],
    columnsToSkip: [{ receivedRow, columns }],
  };
}

/**
 * Merges the received rows of a table with what was changed in the same rows on this device. These are changes that the
 * office doesn't have yet, and those of the `acknowledged` changes that a colleague has overwritten since. Returns the
 * statements that store the result.
 */
export async function prepareMergedRows(
  run: SyncRun,
  table: string,
  { rowsToStore, settledChangeIds, notices, acknowledgedRows, undeletedRows }: IncomingRows,
  renumbered: readonly Renumbering[],
  acknowledged: readonly MergeableChange[],
): Promise<MergedRows> {
  const merged: MergedRows = { statements: [], columnsToSkip: [] };
  const rows = rowsToStore[table] ?? [];
  const receivedRows = new Map(rows.flatMap((row) => (row.tableID ? [[Number(row.tableID), row]] : [])));
  if (!receivedRows.size) return merged;
  const pendingEdits = await readPendingEdits(run, table, new Set(receivedRows.keys()), settledChangeIds);
  const ofReceivedRows = acknowledged.filter(
    (change) => change.table === table && receivedRows.has(Number(change.rowId)),
  );
  const rowIds = [...new Set([...pendingEdits.keys(), ...ofReceivedRows.map(({ rowId }) => Number(rowId))])];
  if (!rowIds.length) return merged;

  const finishedEntries = table === 'Diary' ? await findAppointmentsFinishedByLine(run, rowsToStore) : undefined;
  const newJobNumbers = new Map<string | undefined, string>(renumbered.map(({ from, to }) => [from, to]));
  const acknowledgements = new Set<unknown>(Object.values(acknowledgedRows).flat());
  const conditions = [{ name: 'tableID', op: 'in', val: rowIds }] as const;
  const storedRows = await database.q({ table: table as TableName, conditions, db: run.db });
  // Rows that were deleted here, and come back because a colleague has worked on them, aren't stored yet.
  const undeleted = (undeletedRows[table] ?? []).map(({ tableID, deletedValues }) => ({ ...deletedValues, tableID }));
  for (const stored of [...storedRows, ...undeleted]) {
    const storedValues = stored as object as ValuesByColumn;
    const rpidnumber = newJobNumbers.get(storedValues.rpidnumber) ?? storedValues.rpidnumber ?? '';
    const local: ValuesByColumn = { ...storedValues, rpidnumber };
    const receivedRow = receivedRows.get(stored.tableID) as Record<string, string>;
    const edits = pendingEdits.get(stored.tableID) ?? new Map<string, ColumnEdit>();
    if (finishedEntries) treatFilledTimesAsEntered(edits, finishedEntries.has(local.ddid));
    const isAcknowledgement = acknowledgements.has(receivedRow);
    const changesOfRow = isAcknowledgement
      ? []
      : ofReceivedRows.filter(({ rowId }) => Number(rowId) === stored.tableID);
    // If a row can't be merged, its local changes stay. All other rows are stored nevertheless.
    try {
      const row = { table, local, receivedRow, edits, acknowledged: changesOfRow, isAcknowledgement };
      const { statements, columnsToSkip } = mergeRow(run, row, notices);
      merged.statements.push(...statements);
      merged.columnsToSkip.push(...columnsToSkip);
    } catch (error) {
      database.err('Sync')(error);
    }
  }
  return merged;
}
