import { Decimal } from 'decimal.js';
import { parse } from '#database/map/parse';
import { mergeDebriefs, mergeNames, mergeStatus } from '#records/diary/entryMerging';
import { toDecimal } from '#values/money';
import { mergeTextLines } from '#values/text/lines';
import { mergeAddedNotes } from '#values/text/notes';

/** What a cell says with the changes of two people, who both knew what was there before. */
export type MergeRule = (before: string, own: string, theirs: string) => string;

/** By the words of the data map: the cells to which several people add. */
const joins: Readonly<Record<string, MergeRule | undefined>> = {
  names: mergeNames,
  status: mergeStatus,
  debrief: mergeDebriefs,
  lines: mergeTextLines,
  notes: (before, own, theirs) => mergeAddedNotes(own, theirs, [before]),
};

export const mergeRuleOf = (column: string): MergeRule | undefined =>
  joins[parse.map.traits[column.toLowerCase()]?.mergeRule ?? ''];

/** Whether people add to what is there. A status is one word, though not each stands against each. */
export const isListOrNotes = (column: string): boolean => ![undefined, mergeStatus].includes(mergeRuleOf(column));

const decimals = (figure: string): number => figure.split('.')[1]?.length ?? 0;

/**
 * Who taps a figure up or down means so many more or fewer, and not the figure that his device shows: the office's figure
 * with the taps that it does not have. One that went out without an answer may be there already. It is not, where a colleague
 * would else have counted the other way.
 */
export function mergeCountedValues(own: string, theirs: string, known: readonly string[]): string {
  const [first = own, last = first] = [known[0], known.at(-1)];
  // A cell in which nobody has counted may be empty.
  const [mine, there, before, sent] = [own, theirs, first, last].map(toDecimal) as [Decimal, Decimal, Decimal, Decimal];
  const isMissing = mine.gt(before) !== there.gt(sent);
  const total = there.plus(mine).minus(isMissing ? before : sent);
  const least = Decimal.min(0, there);
  return Decimal.max(least, total).toFixed(Math.max(decimals(own), decimals(theirs)));
}
