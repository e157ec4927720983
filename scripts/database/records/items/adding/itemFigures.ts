import type { Remcost } from '#database/rows';
import { completeWeights, product } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { ItemSource, RawValue } from './itemRequest';

export type NewItem = Partial<Omit<Remcost, 'tableID'>>;

/** The text in the price of a line until the office sets the price. */
export const PRICE_PENDING = '---';

/** Returns the first value that isn't empty, as a text. */
export const firstValid = (...values: RawValue[]): string => String(values.find(varcheck.isValid) ?? '');

/** Returns the whole number at the start of a text, such as 12 for "12.50", or 0. */
export const toInteger = (value: RawValue): number => Number.parseInt(String(value), 10) || 0;

/**
 * Returns the price of a material: the rate times the quantity that was used or, before any was used, the estimated
 * one.
 */
function calculatePrice(rate: string, estimatedQuantity: string, usedQuantity: string): string {
  const chargedQuantity = toInteger(usedQuantity) > 0 ? usedQuantity : estimatedQuantity;
  if (toInteger(chargedQuantity) <= 0) return rate;
  return ['', '0', PRICE_PENDING].includes(rate) ? PRICE_PENDING : product(rate, chargedQuantity);
}

/** Returns the quantities, the price and the insured value of a new line. */
export function quantitiesOfSource(source: ItemSource): NewItem {
  const rate = source.ctype === 'Packing' ? firstValid(source.cprice, source.rcactrate) : '0';
  const usedQuantity = firstValid(source.actual, source.rcact, 0);
  return {
    rcest: firstValid(source.rcest, source.qty, 1),
    rcact: usedQuantity,
    rcextra: firstValid(source.extra),
    rcout: firstValid(source.out),
    rcunits: firstValid(source.units),
    rcactrate: rate,
    rcprice: calculatePrice(rate, firstValid(source.qty, source.rcest, 1), usedQuantity),
    rcinstotal: firstValid(source.ccost, 0),
  };
}

/** Returns a line's weights in kilograms and pounds. If only one of them is known, the other is calculated. */
export function weightsInBothUnits(line: Pick<Remcost, 'rckgs' | 'rclbs' | 'rckgstotal' | 'rclbstotal'>) {
  const [rckgs, rclbs] = completeWeights(line.rckgs, line.rclbs);
  const [rckgstotal, rclbstotal] = completeWeights(line.rckgstotal, line.rclbstotal);
  return { rckgs, rclbs, rckgstotal, rclbstotal };
}

/** Returns the volume, the weights and the dimensions of a new line. */
export function sizesOfSource(source: ItemSource): NewItem {
  return {
    rccube: firstValid(source.cmeters, source.rccube, 0),
    rccubetot: firstValid(source.cmeters, source.rccubetot, 0),
    ...weightsInBothUnits({
      rckgs: firstValid(source.ckgs, source.rckgs, 0),
      rclbs: firstValid(source.clbs, source.rclbs, 0),
      rckgstotal: firstValid(source.ckgs, source.rckgstotal, 0),
      rclbstotal: firstValid(source.clbs, source.rclbstotal, 0),
    }),
    rcheight: firstValid(source.cheight, source.rcheight, 0),
    rcwidth: firstValid(source.cwidth, source.rcwidth, 0),
    rcdepth: firstValid(source.cdepth, source.rcdepth, 0),
  };
}
