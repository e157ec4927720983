import { Decimal } from 'decimal.js';
import { parse } from '#database/map/parse';
import { joinDebriefs, joinNames, joinStatus } from '#records/diary/entryJoins';
import { amount } from '#values/money';
import { joinLines } from '#values/text/lines';
import { addedNotes } from '#values/text/notes';

/** What a cell says with the changes of two people, who both knew what was there before. */
export type Join = (before: string, own: string, theirs: string) => string;

/** By the words of the data map: the cells to which several people add. */
const joins: Readonly<Record<string, Join | undefined>> = {
  names: joinNames,
  status: joinStatus,
  debrief: joinDebriefs,
  lines: joinLines,
  notes: (before, own, theirs) => addedNotes(own, theirs, [before]),
};

export const joinOf = (column: string): Join | undefined => joins[parse.map.traits[column.toLowerCase()]?.joined ?? ''];

const decimals = (figure: string): number => figure.split('.')[1]?.length ?? 0;

/**
 * Who taps a figure up or down means so many more or fewer, and not the figure that his device shows: the office's figure
 * with the taps that it does not have. One that it got without our hearing of it may have been counted on by others, or may
 * have been lost: then nothing is added that could be there already.
 */
export function addedUp(own: string, theirs: string, known: readonly string[]): string {
  const [first = own, last = first] = [known[0], known.at(-1)];
  const total = amount(theirs).plus(amount(own)).minus(amount(last));
  const isAhead = known.length > 1 && amount(own).gt(amount(first)) === amount(own).gt(total);
  const result = isAhead ? amount(own) : total;
  const least = Decimal.min(0, amount(theirs));
  return Decimal.max(least, result).toFixed(Math.max(decimals(own), decimals(theirs)));
}
