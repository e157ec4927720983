import { Decimal } from 'decimal.js';
import { parse } from '#database/map/parse';
import { mergeDebriefs, mergeDiaryStatus, mergeNames } from '#records/diary/entryMerging';
import { toDecimal } from '#values/money';
import { mergeTextLines } from '#values/text/lines';
import { mergeAddedNotes } from '#values/text/notes';

/*
 * The rules for merging single columns. Which rule a column has is an attribute in the data map (`xml/datamap.xml`):
 * how its text is merged, and whether it belongs to another column and has to be merged together with it.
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

const traitsOf = (column: string) => parse.map.traits[column.toLowerCase()];

/** Returns the function that merges two texts of this column, or undefined if only one of them can stay. */
export const mergeRuleOf = (column: string): MergeRule | undefined => mergeRules[traitsOf(column)?.mergeRule ?? ''];

/** Whether a column holds a list or notes, so that the texts of two people can be compared part by part. */
export const isListOrNotes = (column: string): boolean => ![undefined, mergeDiaryStatus].includes(mergeRuleOf(column));

/**
 * Returns the column with the result of a check, for a column that says who made the check, when or where: "rcmarkoff3"
 * for "rcmarkby3". All of them have to come from the same person. Returns any other column as it is.
 */
export const checkResultColumnOf = (column: string): string => traitsOf(column)?.resultColumn ?? column;

/**
 * Returns the column with the price of a charge, for the column with the tax that is included: "cidrate" for
 * "cidratetax".
 */
export const rateColumnOf = (taxColumn: string): string | undefined => traitsOf(taxColumn)?.rateColumn;

const countDecimals = (number: string): number => number.split('.')[1]?.length ?? 0;

/**
 * Merges a number that two people have counted up or down, so that both counts are in it. For example, a job has 10
 * boxes. If each of two people adds 5, there are 20.
 *
 * `officeValues` has the number from before the local count, and then those that were sent without a reply. The office
 * may have stored them all the same. Then only what was counted since has to be added.
 */
export function mergeCountedValues(local: string, remote: string, officeValues: readonly string[]): string {
  // A number may be empty if nobody has counted yet.
  const localNumber = toDecimal(local);
  const remoteNumber = toDecimal(remote);
  const base = toDecimal(officeValues[0] ?? local);
  const lastSent = toDecimal(officeValues.at(-1) ?? local);
  // The sent number counts as lost if the colleague would otherwise have counted in the opposite direction. For
  // example, 10 became 15 here, and the office has 12: that is rather 10 + 2 than 15 - 3.
  const isSentNumberLost = localNumber.gt(base) !== remoteNumber.gt(lastSent);
  const total = remoteNumber.plus(localNumber).minus(isSentNumberLost ? base : lastSent);
  const minimum = Decimal.min(0, remoteNumber);
  return Decimal.max(minimum, total).toFixed(Math.max(countDecimals(local), countDecimals(remote)));
}
