import { Decimal } from 'decimal.js';
import type { Statement } from '#device/sql/sql';
import { amount } from '#values/money';

/*
 * Who taps a figure up or down means so many more or fewer, and not the figure that his device shows. When the office has
 * another one meanwhile, his taps count on from there.
 */

/** For each column that was only counted, the figures that the office may have had since: see `counted` in the change log. */
export type Counts = Readonly<Record<string, readonly string[] | undefined>>;

const decimals = (figure: string): number => figure.split('.')[1]?.length ?? 0;

/**
 * The office's figure with the taps that it does not have. One that it got without our hearing of it may have been counted
 * on by others, or may have been lost: then nothing is added that could be there already.
 */
function addedUp(own: string, theirs: string, known: readonly string[]): string {
  const [first = own, last = first] = [known[0], known.at(-1)];
  const total = amount(theirs).plus(amount(own)).minus(amount(last));
  const isAhead = known.length > 1 && amount(own).gt(amount(first)) === amount(own).gt(total);
  const result = isAhead ? amount(own) : total;
  const least = Decimal.min(0, amount(theirs));
  return Decimal.max(least, result).toFixed(Math.max(decimals(own), decimals(theirs)));
}

type Row = Readonly<Record<string, unknown>>;

/** The counted figures of a row for which the office has others than this device knew of. */
export function addUp(own: Row, received: Row, counts: Counts): Record<string, string> {
  const sums = Object.entries(counts).flatMap(([column, known]) => {
    const theirs = received[column];
    if (!known || theirs === undefined || known.some((figure) => amount(figure).eq(amount(String(theirs))))) return [];
    return [[column, addedUp(String(own[column]), String(theirs), known)]];
  });
  return Object.fromEntries(sums);
}

/** From now on the count goes on from what the office has. */
export const countFrom = (table: string, id: number, columns: readonly string[], received: Row): Statement[] =>
  columns.map((column) => ({
    sql: `UPDATE Sync SET scounts = json_set(scounts, '$.${column}', json_array(?)) WHERE stable = ? AND sid = ?
      AND json_type(nullif(scounts, ''), '$.${column}') = 'array'`,
    values: [String(received[column]), table, String(id)],
  }));
