import { Decimal } from 'decimal.js';
import { parse } from '#database/map/parse';
import { baseValueOf, lastSentValueOf } from '#database/writing/loggedChange';
import { mergeDebriefs, mergeDiaryStatus, mergeNames } from '#records/diary/entryMerging';
import { toDecimal } from '#values/money';
import { mergeTextLines } from '#values/text/lines';
import { mergeAddedNotes } from '#values/text/notes';

/*
 * The rules for merging single columns. The data map (`xml/datamap.xml`) has the rule of each column as an attribute:
 * how the texts of the column are merged, and whether the column must be merged together with another one.
 */

/** Merges a text that was changed on this device and by a colleague. `base` is the text from before both changes. */
export type MergeRule = (base: string, local: string, remote: string) => string;

/** The rules for texts to which several people add, by their names in the data map. */
const mergeRules: Readonly<Record<string, MergeRule | undefined>> = {
  names: mergeNames,
  status: mergeDiaryStatus,
  debrief: mergeDebriefs,
  lines: mergeTextLines,
  notes: (base, local, remote) => mergeAddedNotes(local, remote, [base]),
};

/** Returns the attributes of a column in the data map. */
const traitsOf = (column: string) => parse.map.traits[column.toLowerCase()];

/** Returns the function that merges two texts of this column, or undefined if only one of the texts can stay. */
export const mergeRuleOf = (column: string): MergeRule | undefined => mergeRules[traitsOf(column)?.mergeRule ?? ''];

/**
 * Whether a column holds a list or notes, so that the texts of two people can be compared entry by entry. Every column
 * with a rule for merging texts holds a list or notes, except for the status of a diary entry.
 */
export const isListOrNotes = (column: string): boolean => ![undefined, mergeDiaryStatus].includes(mergeRuleOf(column));

/**
 * Returns the column with the result of an inventory check, for a column that says who made the check, when or where:
 * "rcmarkoff3" for "rcmarkby3". All of these values have to come from the same person. Returns any other column as it
 * is.
 */
export const checkResultColumnOf = (column: string): string => traitsOf(column)?.resultColumn ?? column;

/**
 * Returns the column with a price, for the column with the tax that the price includes: "cidrate" for "cidratetax".
 * Returns undefined for any other column.
 */
export const priceColumnOf = (taxColumn: string): string | undefined => traitsOf(taxColumn)?.rateColumn;

const countDecimals = (number: string): number => number.split('.')[1]?.length ?? 0;

/**
 * Merges a number that two people have incremented or decremented, so that the changes of both are included. For
 * example, a job has 10 boxes. If each of two people adds 5, there are 20.
 *
 * `baseAndSentValues` are the number from before the local change, and the numbers that were sent without a reply. If
 * the server has stored the last sent number, only what was added since then has to be added.
 */
export function mergeIncrementedNumbers(local: string, remote: string, baseAndSentValues: readonly string[]): string {
  // A number may be empty if nobody has entered it yet.
  const localNumber = toDecimal(local);
  const remoteNumber = toDecimal(remote);
  const base = toDecimal(baseValueOf(baseAndSentValues) ?? local);
  const lastSent = toDecimal(lastSentValueOf(baseAndSentValues) ?? local);
  // The server may never have received the sent number. This is likely if the colleague would otherwise have changed
  // the number in the opposite direction. For example, 10 became 15 here, and the server has 12. Then the colleague has
  // probably added 2 to 10, and not subtracted 3 from 15.
  const isSentNumberLost = localNumber.gt(base) !== remoteNumber.gt(lastSent);
  const localIncrease = localNumber.minus(isSentNumberLost ? base : lastSent);
  const total = remoteNumber.plus(localIncrease);
  const minimum = Decimal.min(0, remoteNumber);
  return Decimal.max(minimum, total).toFixed(Math.max(countDecimals(local), countDecimals(remote)));
}
