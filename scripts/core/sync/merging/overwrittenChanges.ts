import { type Db, database } from '#database/database';
import type { Taken } from '#database/rows';
import { type MergeableChange, parseMergeableChange, prepareChangeInsert } from '#database/writing/loggedChange';
import { SECOND, timestampOfLastReply } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { columnsOfCheck, isResultColumn, resultColumns, splitCheckNames } from '#records/items/checks/checkColumns';
import { problemTypes } from '#records/items/checks/problemTypes';
import { groupBy } from '#values/lists';
import { sum, toDecimal } from '#values/money';
import { isSameValue } from '../receiving/keys';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import {
  checkResultColumnOf,
  decidingColumnOf,
  isFoundOnlyIn,
  isOnlyTaxChanged,
  type ValuesByColumn,
} from './mergeColumns';
import { isListOrNotes } from './mergeRules';
import { addToEdits, type Edit, lastUpdatedOf } from './pendingEdits';

/*
 * Colleagues whose phones find the network at the same moment send without having heard of each other. The office stores
 * whole rows, so who comes second puts back what the first has just changed. Therefore what the office has taken is kept until
 * the news of its job have come. A change that is gone from its row, and of which the row's writer had not heard, waits to be
 * sent once more.
 */

/** The jobs in which a colleague may have written over what was sent. */
export const readJobsToVerify = async (db: Db): Promise<string[]> =>
  (await database.qp<{ job: string }>({ query: 'SELECT DISTINCT sfk AS job FROM Taken', db })).map(({ job }) => job);

export const readAcknowledged = async ({ db }: SyncRun): Promise<readonly MergeableChange[]> =>
  (await database.qp<Taken>({ query: 'SELECT * FROM Taken', db })).map(parseMergeableChange);

const isCounted = ({ origins }: MergeableChange, column: string): boolean => origins[column] === 'counted';

const partsOf = (text = ''): string[] => text.split(/[\n,]/).flatMap((part) => part.trim() || []);

/** Whether a text to which several people add has what was added here, and lacks what was taken out. */
export function containsChanges(theirs: string, own: string, before?: string): boolean {
  const [now, then, there] = [own, before, theirs].map(partsOf) as [string[], string[], string[]];
  const isUntouched = (part: string) => now.includes(part) === then.includes(part);
  return [...now, ...then].every((part) => isUntouched(part) || now.includes(part) === there.includes(part));
}

/**
 * What was added to a list or a count is lost in whatever else stands there, and a piece that was found where it is missing.
 * Any other cell is, when it says again what it said before this change, or before the first. Else nothing is where the office
 * has what it got: this device may have gone on since; nor where this device says what was there before the first, such as a
 * colleague's tick.
 */
function isLost(
  column: string,
  change: MergeableChange,
  changes: readonly MergeableChange[],
  own: ValuesByColumn,
  theirs: ValuesByColumn,
): boolean {
  if (theirs[column] === undefined || isSameValue(theirs[column], own[column])) return false;
  const isTrouble = problemTypes.some((trouble) => trouble.column === column);
  if (isTrouble && resultColumns.some((letter) => isFoundOnlyIn(theirs, own, letter))) return false;
  const edits = new Map<string, Edit>();
  for (const each of changes) addToEdits(edits, each);
  const [before, ...sent] = edits.get(column)?.officeValues ?? [];
  if (isSameValue(own[column], before)) return false;
  // A colleague may have heard of the first of two words only, and says it again. A tick has a time of its own, and two may
  // count to the same figure. Insurance and packing follow the quantity, so that they stay or go with it.
  const isWord = !isResultColumn(checkResultColumnOf(column)) && !Object.values(change.origins).includes('counted');
  if (isWord && isSameValue(theirs[column], change.officeValues[column]?.[0])) return true;
  if (sent.some((text) => isSameValue(theirs[column], text))) return false;
  if (isListOrNotes(column)) return !containsChanges(String(theirs[column]), String(own[column]), before);
  return (
    isSameValue(theirs[column], '') ||
    changes.some((each) => isCounted(each, column)) ||
    isSameValue(theirs[column], before) ||
    isOnlyTaxChanged({ local: theirs, edits }, column) ||
    isFoundOnlyIn(own, theirs, checkResultColumnOf(column))
  );
}

/** What a figure would say here without these counts; those of one message went out together. */
function uncounted(column: string, own: ValuesByColumn, changes: readonly MergeableChange[]): string {
  const counts = [...groupBy(changes, ({ sentAt }) => sentAt).values()].map((sent) => {
    const [first, last] = [sent[0]!, sent.at(-1)!].map((change) => change.officeValues[column]);
    return toDecimal(last?.at(-1)).minus(toDecimal(first?.[0]));
  });
  return sum([own[column] as string, sum(counts).negated()]).toString();
}

/** By the office's clock, whatever a phone writes comes after all that it has heard. */
export const isUnknownToWriter = ({ sentAt }: MergeableChange, theirs: ReceivedRow | ValuesByColumn): boolean =>
  lastUpdatedOf(theirs) <= Date.parse(sentAt) + SECOND;

/** The changes of a row as they wait again: of these columns, the office has only what was there before. */
export function findOverwrittenChanges(
  taken: readonly MergeableChange[],
  own: ValuesByColumn,
  theirs: ValuesByColumn,
): MergeableChange[] {
  // Who says the same once more insists on it.
  const changes = taken.filter((change) => change.overwrittenBy !== theirs.lastupdated);
  const [here, there] = [own, theirs].map(({ rcmarktypeall }) => splitCheckNames(rcmarktypeall));
  // Who ticks a piece, or takes that back, says when: where that is as before, he has not heard of this tick.
  const isTickGone = (change: MergeableChange, column: string): boolean => {
    const check = Number(/^rcmark\D+(\d+)/.exec(column)?.[1]);
    const { result, time } = columnsOfCheck(check);
    const isOneCheck = here![check - 1] === there![check - 1];
    const isTick = isOneCheck && change.columns.includes(time) && !isSameValue(theirs[result], own[result]);
    return (
      isTick && !isSameValue(theirs[column], own[column]) && isSameValue(theirs[time], change.officeValues[time]?.[0])
    );
  };
  const hasMissed = changes.some((change) => change.columns.some((column) => isTickGone(change, column)));
  // Whoever works on a phone says when. The office may correct a row by hand, and leave that as it was.
  if (!hasMissed && taken.some((change) => change.sentRowTimestamp === theirs.lastupdated)) return [];
  const lost = changes.map((change) => {
    const isGone = (column: string) =>
      isTickGone(change, column) ||
      ((hasMissed || isUnknownToWriter(change, theirs)) &&
        isLost(decidingColumnOf(column, own, theirs), change, changes, own, theirs));
    return { change, columns: change.columns.filter(isGone) };
  });
  return lost.flatMap(({ change, columns }) => {
    const known = columns.map((column) => {
      const counts = lost.flatMap((one) => (one.columns.includes(column) ? one.change : []));
      const before = isCounted(change, column) ? uncounted(column, own, counts) : change.officeValues[column]?.[0];
      return [column, [before ?? []].flat()];
    });
    const pendingAgain = {
      ...change,
      columns: [...new Set([...columns, 'lastupdated'])],
      officeValues: Object.fromEntries(known),
      sentRowTimestamp: undefined,
      overwrittenBy: theirs.lastupdated,
      sentAt: '',
    };
    return columns.length ? pendingAgain : [];
  });
}

export const prepareResending = (lost: readonly MergeableChange[]): Statement[] => [
  ...lost.map(prepareChangeInsert),
  {
    sql: 'DELETE FROM Taken WHERE tableID IN (SELECT value FROM json_each(?))',
    values: [JSON.stringify(lost.map(({ entryId }) => entryId))],
  },
];

/** So long may a colleague's message be on its way that he has written without having heard. */
const ON_ITS_WAY = 180_000;

/** To be run with the news of these jobs, which say of all that went out long enough before what has become of it. */
export const prepareAcknowledgedCleanup = (jobs: readonly unknown[]): Statement => ({
  sql: `DELETE FROM Taken WHERE lastupdated < ? AND sfk IN (SELECT value FROM json_each(?))
    OR sfk NOT IN (SELECT rnumber FROM Removal)`,
  values: [timestampOfLastReply(-ON_ITS_WAY), JSON.stringify(jobs)],
});
