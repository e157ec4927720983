import type { JobLine } from '#database/rows';
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { toDecimal, toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';
import { PRICE_PENDING, toInteger } from '../adding/itemValues';

/*
 * A job's list of packing materials, such as cartons and tape, has five quantities for each material:
 * - `rcest`: estimated, which is what the items of the job need,
 * - `rcextra`: extra, which the crew takes along beside the estimate,
 * - `rcout`: taken out of the store,
 * - `rcact`: used,
 * - `rcunits`: returned to the store.
 *
 * The planned quantity is the estimated and the extra one together.
 */

export const quantityColumns = ['rcest', 'rcextra', 'rcout', 'rcact', 'rcunits'] as const;

export type QuantityColumn = (typeof quantityColumns)[number];
export type MaterialQuantities = Record<QuantityColumn, number>;
type StoredQuantities = Record<QuantityColumn, string>;

/** Returns the types of lines that are materials, with commas between. */
export const materialTypes = (): string => getSetting('MaterialsTypeList').value || 'Crate,Office,Packing';

/**
 * Returns an object with a value for each of the five quantities of a material: estimated, extra, taken out and so on.
 */
export const mapQuantities = <T>(getValue: (column: QuantityColumn) => T) =>
  Object.fromEntries(quantityColumns.map((column) => [column, getValue(column)])) as Record<QuantityColumn, T>;

/** Returns the quantities of a material as texts, as they are stored. `displayDec` formats a number. */
export const formatQuantities = (quantities: MaterialQuantities): StoredQuantities =>
  mapQuantities((column) => dates.displayDec(quantities[column]));

/** Returns the stored quantities of a material as numbers. */
const parseQuantities = (line: StoredQuantities): MaterialQuantities =>
  mapQuantities((column) => toDecimal(line[column]).toNumber());

/**
 * Returns the new text of a number, or the stored text if both are the same number. Otherwise, replacing "4.00" with
 * "4" would be logged and sent as a change of the user.
 */
export const keepTextIfEqual = (storedText: string, newText: string): string =>
  toDecimal(storedText).eq(toDecimal(newText)) ? storedText : newText;

/**
 * Returns the new quantities of a material as they are stored. Unchanged quantities keep their stored texts.
 * `displayDec` formats a number.
 */
const formatChangedQuantities = (line: StoredQuantities, quantities: MaterialQuantities): StoredQuantities =>
  mapQuantities((column) => keepTextIfEqual(line[column], dates.displayDec(quantities[column])));

/**
 * Returns how much of a material the crew still has: what was neither used nor returned. The result is rounded, because
 * 0.1 + 0.2 isn't exactly 0.3.
 */
const calculateRemaining = ({
  rcest: estimated,
  rcextra: extra,
  rcact: used,
  rcunits: returned,
}: MaterialQuantities): number => Number((estimated + extra - used - returned).toFixed(6));

/**
 * Returns the quantities of a material as the list of materials shows them. "Taken out" (`rcout`) is how much the crew
 * still has.
 */
export function displayedQuantitiesOf(line: StoredQuantities): MaterialQuantities {
  const quantities = parseQuantities(line);
  return { ...quantities, rcout: calculateRemaining(quantities) };
}

/**
 * Returns the quantity that is taken out of the store if the crew takes exactly what is planned: the estimated and the
 * extra quantity together.
 */
const takeOutPlanned = ({ rcest: estimated, rcextra: extra }: MaterialQuantities) => ({ rcout: estimated + extra });

type QuantityRule = (quantities: MaterialQuantities, before: MaterialQuantities) => Partial<MaterialQuantities>;

/**
 * When the user changes one quantity of a packing material, others have to change as well. There is a rule for each
 * quantity that the user can change. It returns the other quantities that follow.
 */
const adjustmentRules: Record<QuantityColumn, QuantityRule> = {
  // Estimated or extra: the crew takes out both together.
  rcest: takeOutPlanned,
  rcextra: takeOutPlanned,
  // Taken out: the crew needs more than is estimated, so the difference is extra.
  rcout(quantities, before) {
    const { rcest: estimated, rcextra: extra, rcout: takenOut } = quantities;
    if (takenOut) return { rcextra: extra + takenOut - before.rcout };
    // The first tap takes out the whole planned quantity, or a single piece if none is planned.
    return estimated + extra ? takeOutPlanned(quantities) : { rcout: 1, rcextra: extra + 1 };
  },
  // Used: the rest of what was taken out is returned.
  rcact({ rcest: estimated, rcextra: extra, rcout: takenOutBefore, rcact: used }) {
    const takenOut = Math.max(takenOutBefore, used);
    return { rcout: takenOut, rcunits: takenOut - used, rcextra: Math.max(extra, used - estimated) };
  },
  // Returned: `rcout` becomes what the crew still has, unless it is exactly what was used and returned. If they return
  // more than they had, they must have taken out more than was planned, so the difference is extra.
  rcunits(quantities) {
    const { rcest: estimated, rcout: takenOut, rcact: used, rcunits: returned } = quantities;
    const remaining = takenOut === used + returned ? takenOut : calculateRemaining(quantities);
    return remaining < 0 ? { rcout: 0, rcextra: used + returned - estimated } : { rcout: remaining };
  },
};

/**
 * Returns the quantities of a packing material (estimated, extra, taken out, used and returned) after the user has
 * changed one of them (`changedColumn`). The others are adjusted. For example, the more was used, the less is returned.
 * `before` are the quantities before the change.
 */
export function balanceQuantities(
  quantities: MaterialQuantities,
  changedColumn: QuantityColumn,
  before: MaterialQuantities,
): MaterialQuantities {
  const balanced = { ...quantities, ...adjustmentRules[changedColumn](quantities, before) };
  return { ...balanced, rcunits: Math.max(0, balanced.rcunits) };
}

/**
 * Adjusts the quantities of a packing material (estimated, extra, taken out, used, returned) after the changes of two
 * devices were merged, because the merged quantities may not fit together. `changedColumns` are the columns that were
 * changed on this device.
 *
 * If the app has calculated the material from the inventory, only the quantity that was taken out is adjusted, unless
 * the used quantity was changed here.
 */
export function reconcileQuantities(
  line: StoredQuantities & Pick<JobLine, 'rcautocreate'>,
  changedColumns: ReadonlySet<string>,
): StoredQuantities {
  const isCalculated = line.rcautocreate === 'Y';
  const isUsedQuantityChanged = changedColumns.has('rcact');
  if (isCalculated && !isUsedQuantityChanged) {
    const shownQuantities = displayedQuantitiesOf(line);
    return formatChangedQuantities(line, { ...shownQuantities, rcout: Math.max(0, shownQuantities.rcout) });
  }
  const quantities = parseQuantities(line);
  // If the used or the returned quantity was changed here, adjust the others to it. Only the rule for `rcout` reads the
  // quantities before the change (the last argument). They aren't known here, so `quantities` is passed in their place.
  const changedColumn = (['rcact', 'rcunits'] as const).find((column) => changedColumns.has(column));
  if (changedColumn) return formatChangedQuantities(line, balanceQuantities(quantities, changedColumn, quantities));
  const withPlannedTakenOut = { ...quantities, ...takeOutPlanned(quantities) };
  const { rcout: takenOut, rcact: used } = withPlannedTakenOut;
  const isMoreUsed = used > takenOut;
  return formatChangedQuantities(
    line,
    isMoreUsed ? balanceQuantities(withPlannedTakenOut, 'rcact', withPlannedTakenOut) : withPlannedTakenOut,
  );
}

/** Returns the quantities of a packing material after the user has tapped one of them, which increases it by 1. */
export function incrementQuantity(line: StoredQuantities, column: QuantityColumn): StoredQuantities {
  const storedQuantities = parseQuantities(line);
  const { rcout: takenOut, rcact: used, rcunits: returned } = storedQuantities;
  // A tap on "Used" divides what was taken out into used and returned. The next tap has to divide the same quantity.
  const isAlreadyDivided = column === 'rcact' && returned > 0 && takenOut === used + returned;
  const before = isAlreadyDivided ? storedQuantities : displayedQuantitiesOf(line);
  // The first tap on "Taken Out" takes out the whole planned quantity, and not 1. `balanceQuantities` fills in this
  // quantity if "Taken Out" is 0, so don't add 1 here.
  const isFirstTakeOut = column === 'rcout' && !before.rcout;
  const step = isFirstTakeOut ? 0 : 1;
  return formatChangedQuantities(
    line,
    balanceQuantities({ ...before, [column]: before[column] + step }, column, before),
  );
}

type ChargeableQuantities = Pick<JobLine, 'rcest' | 'rcact'>;

/**
 * Returns the quantity of a material that the customer is charged for: the used one or, if nothing was used, the
 * estimated one.
 */
const chargedQuantityOf = ({ rcest: estimated, rcact: used }: ChargeableQuantities) =>
  toDecimal(toInteger(used) > 0 ? used : estimated);

/** The price of a material, and the price of one piece that this device has calculated from an earlier price. */
type PriceColumns = Pick<JobLine, 'rcprice' | 'rceach'>;

/**
 * Whether the price of a material is its quantity multiplied by the price of one piece, which either the office has set
 * or this device has calculated. Otherwise somebody has entered another price.
 */
export function isPriceCalculated(line: ChargeableQuantities & PriceColumns & Pick<JobLine, 'rcactrate'>): boolean {
  const { rcprice: price, rcactrate: officeRate, rceach: calculatedRate } = line;
  const quantity = chargedQuantityOf(line);
  return [officeRate, calculatedRate].some(
    (rate) => !!Number(rate) && toTwoDecimals(quantity.times(toDecimal(rate))) === toTwoDecimals(price),
  );
}

/**
 * Returns the price of a packing material for its new quantities. The price doesn't change if the charged quantity is
 * the same, or if the office hasn't set a price yet.
 *
 * The price is calculated from the price of one piece (the rate), which the office sets in `rcactrate`. If the office
 * has only set a total price, this device calculates the rate from it and stores it in `rceach`. The stored rate is
 * used for later changes, because the price is rounded, and is 0 for the quantity 0.
 */
export function recalculatePrice(
  line: ChargeableQuantities & PriceColumns & Pick<JobLine, 'rcactrate'>,
  newQuantities: ChargeableQuantities,
): PriceColumns {
  const { rcprice: price, rceach: storedRate, rcactrate: officeRate } = line;
  const quantityBefore = chargedQuantityOf(line);
  const newQuantity = chargedQuantityOf(newQuantities);
  const isStoredRateValid =
    !!storedRate && toTwoDecimals(quantityBefore.times(toDecimal(storedRate))) === toTwoDecimals(price);
  const knownRate = [officeRate, isStoredRateValid ? storedRate : ''].map(toDecimal).find((rate) => rate.gt(0));
  const canCalculate = knownRate || varcheck.isNum(price);
  if (price === PRICE_PENDING || quantityBefore.eq(newQuantity) || !canCalculate)
    return { rcprice: price, rceach: storedRate };
  if (!knownRate && quantityBefore.isZero()) return { rcprice: PRICE_PENDING, rceach: storedRate };
  const rate = knownRate ?? toDecimal(price).div(quantityBefore);
  const hasOfficeRate = toDecimal(officeRate).gt(0);
  return {
    rcprice: keepTextIfEqual(price, toTwoDecimals(rate.times(newQuantity))),
    rceach: hasOfficeRate ? storedRate : rate.toDecimalPlaces(6).toString(),
  };
}
