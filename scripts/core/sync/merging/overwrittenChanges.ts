import { type Db, database } from '#database/database';
import type { Taken } from '#database/rows';
import { type MergeableChange, parseMergeableChange, prepareChangeInsert } from '#database/writing/loggedChange';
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
import { decidingColumnOf, isFoundOnlyIn, isOnlyTaxChanged, type ValuesByColumn } from './mergeColumns';
import { checkResultColumnOf, isListOrNotes } from './mergeRules';
import { addToEdits, type ColumnEdit, lastUpdatedOf } from './pendingEdits';

/*
 * The office stores whole rows. So if Ann and Ben change the same row and send it at the same moment, Ben's phone also
 * sends the old values of the columns that Ann has changed, and overwrites her work.
 *
 * Therefore a phone remembers the changes that the office has acknowledged, in the table `Taken`, until it has received
 * the next updates of their jobs. If Ann's phone then sees that her change is missing in the office's row, and that the
 * row was written by somebody who didn't know of it, it sends the change again.
 */

/** Returns the jobs with acknowledged changes that a colleague may have overwritten. */
export const readJobsToVerify = async (db: Db): Promise<string[]> =>
  (await database.qp<{ job: string }>({ query: 'SELECT DISTINCT sfk AS job FROM Taken', db })).map(({ job }) => job);

/** Returns the changes that the office has acknowledged a short while ago. */
export const readAcknowledgedChanges = async ({ db }: SyncRun): Promise<readonly MergeableChange[]> =>
  (await database.qp<Taken>({ query: 'SELECT * FROM Taken', db })).map(parseMergeableChange);

const isCounted = ({ valueOrigins }: MergeableChange, column: string): boolean => valueOrigins[column] === 'counted';

const splitIntoParts = (text = ''): string[] => text.split(/[\n,]/).flatMap((part) => part.trim() || []);

/**
 * Whether a list or notes contain a change: everything that it has added, and nothing that it has removed. For example,
 * the change from "Ann,Ben" to "Ann,Cem" is in "Cem,Dora", but not in "Ann,Ben,Cem".
 */
export function containsChanges(text: string, changedText: string, base?: string): boolean {
  const parts = splitIntoParts(text);
  const changedParts = splitIntoParts(changedText);
  const baseParts = splitIntoParts(base);
  return [...changedParts, ...baseParts].every((part) => {
    const isWanted = changedParts.includes(part);
    const isChanged = isWanted !== baseParts.includes(part);
    return !isChanged || isWanted === parts.includes(part);
  });
}

/**
 * Whether a colleague has overwritten what this device has changed in a column, although the office had acknowledged
 * it. For example, Ann has changed the room of an item from "Hall" to "Attic". If the office has "Hall" again, then Ben
 * has sent the item without knowing of Ann's change. If it has "Cellar", Ben has changed the room as well, and "Cellar"
 * stays.
 *
 * `changes` are all acknowledged changes of the row (`local` here, `remote` at the office), and `change` is the one in
 * question.
 */
function isOverwritten(
  column: string,
  change: MergeableChange,
  changes: readonly MergeableChange[],
  local: ValuesByColumn,
  remote: ValuesByColumn,
): boolean {
  const remoteValue = remote[column];
  if (remoteValue === undefined || isSameValue(remoteValue, local[column])) return false;

  // A colleague has found the item since, so it is no longer missing.
  const isProblemColumn = problemTypes.some((problem) => problem.column === column);
  if (isProblemColumn && checkResultColumns.some((result) => isFoundOnlyIn(remote, local, result))) return false;

  const edits = new Map<string, ColumnEdit>();
  for (const acknowledged of changes) addToEdits(edits, acknowledged);
  const [base, ...sentValues] = edits.get(column)?.possibleServerValues ?? [];
  // The value was changed here and changed back, so there is nothing to send.
  if (isSameValue(local[column], base)) return false;

  // If a value was changed twice, a colleague who only knew of the first change sends that value again. This can't be
  // said of checks, which are recognised by their time, nor of numbers to which two people may have counted. What was
  // changed together with a quantity, such as the insurance, follows the quantity.
  const resultColumn = checkResultColumnOf(column);
  const isPlainValue = !isCheckResultColumn(resultColumn) && !Object.values(change.valueOrigins).includes('counted');
  if (isPlainValue && isSameValue(remoteValue, change.possibleServerValues[column]?.[0])) return true;

  // The office has a value that was sent from here. It has only been changed here since.
  if (sentValues.some((sentValue) => isSameValue(remoteValue, sentValue))) return false;

  if (isListOrNotes(column)) return !containsChanges(String(remoteValue), String(local[column]), base);
  const hasOldValue = isSameValue(remoteValue, '') || isSameValue(remoteValue, base);
  // Any other number lacks what was counted here.
  const isCountMissing = changes.some((acknowledged) => isCounted(acknowledged, column));
  // The office has the price from before the change, but with another tax.
  const hasOldPrice = isOnlyTaxChanged({ local: remote, edits }, column);
  const isFoundOnlyHere = isFoundOnlyIn(local, remote, resultColumn);
  return hasOldValue || isCountMissing || hasOldPrice || isFoundOnlyHere;
}

/**
 * Returns the number that a column would have on this device if these changes had not counted it up or down. For
 * example, 18 without the counts from 10 to 12 and from 12 to 15 is 13.
 */
function subtractCounts(column: string, local: ValuesByColumn, changes: readonly MergeableChange[]): string {
  // Changes that were sent together all remember the same sent number. So they are one count, from the first to the
  // last.
  const changesByRequest = groupBy(changes, ({ sentAt }) => sentAt).values();
  const counts = [...changesByRequest].map((sentTogether) => {
    const numberBefore = sentTogether[0]!.possibleServerValues[column]?.[0];
    const sentNumber = sentTogether.at(-1)!.possibleServerValues[column]?.at(-1);
    return toDecimal(sentNumber).minus(toDecimal(numberBefore));
  });
  return sum([local[column], sum(counts).negated()]).toString();
}

/**
 * Whether the person who has last written the office's row didn't know of this change. The time in the row tells: all
 * phones use the office's clock, and a phone that has received the change writes a time that is more than a second
 * later.
 */
export const isUnknownToWriter = ({ sentAt }: MergeableChange, remote: ReceivedRow | ValuesByColumn): boolean =>
  lastUpdatedOf(remote) <= Date.parse(sentAt) + SECOND;

/**
 * Whether a colleague has overwritten the result of a check that was made here, such as "Loading". For example, Ann has
 * found an item at 8:15. If the office has another result, and still the time from before 8:15, then Ben has sent the
 * item without knowing of Ann's check. If Ben had made the check again, it would have a new time.
 *
 * `column` is one of the columns of the check: its result, time, person, date, location or comment.
 */
function isCheckOverwritten(
  column: string,
  change: MergeableChange,
  local: ValuesByColumn,
  remote: ValuesByColumn,
): boolean {
  // For example 3 for "rcmarkby3".
  const checkNumber = Number(/^rcmark\D+(\d+)/.exec(column)?.[1]);
  if (!checkNumber) return false;
  const { result, time } = columnsOfCheck(checkNumber);
  const [localName, remoteName] = [local, remote].map((row) => splitCheckNames(row.rcmarktypeall)[checkNumber - 1]);
  return (
    localName === remoteName &&
    change.columns.includes(time) &&
    !isSameValue(remote[result], local[result]) &&
    !isSameValue(remote[column], local[column]) &&
    isSameValue(remote[time], change.possibleServerValues[time]?.[0])
  );
}

/** An acknowledged change, with those of its columns that a colleague has overwritten. */
interface OverwrittenChange {
  change: MergeableChange;
  columns: readonly string[];
}

/**
 * Creates the change that is sent again because a colleague has overwritten these columns of it. The office now has the
 * values from before the change. For a number that was counted up, this is the local number without the counts that the
 * office lacks.
 */
function createRepeatedChange(
  { change, columns }: OverwrittenChange,
  overwrittenChanges: readonly OverwrittenChange[],
  local: ValuesByColumn,
  remote: ValuesByColumn,
): MergeableChange {
  const officeValues = columns.map((column) => {
    const changesOfColumn = overwrittenChanges.filter((other) => other.columns.includes(column));
    const counts = changesOfColumn.map((other) => other.change);
    const base = isCounted(change, column)
      ? subtractCounts(column, local, counts)
      : change.possibleServerValues[column]?.[0];
    return [column, base === undefined ? [] : [base]];
  });
  return {
    ...change,
    columns: [...new Set([...columns, 'lastupdated'])],
    possibleServerValues: Object.fromEntries(officeValues),
    sentRowTimestamp: undefined,
    overwritingRowTimestamp: remote.lastupdated,
    sentAt: '',
  };
}

/**
 * Finds out which of the `acknowledged` changes of a row a colleague has overwritten. This happens if two phones send
 * the same row at the same moment, because each sends the whole row. Returns the changes as they have to be sent again,
 * with only the columns that are missing in the office's row.
 */
export function findOverwrittenChanges(
  acknowledged: readonly MergeableChange[],
  local: ValuesByColumn,
  remote: ValuesByColumn,
): MergeableChange[] {
  // Don't send a change twice because of the same row. Whoever has written the same values once more means them.
  const changes = acknowledged.filter((change) => change.overwritingRowTimestamp !== remote.lastupdated);
  const isAnyCheckOverwritten = changes.some((change) =>
    change.columns.some((column) => isCheckOverwritten(column, change, local, remote)),
  );
  // Phones write a new time into each row that they send. If the row still has the time that this device has sent, then
  // the office has corrected the row by hand, and the correction stays.
  const isCorrectedByOffice = acknowledged.some((change) => change.sentRowTimestamp === remote.lastupdated);
  if (isCorrectedByOffice && !isAnyCheckOverwritten) return [];

  const overwrittenChanges = changes.map((change) => {
    const isWriterUnaware = isAnyCheckOverwritten || isUnknownToWriter(change, remote);
    const columns = change.columns.filter(
      (column) =>
        isCheckOverwritten(column, change, local, remote) ||
        (isWriterUnaware && isOverwritten(decidingColumnOf(column, local, remote), change, changes, local, remote)),
    );
    return { change, columns };
  });

  return overwrittenChanges
    .filter(({ columns }) => columns.length)
    .map((overwrittenChange) => createRepeatedChange(overwrittenChange, overwrittenChanges, local, remote));
}

/** Moves acknowledged changes back into the change log, so that they are sent again. */
export const prepareResending = (changes: readonly MergeableChange[]): Statement[] => [
  ...changes.map(prepareChangeInsert),
  {
    sql: 'DELETE FROM Taken WHERE tableID IN (SELECT value FROM json_each(?))',
    values: [JSON.stringify(changes.map(({ changeId }) => changeId))],
  },
];

/** How long a colleague's request may take to reach the office, in milliseconds. */
const LONGEST_DELIVERY = 180_000;

/**
 * Forgets the acknowledged changes of these jobs, because their updates have shown whether the office still has the
 * changes. Also forgets those of jobs that are no longer on this device. Changes of the last minutes are kept: a
 * colleague may have written the same row without knowing of them, and the request may still be on its way.
 */
export const prepareAcknowledgedCleanup = (jobs: readonly unknown[]): Statement => ({
  sql: `DELETE FROM Taken WHERE lastupdated < ? AND sfk IN (SELECT value FROM json_each(?))
    OR sfk NOT IN (SELECT rnumber FROM Removal)`,
  values: [timestampOfLastReply(-LONGEST_DELIVERY), JSON.stringify(jobs)],
});
