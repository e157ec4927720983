import type { Remcost } from '#database/rows';
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { toDecimal, toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';
import { PRICE_PENDING, toInteger } from '../adding/itemFigures';

export const quantityColumns = ['rcest', 'rcextra', 'rcout', 'rcact', 'rcunits'] as const;

export type QuantityColumn = (typeof quantityColumns)[number];
export type Quantities = Record<QuantityColumn, number>;
type Texts = Record<QuantityColumn, string>;

/** The kinds of items that are materials, with commas between. */
export const materialTypes = (): string => getSetting('MaterialsTypeList').value || 'Crate,Office,Packing';

export const mapQuantities = <T>(make: (column: QuantityColumn) => T) =>
  Object.fromEntries(quantityColumns.map((column) => [column, make(column)])) as Record<QuantityColumn, T>;

export const formatQuantities = (quantities: Quantities): Texts =>
  mapQuantities((column) => dates.displayDec(quantities[column]));

const numbersOf = (line: Texts): Quantities => mapQuantities((column) => toDecimal(line[column]).toNumber());

/** A cell keeps its text where that means as much: an empty one that nobody has touched is no count, nor is "4.00". */
export const keepTextIfEqual = (before: string, now: string): string =>
  toDecimal(before).eq(toDecimal(now)) ? before : now;

const textsOn = (line: Texts, quantities: Quantities): Texts =>
  mapQuantities((column) => keepTextIfEqual(line[column], dates.displayDec(quantities[column])));

/** What is neither used nor back. Rounded, since tenths don't add up exactly. */
const stillOut = ({ rcest, rcextra, rcact, rcunits }: Quantities): number =>
  Number((rcest + rcextra - rcact - rcunits).toFixed(6));

/** A line's quantities as the list shows them: Out follows from the others. */
export function quantitiesOf(line: Texts): Quantities {
  const numbers = numbersOf(line);
  return { ...numbers, rcout: stillOut(numbers) };
}

const allTaken = ({ rcest, rcextra }: Quantities) => ({ rcout: rcest + rcextra });

type Rule = (now: Quantities, before: Quantities) => Partial<Quantities>;

/** What follows from a new figure in each column. */
const rules: Record<QuantityColumn, Rule> = {
  rcest: allTaken,
  rcextra: allTaken,
  rcout(now, before) {
    if (now.rcout) return { rcextra: now.rcextra + now.rcout - before.rcout };
    return now.rcest + now.rcextra ? allTaken(now) : { rcout: 1, rcextra: now.rcextra + 1 };
  },
  rcact({ rcest, rcextra, rcout, rcact }) {
    const out = Math.max(rcout, rcact);
    return { rcout: out, rcunits: out - rcact, rcextra: Math.max(rcextra, rcact - rcest) };
  },
  rcunits(now) {
    const rcout = now.rcout === now.rcact + now.rcunits ? now.rcout : stillOut(now);
    return rcout < 0 ? { rcout: 0, rcextra: now.rcact + now.rcunits - now.rcest } : { rcout };
  },
};

/** Brings the other quantities in step with the one that was changed. */
export function balanceQuantities(now: Quantities, column: QuantityColumn, before: Quantities): Quantities {
  const result = { ...now, ...rules[column](now, before) };
  return { ...result, rcunits: Math.max(0, result.rcunits) };
}

/**
 * The quantities of a line on which two phones have counted, in step with those that were changed here. Of what goods
 * need, nothing but Out follows, unless somebody has tapped "Used".
 */
export function reconcileQuantities(line: Texts & Pick<Remcost, 'rcautocreate'>, changed: ReadonlySet<string>): Texts {
  if (line.rcautocreate === 'Y' && !changed.has('rcact')) {
    const shown = quantitiesOf(line);
    return textsOn(line, { ...shown, rcout: Math.max(0, shown.rcout) });
  }
  const now = numbersOf(line);
  const column = (['rcact', 'rcunits'] as const).find((name) => changed.has(name));
  if (column) return textsOn(line, balanceQuantities(now, column, now));
  const taken = { ...now, ...allTaken(now) };
  return textsOn(line, taken.rcout < taken.rcact ? balanceQuantities(taken, 'rcact', taken) : taken);
}

/** A line's quantities after a tap on one of them. */
export function incrementQuantity(line: Texts, column: QuantityColumn): Texts {
  const [shown, stored] = [quantitiesOf(line), numbersOf(line)];
  // A tap on Used has divided what was taken out: the next divides the same amount, or Returned would jump to and fro.
  const isDivided = column === 'rcact' && stored.rcunits > 0 && stored.rcout === stored.rcact + stored.rcunits;
  const before = isDivided ? stored : shown;
  const step = column === 'rcout' && !before.rcout ? 0 : 1;
  return textsOn(line, balanceQuantities({ ...before, [column]: before[column] + step }, column, before));
}

type Counted = Pick<Remcost, 'rcest' | 'rcact'>;

const charged = ({ rcest, rcact }: Counted) => toDecimal(toInteger(rcact) > 0 ? rcact : rcest);

type Priced = Pick<Remcost, 'rcprice' | 'rceach'>;

/** Whether the price is made of what one costs, by the office's rate or as this phone remembers it. */
export const isPriceFromQuantity = (line: Counted & Priced & Pick<Remcost, 'rcactrate'>): boolean =>
  [line.rcactrate, line.rceach].some(
    (rate) => !!Number(rate) && toTwoDecimals(charged(line).times(toDecimal(rate))) === toTwoDecimals(line.rcprice),
  );

/**
 * The price for new quantities. It stays while as much is charged as before, and while the office has given none. Where it
 * has told no rate, this phone remembers what one costs, as long as the price is made of that: worked out from each rounded
 * total anew, it would drift, and be gone once nothing is charged.
 */
export function recalculatePrice(stored: Counted & Priced & Pick<Remcost, 'rcactrate'>, now: Counted): Priced {
  const { rcprice, rceach, rcactrate } = stored;
  const [before, after] = [charged(stored), charged(now)];
  const isOwn = !!rceach && toTwoDecimals(before.times(toDecimal(rceach))) === toTwoDecimals(rcprice);
  const known = [rcactrate, isOwn ? rceach : ''].map(toDecimal).find((rate) => rate.gt(0));
  if (rcprice === PRICE_PENDING || before.eq(after) || !(known || varcheck.isNum(rcprice))) return { rcprice, rceach };
  if (!known && before.isZero()) return { rcprice: PRICE_PENDING, rceach };
  const each = known ?? toDecimal(rcprice).div(before);
  const isTold = toDecimal(rcactrate).gt(0);
  return {
    rcprice: keepTextIfEqual(rcprice, toTwoDecimals(each.times(after))),
    rceach: isTold ? rceach : each.toDecimalPlaces(6).toString(),
  };
}
