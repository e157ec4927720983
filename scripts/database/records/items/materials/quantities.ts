import type { Remcost } from '#database/rows';
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { toDecimal, toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';
import { PRICE_PENDING, toInteger } from '../adding/itemValues';

/*
 * A job's list of materials, such as cartons and tape, has five quantities for each material:
 * - `rcest`: estimated, which is what the items of the job need,
 * - `rcextra`: extra, which the crew takes along beside the estimate,
 * - `rcout`: taken out of the store,
 * - `rcact`: used,
 * - `rcunits`: returned to the store.
 */

export const quantityColumns = ['rcest', 'rcextra', 'rcout', 'rcact', 'rcunits'] as const;

export type QuantityColumn = (typeof quantityColumns)[number];
export type MaterialQuantities = Record<QuantityColumn, number>;
type StoredQuantities = Record<QuantityColumn, string>;

/** Returns the types of lines that are materials, with commas between. */
export const materialTypes = (): string => getSetting('MaterialsTypeList').value || 'Crate,Office,Packing';

/** Returns an object with a value for each of the five quantities. */
export const mapQuantities = <T>(getValue: (column: QuantityColumn) => T) =>
  Object.fromEntries(quantityColumns.map((column) => [column, getValue(column)])) as Record<QuantityColumn, T>;

export const formatQuantities = (quantities: MaterialQuantities): StoredQuantities =>
  mapQuantities((column) => dates.displayDec(quantities[column]));

const parseQuantities = (line: StoredQuantities): MaterialQuantities =>
  mapQuantities((column) => toDecimal(line[column]).toNumber());

/**
 * Returns the new text of a number, or the stored one if both mean the same. Otherwise an empty text would become "0",
 * and "4.00" would become "4", as if the user had changed them.
 */
export const keepTextIfEqual = (storedText: string, newText: string): string =>
  toDecimal(storedText).eq(toDecimal(newText)) ? storedText : newText;

const updateTexts = (line: StoredQuantities, quantities: MaterialQuantities): StoredQuantities =>
  mapQuantities((column) => keepTextIfEqual(line[column], dates.displayDec(quantities[column])));

/**
 * Returns what is still with the crew: neither used nor returned. It is rounded, because 0.1 + 0.2 isn't exactly 0.3.
 */
const calculateRemaining = ({
  rcest: estimated,
  rcextra: extra,
  rcact: used,
  rcunits: returned,
}: MaterialQuantities): number => Number((estimated + extra - used - returned).toFixed(6));

/** Returns the quantities of a line as the list of materials shows them. "Taken out" is what the crew still has. */
export function displayedQuantitiesOf(line: StoredQuantities): MaterialQuantities {
  const quantities = parseQuantities(line);
  return { ...quantities, rcout: calculateRemaining(quantities) };
}

/** The crew takes out what is estimated, and what they need besides. */
const takeOutAll = ({ rcest: estimated, rcextra: extra }: MaterialQuantities) => ({ rcout: estimated + extra });

type QuantityRule = (quantities: MaterialQuantities, before: MaterialQuantities) => Partial<MaterialQuantities>;

/**
 * What changes when the user changes one of a material's quantities: estimated (`rcest`), extra (`rcextra`), taken out
 * (`rcout`), used (`rcact`) or returned (`rcunits`).
 */
const rules: Record<QuantityColumn, QuantityRule> = {
  rcest: takeOutAll,
  rcextra: takeOutAll,
  rcout(quantities, before) {
    const { rcest: estimated, rcextra: extra, rcout: takenOut } = quantities;
    // Everything that is taken out beyond the estimate is extra.
    if (takenOut) return { rcextra: extra + takenOut - before.rcout };
    return estimated + extra ? takeOutAll(quantities) : { rcout: 1, rcextra: extra + 1 };
  },
  rcact({ rcest: estimated, rcextra: extra, rcout, rcact: used }) {
    const takenOut = Math.max(rcout, used);
    return { rcout: takenOut, rcunits: takenOut - used, rcextra: Math.max(extra, used - estimated) };
  },
  rcunits(quantities) {
    const { rcest: estimated, rcout, rcact: used, rcunits: returned } = quantities;
    const takenOut = rcout === used + returned ? rcout : calculateRemaining(quantities);
    return takenOut < 0 ? { rcout: 0, rcextra: used + returned - estimated } : { rcout: takenOut };
  },
};

/** Returns the quantities after the user has changed one of them. The others are adjusted to it. */
export function balanceQuantities(
  quantities: MaterialQuantities,
  changedColumn: QuantityColumn,
  before: MaterialQuantities,
): MaterialQuantities {
  const balanced = { ...quantities, ...rules[changedColumn](quantities, before) };
  return { ...balanced, rcunits: Math.max(0, balanced.rcunits) };
}

/**
 * Adjusts the quantities of a line after the changes of two devices were merged. `changedColumns` are those that were
 * changed on this device. If the app has calculated the line from the inventory (`rcautocreate`), only "taken out" is
 * adjusted, unless somebody has changed the used quantity.
 */
export function reconcileQuantities(
  line: StoredQuantities & Pick<Remcost, 'rcautocreate'>,
  changedColumns: ReadonlySet<string>,
): StoredQuantities {
  if (line.rcautocreate === 'Y' && !changedColumns.has('rcact')) {
    const shownQuantities = displayedQuantitiesOf(line);
    return updateTexts(line, { ...shownQuantities, rcout: Math.max(0, shownQuantities.rcout) });
  }
  const quantities = parseQuantities(line);
  const decidingColumn = (['rcact', 'rcunits'] as const).find((column) => changedColumns.has(column));
  if (decidingColumn) return updateTexts(line, balanceQuantities(quantities, decidingColumn, quantities));
  const withAllTakenOut = { ...quantities, ...takeOutAll(quantities) };
  const isMoreUsed = withAllTakenOut.rcout < withAllTakenOut.rcact;
  return updateTexts(line, isMoreUsed ? balanceQuantities(withAllTakenOut, 'rcact', withAllTakenOut) : withAllTakenOut);
}

/** Returns the quantities of a line after a tap on one of them, which increases it by 1. */
export function incrementQuantity(line: StoredQuantities, column: QuantityColumn): StoredQuantities {
  const storedQuantities = parseQuantities(line);
  const { rcout: takenOut, rcact: used, rcunits: returned } = storedQuantities;
  // A tap on "Used" divides what was taken out into used and returned. The next tap has to divide the same amount.
  const isAlreadyDivided = column === 'rcact' && returned > 0 && takenOut === used + returned;
  const before = isAlreadyDivided ? storedQuantities : displayedQuantitiesOf(line);
  // The first tap on "Taken Out" takes out everything: the rule for this column sees that it is still 0.
  const step = column === 'rcout' && !before.rcout ? 0 : 1;
  return updateTexts(line, balanceQuantities({ ...before, [column]: before[column] + step }, column, before));
}

type ChargeableQuantities = Pick<Remcost, 'rcest' | 'rcact'>;

/** Returns the quantity that the customer pays: what was used or, if nothing was used yet, what is estimated. */
const chargedQuantityOf = ({ rcest: estimated, rcact: used }: ChargeableQuantities) =>
  toDecimal(toInteger(used) > 0 ? used : estimated);

/** The price of a line, and the rate for one piece that this device has calculated from an earlier price. */
type PriceColumns = Pick<Remcost, 'rcprice' | 'rceach'>;

/**
 * Whether a line's price is its quantity times the rate: that of the office, or the one that this device has
 * calculated.
 */
export const isPriceFromQuantity = (line: ChargeableQuantities & PriceColumns & Pick<Remcost, 'rcactrate'>): boolean =>
  [line.rcactrate, line.rceach].some(
    (rate) =>
      !!Number(rate) && toTwoDecimals(chargedQuantityOf(line).times(toDecimal(rate))) === toTwoDecimals(line.rcprice),
  );

/**
 * Returns the price of a material for its new quantities. The price stays if the charged quantity is the same, or if
 * the office hasn't set a price yet.
 *
 * If the office has sent a price but no rate, this device calculates the rate once and keeps it in `rceach`.
 * Calculating it again from each rounded price would change it a little every time, and it would be lost when the
 * quantity is 0.
 */
export function recalculatePrice(
  line: ChargeableQuantities & PriceColumns & Pick<Remcost, 'rcactrate'>,
  newQuantities: ChargeableQuantities,
): PriceColumns {
  const { rcprice, rceach, rcactrate: officeRate } = line;
  const quantityBefore = chargedQuantityOf(line);
  const newQuantity = chargedQuantityOf(newQuantities);
  const isRateCurrent = !!rceach && toTwoDecimals(quantityBefore.times(toDecimal(rceach))) === toTwoDecimals(rcprice);
  const knownRate = [officeRate, isRateCurrent ? rceach : ''].map(toDecimal).find((rate) => rate.gt(0));
  const canCalculate = knownRate || varcheck.isNum(rcprice);
  if (rcprice === PRICE_PENDING || quantityBefore.eq(newQuantity) || !canCalculate) return { rcprice, rceach };
  if (!knownRate && quantityBefore.isZero()) return { rcprice: PRICE_PENDING, rceach };
  const rate = knownRate ?? toDecimal(rcprice).div(quantityBefore);
  const hasOfficeRate = toDecimal(officeRate).gt(0);
  return {
    rcprice: keepTextIfEqual(rcprice, toTwoDecimals(rate.times(newQuantity))),
    rceach: hasOfficeRate ? rceach : rate.toDecimalPlaces(6).toString(),
  };
}
