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
 * Of most tables, phones send whole rows. If two of them send the same row at the same moment, a change gets lost:
 *
 * | Time    | What happens                                                                     | On the server |
 * | ------- | -------------------------------------------------------------------------------- | ------------- |
 * | 8:00:00 | Ann moves a chair from the hall to the attic.                                    | Hall          |
 * | 8:01:00 | Ben notes that the chair is torn.                                                | Hall          |
 * | 8:05:00 | Both phones ask for updates before they send. There are none.                    | Hall          |
 * | 8:05:01 | Ann's phone sends the chair, and remembers the acknowledged change (`Taken`).    | Attic         |
 * | 8:05:02 | Ben's phone sends the chair, still with the old room. Ann's change is lost.      | Hall, torn    |
 * | 8:10:00 | Ann's phone receives the chair without her change, and sends the change again.   | Attic, torn   |
 *
 * This was an accident, because the timestamp of Ben's row is 8:01:00. If he had received the chair in the attic and
 * moved it back, the timestamp would be later than 8:05:01, and the chair would stay in the hall.
 *
 * Of the other tables, such as the diary, phones only send the changed columns. But there, too, a change gets lost if
 * both have added a name to the same list.
 */

export const readJobsToVerify = async (db: Db): Promise<string[]> =>
  (await database.qp<{ job: string }>({ query: 'SELECT DISTINCT sfk AS job FROM Taken', db })).map(({ job }) => job);

/** Only the recent ones, which a colleague may have overwritten. */
export const readAcknowledgedChanges = async ({ db }: SyncRun): Promise<readonly MergeableChange[]> =>
  (await database.qp<AcknowledgedEntry>({ query: 'SELECT * FROM Taken', db })).map(parseMergeableChange);

const isIncremented = ({ valueOrigins }: MergeableChange, column: string): boolean =>
  valueOrigins[column] === VALUE_ORIGINS.incremented;

const splitIntoEntries = (text = ''): string[] => text.split(/[\n,]/).flatMap((entry) => entry.trim() || []);

/**
 * "Cem,Dora" contains the change from "Ann,Ben" to "Ann,Cem": Cem was added, and Ben was removed. "Ann,Ben,Cem" doesn't
 * contain this change, because Ben is still in the list.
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

interface ComparedRow {
  /** The row as this device has sent it. */
  local: ValuesByColumn;
  remote: ValuesByColumn;
  changes: readonly MergeableChange[];
}

/** The colleague has found an item that was reported as missing here, so nothing was overwritten by accident. */
function isProblemSolvedByColleague(column: string, { local, remote }: ComparedRow): boolean {
  const isProblemColumn = problemTypes.some((problem) => problem.column === column);
  return isProblemColumn && checkResultColumns.some((result) => isItemFoundOnlyIn(remote, local, result));
}

/**
 * The server is back at the value from before this change. For example, the user has changed a room from "Hall" to
 * "Attic", and then to "Cellar". A colleague's phone that has only received "Attic" sends the item, and the server has
 * "Attic" instead of "Cellar".
 */
function isChangeRevertedOnServer(column: string, change: MergeableChange, { remote }: ComparedRow): boolean {
  const hasIncrements = Object.values(change.valueOrigins).includes(VALUE_ORIGINS.incremented);
  // In an inventory check, `isCheckResultOverwritten` compares the times instead. After an increment, the old number on
  // the server proves nothing, because two people may have incremented a quantity to the same number. This applies to
  // all columns of the change, because values such as the insured value were calculated from the quantity.
  if (isCheckResultColumn(checkResultColumnOf(column)) || hasIncrements) return false;
  return isSameValue(remote[column], baseValueOf(change.possibleServerValues[column]));
}

/** If this is false, a colleague has changed the column as well, and their value stays. */
function lacksEdit(column: string, { local, remote, changes }: ComparedRow, edits: EditsByColumn): boolean {
  const baseValue = baseValueOf(edits.get(column)?.possibleServerValues);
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

function isColumnOverwritten(column: string, change: MergeableChange, row: ComparedRow): boolean {
  const localValue = row.local[column];
  const remoteValue = row.remote[column];
  if (remoteValue === undefined || isSameValue(remoteValue, localValue)) return false;
  if (isProblemSolvedByColleague(column, row)) return false;

  const edits = new Map<string, ColumnEdit>();
  for (const changeOfRow of row.changes) addToEdits(edits, changeOfRow);
  const [baseValue, ...sentValues] = edits.get(column)?.possibleServerValues ?? [];
  // The user has changed the value back, so the server can't lack a change of the user.
  if (isSameValue(localValue, baseValue)) return false;
  if (isChangeRevertedOnServer(column, change, row)) return true;
  // The server has a value that this device has sent earlier, so no colleague has overwritten it.
  if (sentValues.some((sentValue) => isSameValue(remoteValue, sentValue))) return false;
  return lacksEdit(column, row, edits);
}

/** If two changes have added 2 and 3 to a quantity that is now 18, returns 13. */
function subtractIncrements(column: string, local: ValuesByColumn, changes: readonly MergeableChange[]): string {
  // Changes that were sent in the same request all remember the same sent number, which includes all their increments.
  // So they count as one increment, from the number before the first change to the sent number.
  const changesByRequest = groupBy(changes, ({ sentAt }) => sentAt).values();
  const increments = [...changesByRequest].map((changesOfRequest) => {
    const numberBefore = baseValueOf(changesOfRequest[0]!.possibleServerValues[column]);
    const sentNumber = lastSentValueOf(changesOfRequest.at(-1)!.possibleServerValues[column]);
    return toDecimal(sentNumber).minus(toDecimal(numberBefore));
  });
  return sum([local[column], sum(increments).negated()]).toString();
}

/** If the colleague's phone had received the change, the timestamp of its row would be more than a second later. */
export const isUnknownToColleague = ({ sentAt }: MergeableChange, remote: ReceivedRow | ValuesByColumn): boolean =>
  lastUpdatedOf(remote) <= Date.parse(sentAt) + SECOND;

/**
 * Ann finds an item at 8:15. Ben's phone hasn't received her result, and sends the item with the old result and the old
 * time. If Ben had checked the item again, the result would have a new time.
 */
function isCheckResultOverwritten(column: string, change: MergeableChange, { local, remote }: ComparedRow): boolean {
  // "rcmarkby3" belongs to check 3.
  const checkNumber = Number(/^rcmark\D+(\d+)/.exec(column)?.[1]);
  if (!checkNumber) return false;
  const { result: resultColumn, time: timeColumn } = columnsOfCheck(checkNumber);
  const checkNameIn = ({ rcmarktypeall: checkNames }: ValuesByColumn) => splitCheckNames(checkNames)[checkNumber - 1];
  const timeBeforeChange = baseValueOf(change.possibleServerValues[timeColumn]);
  return (
    checkNameIn(local) === checkNameIn(remote) &&
    change.columns.includes(timeColumn) &&
    !isSameValue(remote[resultColumn], local[resultColumn]) &&
    !isSameValue(remote[column], local[column]) &&
    isSameValue(remote[timeColumn], timeBeforeChange)
  );
}

/** `columns` are only those that a colleague has overwritten. */
interface OverwrittenChange {
  change: MergeableChange;
  columns: readonly string[];
}

const findOverwrittenColumns = (row: ComparedRow, isAnyCheckResultOverwritten: boolean): OverwrittenChange[] =>
  row.changes.map((change) => {
    // An overwritten check result proves that the colleague has sent an old version of the row.
    const canBeOverwritten = isAnyCheckResultOverwritten || isUnknownToColleague(change, row.remote);
    const isOverwritten = (column: string) => {
      if (isCheckResultOverwritten(column, change, row)) return true;
      const decidingColumn = decidingColumnOf(column, row.local, row.remote);
      return canBeOverwritten && isColumnOverwritten(decidingColumn, change, row);
    };
    return { change, columns: change.columns.filter(isOverwritten) };
  });

/**
 * The server is back at the old values, which become the base of the repeated change. The old value of an incremented
 * number is calculated from all overwritten increments.
 */
function createRepeatedChange(
  { change, columns }: OverwrittenChange,
  overwrittenChanges: readonly OverwrittenChange[],
  { local, remote }: ComparedRow,
): MergeableChange {
  const findServerValue = (column: string): string | undefined => {
    if (!isIncremented(change, column)) return baseValueOf(change.possibleServerValues[column]);
    const changesOfColumn = overwrittenChanges.filter((overwritten) => overwritten.columns.includes(column));
    const incrementingChanges = changesOfColumn.map((overwritten) => overwritten.change);
    return subtractIncrements(column, local, incrementingChanges);
  };
  const baseValues = columns.map((column) => {
    const serverValue = findServerValue(column);
    return [column, serverValue === undefined ? [] : [serverValue]];
  });
  return {
    ...change,
    columns: [...new Set([...columns, 'lastupdated'])],
    possibleServerValues: Object.fromEntries(baseValues),
    sentRowTimestamp: undefined,
    overwritingRowTimestamp: remote.lastupdated,
    sentAt: '',
  };
}

/** Returns the changes ready to be sent again, with only those columns that a colleague has overwritten. */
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
  // Phones give each row that they change a new timestamp. If the server's row still has the timestamp of this device,
  // no colleague has sent it since. So the office has corrected the row, and the correction stays.
  const isCorrectedByOffice = acknowledgedChanges.some((change) => change.sentRowTimestamp === remote.lastupdated);
  // But the old time of an inventory check proves that its result was overwritten by accident.
  if (isCorrectedByOffice && !isAnyCheckResultOverwritten) return [];

  const overwrittenChanges = findOverwrittenColumns(row, isAnyCheckResultOverwritten);
  return overwrittenChanges
    .filter(({ columns }) => columns.length)
    .map((overwrittenChange) => createRepeatedChange(overwrittenChange, overwrittenChanges, row));
}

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
 * Call this when the updates of these jobs are merged. Then every overwritten change is pending again, and the others
 * are no longer needed. Changes of the last three minutes stay, because a colleague's request may still be on its way.
 */
export const prepareCleanupOfAcknowledgedChanges = (jobNumbers: readonly unknown[]): Statement => ({
  sql: `DELETE FROM Taken WHERE lastupdated < ? AND sfk IN (SELECT value FROM json_each(?))
    OR sfk NOT IN (SELECT rnumber FROM Removal)`,
  values: [timestampOfLastReply(-MAX_UPLOAD_TIME), JSON.stringify(jobNumbers)],
});
