import { type Db, database } from '#database/database';
import type { AcknowledgedEntry } from '#database/rows';
import {
  baseValueOf,
  lastSentValueOf,
  type MergeableChange,
  parseMergeableChange,
  prepareChangeInsert,
  VALUE_ORIGINS,
} from '#database/writing/loggedChange';
import { SECOND, timestampOfLastReply } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import {
  checkResultColumns,
  columnsOfCheck,
  isCheckResultColumn,
  splitCheckNames,
} from '#records/items/checks/checkColumns';
import { problemTypes } from '#records/items/checks/problemTypes';
import { groupBy } from '#values/lists';
import { sum, toDecimal } from '#values/money';
import { isSameValue } from '../receiving/keys';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { decidingColumnOf, isItemFoundOnlyIn, isOnlyTaxChanged, type ValuesByColumn } from './mergeColumns';
import { checkResultColumnOf, isListOrNotes } from './mergeRules';
import { addToEdits, type ColumnEdit, type EditsByColumn, lastUpdatedOf } from './pendingEdits';

/*
 * Of most tables, a phone sends whole rows. So if Ann and Ben change the same item and send it at the same moment,
 * Ben's phone also sends the old values of the columns that Ann has changed, and overwrites her change on the server.
 * Of some tables, such as the diary, only the changed columns are sent. But there, too, Ben may overwrite Ann's change
 * if both have added a name to the same list.
 *
 * Therefore a phone remembers the changes that the server has acknowledged (table `Taken`), until it has received the
 * next updates of their jobs. If Ann's change is then missing in the server's row, and Ben's phone sent that row
 * without knowing of the change, Ann's phone sends the change again.
 */

/**
 * Returns the numbers of the jobs with acknowledged changes (table `Taken`) that a colleague may have overwritten. The
 * updates of these jobs show whether a change was overwritten.
 */
export const readJobsToVerify = async (db: Db): Promise<string[]> =>
  (await database.qp<{ job: string }>({ query: 'SELECT DISTINCT sfk AS job FROM Taken', db })).map(({ job }) => job);

/** Returns the changes that the server has acknowledged recently, and that a colleague may have overwritten since. */
export const readAcknowledgedChanges = async ({ db }: SyncRun): Promise<readonly MergeableChange[]> =>
  (await database.qp<AcknowledgedEntry>({ query: 'SELECT * FROM Taken', db })).map(parseMergeableChange);

/** Whether a change has incremented or decremented a number. A number that the user has typed doesn't count. */
const isIncremented = ({ valueOrigins }: MergeableChange, column: string): boolean =>
  valueOrigins[column] === VALUE_ORIGINS.incremented;

/** Splits a list with commas, or notes of several lines, into entries. */
const splitIntoEntries = (text = ''): string[] => text.split(/[\n,]/).flatMap((entry) => entry.trim() || []);

/**
 * Whether a list or notes already contain the change from `baseText` to `changedText`: all entries that were added, and
 * none that were removed. For example, "Cem,Dora" contains the change from "Ann,Ben" to "Ann,Cem". "Ann,Ben,Cem"
 * doesn't contain this change, because Ben is still in the list.
 */
export function containsChanges(text: string, changedText: string, baseText?: string): boolean {
  const entries = splitIntoEntries(text);
  const changedEntries = splitIntoEntries(changedText);
  const baseEntries = splitIntoEntries(baseText);
  const addedEntries = changedEntries.filter((entry) => !baseEntries.includes(entry));
  const removedEntries = baseEntries.filter((entry) => !changedEntries.includes(entry));
  return (
    addedEntries.every((entry) => entries.includes(entry)) && !removedEntries.some((entry) => entries.includes(entry))
  );
}

/** A row in which a colleague may have overwritten changes that the server had acknowledged. */
interface ComparedRow {
  /** The row as this device has sent it. */
  local: ValuesByColumn;
  /** The row that the server has now. */
  remote: ValuesByColumn;
  /** The acknowledged changes of the row that a colleague may have overwritten. */
  changes: readonly MergeableChange[];
}

/**
 * Whether a column says that an item has a problem, such as "missing", and a colleague has found the item since. Then
 * the problem was solved, and not overwritten by accident.
 */
function isProblemSolvedByColleague(column: string, { local, remote }: ComparedRow): boolean {
  const isProblemColumn = problemTypes.some((problem) => problem.column === column);
  return isProblemColumn && checkResultColumns.some((result) => isItemFoundOnlyIn(remote, local, result));
}

/**
 * Whether the server is back at the value from before this change. For example, the user has changed a room from "Hall"
 * to "Attic", and then to "Cellar". A colleague's phone that has only received "Attic" sends the item, and the server
 * has "Attic" instead of "Cellar".
 *
 * Always returns false in two cases:
 * - The column belongs to an inventory check. There, `isCheckResultOverwritten` compares the times.
 * - The change has incremented a number. The old number on the server proves nothing, because two people may have
 *   incremented a quantity to the same number. This applies to all columns of the change, because values such as the
 *   insured value were calculated from the quantity.
 */
function isChangeRevertedOnServer(column: string, change: MergeableChange, { remote }: ComparedRow): boolean {
  const hasIncrements = Object.values(change.valueOrigins).includes(VALUE_ORIGINS.incremented);
  // For every column of an inventory check, `checkResultColumnOf` returns the column with the result.
  if (isCheckResultColumn(checkResultColumnOf(column)) || hasIncrements) return false;
  return isSameValue(remote[column], baseValueOf(change.baseAndSentValues[column]));
}

/**
 * Whether the server's value, which differs from the local one, lacks what the user has changed. Otherwise a colleague
 * has changed the column as well, and their value stays. `edits` are all acknowledged changes of the row.
 */
function lacksEdit(column: string, { local, remote, changes }: ComparedRow, edits: EditsByColumn): boolean {
  const baseValue = baseValueOf(edits.get(column)?.baseAndSentValues);
  if (isListOrNotes(column)) return !containsChanges(String(remote[column]), String(local[column]), baseValue);
  const hasOldValue = isSameValue(remote[column], '') || isSameValue(remote[column], baseValue);
  // If the number was incremented here, any other number on the server lacks the increment.
  const isIncrementMissing = changes.some((change) => isIncremented(change, column));
  // The server has the old net price with another tax, so the colleague has only changed the tax, and didn't know the
  // new price.
  const hasOldPriceWithOtherTax = isOnlyTaxChanged({ local: remote, edits }, column);
  const isFoundOnlyHere = isItemFoundOnlyIn(local, remote, checkResultColumnOf(column));
  return hasOldValue || isIncrementMissing || hasOldPriceWithOtherTax || isFoundOnlyHere;
}

/**
 * Whether a colleague has overwritten an acknowledged change of a column. For example, Ann has changed the room of an
 * item from "Hall" to "Attic". If the server has "Hall" again, Ben has sent the item without knowing of Ann's change.
 * If the server has "Cellar", Ben has changed the room as well, and "Cellar" stays.
 */
function isColumnOverwritten(column: string, change: MergeableChange, row: ComparedRow): boolean {
  const localValue = row.local[column];
  const remoteValue = row.remote[column];
  if (remoteValue === undefined || isSameValue(remoteValue, localValue)) return false;
  if (isProblemSolvedByColleague(column, row)) return false;

  const edits = new Map<string, ColumnEdit>();
  for (const changeOfRow of row.changes) addToEdits(edits, changeOfRow);
  const [baseValue, ...sentValues] = edits.get(column)?.baseAndSentValues ?? [];
  // The user has changed the value back, so the server can't lack a change of the user.
  if (isSameValue(localValue, baseValue)) return false;
  if (isChangeRevertedOnServer(column, change, row)) return true;
  // The server has a value that this device has sent earlier, so no colleague has overwritten it.
  if (sentValues.some((sentValue) => isSameValue(remoteValue, sentValue))) return false;
  return lacksEdit(column, row, edits);
}

/**
 * Returns the number that a column would have on this device without the increments of these changes. For example, if
 * two changes have added 2 and 3 to a quantity that is now 18, the result is 13.
 */
function subtractIncrements(column: string, local: ValuesByColumn, changes: readonly MergeableChange[]): string {
  // Changes that were sent in the same request all remember the same sent number, which includes all their increments.
  // So they are treated as one increment, from the number before the first change to the sent number.
  const changesByRequest = groupBy(changes, ({ sentAt }) => sentAt).values();
  const increments = [...changesByRequest].map((changesOfRequest) => {
    const numberBefore = baseValueOf(changesOfRequest[0]!.baseAndSentValues[column]);
    const sentNumber = lastSentValueOf(changesOfRequest.at(-1)!.baseAndSentValues[column]);
    return toDecimal(sentNumber).minus(toDecimal(numberBefore));
  });
  return sum([local[column], sum(increments).negated()]).toString();
}

/**
 * Whether the colleague who has last written the server's row didn't know of this change. All phones use the server's
 * time for the timestamp of a row. If the colleague's phone had received the change, its timestamp would be more than a
 * second later.
 */
export const isUnknownToColleague = ({ sentAt }: MergeableChange, remote: ReceivedRow | ValuesByColumn): boolean =>
  lastUpdatedOf(remote) <= Date.parse(sentAt) + SECOND;

/**
 * Whether a colleague has accidentally overwritten the result of an inventory check, such as "Loading". For example,
 * Ann finds an item at 8:15. Ben's phone hasn't received Ann's result, and sends the item with the old result and the
 * old time. So the old time on the server shows that Ann's result was overwritten. If Ben had checked the item again,
 * the result would have a new time.
 *
 * `column` is one of the columns of the check: its result, time, person, date, location or comment.
 */
function isCheckResultOverwritten(column: string, change: MergeableChange, { local, remote }: ComparedRow): boolean {
  // Each check of a job has a number, which is part of the column names: 3 for "rcmarkby3".
  const checkNumber = Number(/^rcmark\D+(\d+)/.exec(column)?.[1]);
  if (!checkNumber) return false;
  const { result: resultColumn, time: timeColumn } = columnsOfCheck(checkNumber);
  const checkNameIn = ({ rcmarktypeall: checkNames }: ValuesByColumn) => splitCheckNames(checkNames)[checkNumber - 1];
  const timeBeforeChange = baseValueOf(change.baseAndSentValues[timeColumn]);
  return (
    checkNameIn(local) === checkNameIn(remote) &&
    change.columns.includes(timeColumn) &&
    !isSameValue(remote[resultColumn], local[resultColumn]) &&
    !isSameValue(remote[column], local[column]) &&
    isSameValue(remote[timeColumn], timeBeforeChange)
  );
}

/** An acknowledged change, with those of its columns that a colleague has overwritten. */
interface OverwrittenChange {
  change: MergeableChange;
  columns: readonly string[];
}

/**
 * Finds the columns of each change that a colleague has overwritten. `isAnyCheckResultOverwritten` means that the
 * colleague has certainly sent an old version of the row.
 */
const findOverwrittenColumns = (row: ComparedRow, isAnyCheckResultOverwritten: boolean): OverwrittenChange[] =>
  row.changes.map((change) => {
    // The timestamp of the server's row shows whether the colleague's phone knew this change.
    const canBeOverwritten = isAnyCheckResultOverwritten || isUnknownToColleague(change, row.remote);
    const isOverwritten = (column: string) => {
      if (isCheckResultOverwritten(column, change, row)) return true;
      const decidingColumn = decidingColumnOf(column, row.local, row.remote); // the price, if the column is its tax
      return canBeOverwritten && isColumnOverwritten(decidingColumn, change, row);
    };
    return { change, columns: change.columns.filter(isOverwritten) };
  });

/**
 * Creates the change that is sent again because a colleague has overwritten these columns. The colleague's phone didn't
 * know the change, so the server is back at the old values. The old values become the base of the repeated change.
 *
 * If the change has incremented a number, the number on the server is calculated: the local number minus all
 * overwritten increments. For example, the local quantity is 18, and increments of 2 and 3 were overwritten. Then the
 * base is 13.
 */
function createRepeatedChange(
  { change, columns }: OverwrittenChange,
  overwrittenChanges: readonly OverwrittenChange[],
  { local, remote }: ComparedRow,
): MergeableChange {
  const findServerValue = (column: string): string | undefined => {
    if (!isIncremented(change, column)) return baseValueOf(change.baseAndSentValues[column]);
    const changesOfColumn = overwrittenChanges.filter((overwritten) => overwritten.columns.includes(column));
    const incrementingChanges = changesOfColumn.map((overwritten) => overwritten.change);
    return subtractIncrements(column, local, incrementingChanges);
  };
  // Each column has a list with only the base, because the repeated change wasn't sent yet.
  const baseValues = columns.map((column) => {
    const serverValue = findServerValue(column);
    return [column, serverValue === undefined ? [] : [serverValue]];
  });
  return {
    ...change,
    columns: [...new Set([...columns, 'lastupdated'])],
    baseAndSentValues: Object.fromEntries(baseValues),
    sentRowTimestamp: undefined,
    overwritingRowTimestamp: remote.lastupdated,
    sentAt: '',
  };
}

/**
 * Finds the changes of a row that the server has acknowledged, but that a colleague has overwritten since. This happens
 * if two phones send the same row at the same moment, because the second phone also sends old values. Returns these
 * changes, ready to be sent again, with only the columns in which the server's row (`remote`) lacks the change.
 */
export function findOverwrittenChanges(
  acknowledgedChanges: readonly MergeableChange[],
  local: ValuesByColumn,
  remote: ValuesByColumn,
): MergeableChange[] {
  // Don't repeat a change twice because of the same version of the server's row. If the server has this version once
  // more, the colleague has sent the same row a second time, which counts as intended.
  const changes = acknowledgedChanges.filter((change) => change.overwritingRowTimestamp !== remote.lastupdated);
  const row = { local, remote, changes };
  const isAnyCheckResultOverwritten = changes.some((change) =>
    change.columns.some((column) => isCheckResultOverwritten(column, change, row)),
  );
  // Phones give each row that they send a new timestamp. If the server's row still has the timestamp of this device, no
  // colleague has sent it since. So the office has corrected the row, and the correction stays.
  const isCorrectedByOffice = acknowledgedChanges.some((change) => change.sentRowTimestamp === remote.lastupdated);
  // But the old time of an inventory check proves that its result was overwritten by accident.
  if (isCorrectedByOffice && !isAnyCheckResultOverwritten) return [];

  const overwrittenChanges = findOverwrittenColumns(row, isAnyCheckResultOverwritten);
  return overwrittenChanges
    .filter(({ columns }) => columns.length)
    .map((overwrittenChange) => createRepeatedChange(overwrittenChange, overwrittenChanges, row));
}

/** Moves acknowledged changes from the table `Taken` back into the change log, so that they are sent again. */
export const prepareResending = (changes: readonly MergeableChange[]): Statement[] => [
  ...changes.map(prepareChangeInsert),
  {
    sql: 'DELETE FROM Taken WHERE tableID IN (SELECT value FROM json_each(?))',
    values: [JSON.stringify(changes.map(({ changeId }) => changeId))],
  },
];

/** The longest time that a colleague's request may take to reach the server, in milliseconds. */
const MAX_UPLOAD_TIME = 180_000;

/**
 * Prepares the statement that deletes the acknowledged changes of these jobs (table `Taken`). They were only remembered
 * in case a colleague overwrites them on the server. When the updates of a job are merged, every overwritten change
 * becomes pending again, and the others are no longer needed. Changes of jobs that are no longer on this device are
 * deleted, too.
 *
 * Changes of the last three minutes stay. A colleague may have sent the same row without knowing of them, and that
 * request may not have reached the server yet.
 */
export const prepareCleanupOfAcknowledgedChanges = (jobNumbers: readonly unknown[]): Statement => ({
  sql: `DELETE FROM Taken WHERE lastupdated < ? AND sfk IN (SELECT value FROM json_each(?))
    OR sfk NOT IN (SELECT rnumber FROM Removal)`,
  values: [timestampOfLastReply(-MAX_UPLOAD_TIME), JSON.stringify(jobNumbers)],
});
