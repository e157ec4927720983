import { database, type TableName } from '#database/database';
import type { MergeableChange } from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { createMovedNotice } from '#records/diary/movedEntries';
import { isCheckColumn } from '#records/items/checks/checkColumns';
import type { IncomingRows } from '../receiving/incoming';
import type { Renumbering } from '../receiving/renumber';
import type { SyncRun } from '../run/run';
import { findEntriesFinishedByLine, treatFilledTimesAsEntered } from './diaryHours';
import {
  type MergeInput,
  type MergeResult,
  mergeColumns,
  pickColumns,
  solvedProblemValues,
  type ValuesByColumn,
} from './mergeColumns';
import { isListOrNotes } from './mergeRules';
import { containsChanges, findOverwrittenChanges, isUnknownToWriter, prepareResending } from './overwrittenChanges';
import { addToEdits, combineEdits, type Edit, prepareRebasedEdits, readPendingEdits } from './pendingEdits';
import { prepareLoggedUpdate, prepareRowUpdate } from './rowUpdates';

/* Stores what has come of rows in which two have written. */

const visitLetter = ['clcheckedoff'];

/** What the check of a piece at a visit says of the piece itself. */
const ofPiece = (changes: ValuesByColumn, { clcustid }: ValuesByColumn): Statement[] =>
  prepareLoggedUpdate('Remcost', changes, `Y${clcustid}`, { key: 'rcinvent || riid' });

/** Writes what has come of a row; what nobody here has entered goes to the office as well. */
function write(
  run: SyncRun,
  { table, local, received, edits }: MergeInput,
  { conflicts, changes, itemChanges }: MergeResult,
): Statement[] {
  const id = Number(local.tableID);
  const others = pickColumns(changes, (column) => !edits.has(column));
  // A message that is being written names only what was edited before it.
  if (Object.keys({ ...others, ...itemChanges }).length) run.syncResult.needsAnotherRequest = true;
  // Who goes on in the other's words, or works out what follows from both, knows of them: the time of the row says so. Ticks
  // say it themselves, and so do joined texts that have all words of both.
  const saysIt = (column: string) =>
    isListOrNotes(column) &&
    containsChanges(changes[column] ?? local[column] ?? '', received[column] ?? '', edits.get(column)?.officeValues[0]);
  const isKnowing =
    !!Object.keys(others).length || conflicts.some((column) => !isCheckColumn(column) && !saysIt(column));
  const stamp: ValuesByColumn = isKnowing ? { lastupdated: timestampForMerge() } : {};
  return [
    ...prepareRebasedEdits(table, id, received, conflicts),
    ...prepareLoggedUpdate(table, others, id),
    ...ofPiece(itemChanges, local),
    ...prepareRowUpdate(table, { ...pickColumns(changes, (column) => edits.has(column)), ...stamp }, id),
  ];
}

/** Lays a row under what waits of it, and of what was sent under that which a colleague has written over. */
function mergeRow(
  run: SyncRun,
  pair: MergeInput,
  sent: readonly MergeableChange[],
  isAnswer: boolean,
  notices: IncomingRows['notices'],
): Statement[] {
  const { table, local, received } = pair;
  const asSent = [...pair.edits].map(([column, { officeValues }]) => [column, officeValues[0] ?? local[column]]);
  const lost = findOverwrittenChanges(sent, { ...local, ...Object.fromEntries(asSent) }, received);
  const edits = new Map<string, Edit>();
  for (const change of lost) addToEdits(edits, change);
  // What waits has been entered since.
  for (const [column, edit] of pair.edits) edits.set(column, combineEdits(edits.get(column), edit));
  // Who has found at a visit what was missed here may have sent at the same moment.
  const hasMet = sent.some((change) => isUnknownToWriter(change, received));
  if (!edits.size) return hasMet ? ofPiece(solvedProblemValues(pair, visitLetter, new Set(visitLetter)), local) : [];
  const joined = mergeColumns({ ...pair, edits }, isAnswer);
  const statements = write(run, { ...pair, edits }, joined);
  if (joined.discarded.some((column) => !column.startsWith('ddcompleted')))
    notices.push(createMovedNotice(local, received, joined.discarded));
  if (!lost.length) return statements;
  run.syncResult.needsAnotherRequest = true;
  const again = new Set(lost.flatMap(({ columns }) => columns));
  const there = pickColumns(received, (column) => again.has(column) && column !== 'lastupdated');
  const known = prepareRebasedEdits(table, Number(local.tableID), there, Object.keys(there));
  // What waits again stays as it is here.
  for (const column of again) delete received[column];
  return [...prepareResending(lost), ...known, ...statements];
}

/**
 * For the transaction that lays the received rows of these tables under the edits that still wait, and under those of the
 * `taken` ones that a colleague has written over.
 */
export async function prepareMergedRows(
  run: SyncRun,
  { rowsToStore, settledChanges, notices, acknowledgedRows, undeletedRows }: IncomingRows,
  renumbered: readonly Renumbering[],
  taken: readonly MergeableChange[],
  isWanted: (table: string) => boolean,
): Promise<Statement[]> {
  const numbers = new Map<string | undefined, string>(renumbered.map(({ from, to }) => [from, to]));
  const answering = new Set<unknown>(Object.values(acknowledgedRows).flat());
  const statements: Statement[] = [];
  for (const [table, rows] of Object.entries(rowsToStore).filter(([name]) => isWanted(name))) {
    const received = new Map(rows.flatMap((row) => (row.tableID ? [[Number(row.tableID), row]] : [])));
    const edits = received.size
      ? await readPendingEdits(run, table, new Set(received.keys()), settledChanges)
      : new Map();
    const met = taken.filter((change) => change.table === table && received.has(Number(change.rowId)));
    const val = [...new Set([...edits.keys(), ...met.map(({ rowId }) => Number(rowId))])];
    if (!val.length) continue;
    const finished = table === 'Diary' ? await findEntriesFinishedByLine(run, rowsToStore) : undefined;
    const conditions = [{ name: 'tableID', op: 'in', val }] as const;
    // What was deleted here and comes back is not stored yet.
    const back = (undeletedRows[table] ?? []).map(({ tableID, before }) => ({ ...before, tableID }));
    for (const stored of [...(await database.q({ table: table as TableName, conditions, db: run.db })), ...back]) {
      const before = stored as object as ValuesByColumn;
      const own: ValuesByColumn = { ...before, rpidnumber: numbers.get(before.rpidnumber) ?? before.rpidnumber ?? '' };
      const theirs = received.get(stored.tableID) as Record<string, string>;
      const waiting = edits.get(stored.tableID) ?? new Map<string, Edit>();
      if (finished) treatFilledTimesAsEntered(waiting, finished.has(own.ddid));
      const pair = { table, local: own, received: theirs, edits: waiting };
      const isAnswer = answering.has(theirs);
      const sent = isAnswer ? [] : met.filter(({ rowId }) => Number(rowId) === stored.tableID);
      // A row that can't be joined holds up no other, and nothing that waits. What was changed in it here stands.
      try {
        statements.push(...mergeRow(run, pair, sent, isAnswer, notices));
      } catch (error) {
        database.err('Sync')(error);
      }
    }
  }
  return statements;
}
