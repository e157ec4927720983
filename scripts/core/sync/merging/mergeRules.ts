import { Decimal } from 'decimal.js';
import { parse } from '#database/map/parse';
import { baseValueOf, lastSentValueOf } from '#database/writing/loggedChange';
import { mergeDebriefs, mergeDiaryStatus, mergeNames } from '#records/diary/entryMerging';
import { toDecimal } from '#values/money';
import { mergeTextLines } from '#values/text/lines';
import { mergeAddedNotes } from '#values/text/notes';

/*
 * What the data map (`xml/datamap.xml`) says about merging a column: how two texts are merged, and whether the column
 * must be merged together with another one.
 */

export type MergeRule = (base: string, local: string, remote: string) => string;

/** By their names in the data map. */
const mergeRules: Readonly<Record<string, MergeRule | undefined>> = {
  names: mergeNames,
  status: mergeDiaryStatus,
  debrief: mergeDebriefs,
  lines: mergeTextLines,
  notes: (base, local, remote) => mergeAddedNotes(local, remote, [base]),
};

const traitsOf = (column: string) => parse.map.traits[column.toLowerCase()];

/** Without a rule, only one of the two texts can stay. */
export const mergeRuleOf = (column: string): MergeRule | undefined => mergeRules[traitsOf(column)?.mergeRule ?? ''];

/** All merge rules are for lists and notes, except for that of the status of a diary entry. */
export const isListOrNotes = (column: string): boolean => ![undefined, mergeDiaryStatus].includes(mergeRuleOf(column));

/**
 * Returns "rcmarkoff3" for "rcmarkby3", because the person, time and location of a check must fit its result. Returns
 * any other column as it is.
 */
export const checkResultColumnOf = (column: string): string => traitsOf(column)?.resultColumn ?? column;

/** Returns "cidrate" for "cidratetax", which is the tax that this price includes. */
export const priceColumnOf = (taxColumn: string): string | undefined => traitsOf(taxColumn)?.rateColumn;

const countDecimals = (number: string): number => number.split('.')[1]?.length ?? 0;

/**
 * Adds up the changes of both people. If a job has 10 boxes and each of them adds 5, there are 20.
 *
 * If the server has stored a number that was sent without a reply, only what was added since then has to be added.
 */
export function mergeIncrementedNumbers(local: string, remote: string, serverValues: readonly string[]): string {
  const localNumber = toDecimal(local);
  const remoteNumber = toDecimal(remote);
  const base = toDecimal(baseValueOf(serverValues) ?? local);
  const lastSent = toDecimal(lastSentValueOf(serverValues) ?? local);
  // The server may never have received the sent number. This is likely if the colleague would otherwise have changed
  // the number in the opposite direction: 10 became 15 here, and the server has 12. Then the colleague has probably
  // added 2 to 10, and not subtracted 3 from 15.
  const isSentNumberLost = localNumber.gt(base) !== remoteNumber.gt(lastSent);
  const localIncrease = localNumber.minus(isSentNumberLost ? base : lastSent);
  const total = remoteNumber.plus(localIncrease);
  const minimum = Decimal.min(0, remoteNumber);
  return Decimal.max(minimum, total).toFixed(Math.max(countDecimals(local), countDecimals(remote)));
}
