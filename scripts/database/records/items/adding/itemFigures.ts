import type { Remcost } from '#database/rows';
import { completeWeights, product } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { ItemSource, RawValue } from './itemRequest';

export type NewItem = Partial<Omit<Remcost, 'tableID'>>;

/** Stands for the price of a line that the office has yet to price. */
export const PRICE_PENDING = '---';

export const firstValid = (...values: RawValue[]): string => String(values.find(varcheck.isValid) ?? '');

/** The number that a text begins with, without its fraction. */
export const toInteger = (value: RawValue): number => Number.parseInt(String(value), 10) || 0;

/** What was used is charged; before anything was, what is estimated. */
function priceOf(rate: string, estimated: string, actual: string): string {
  const charged = toInteger(actual) > 0 ? actual : estimated;
  if (toInteger(charged) <= 0) return rate;
  return ['', '0', PRICE_PENDING].includes(rate) ? PRICE_PENDING : product(rate, charged);
}

export function quantitiesOfSource(from: ItemSource): NewItem {
  const rcactrate = from.ctype === 'Packing' ? firstValid(from.cprice, from.rcactrate) : '0';
  const rcact = firstValid(from.actual, from.rcact, 0);
  return {
    rcest: firstValid(from.rcest, from.qty, 1),
    rcact,
    rcextra: firstValid(from.extra),
    rcout: firstValid(from.out),
    rcunits: firstValid(from.units),
    rcactrate,
    rcprice: priceOf(rcactrate, firstValid(from.qty, from.rcest, 1), rcact),
    rcinstotal: firstValid(from.ccost, 0),
  };
}

/** A line's weights in both units. */
export function weightsInBothUnits(line: Pick<Remcost, 'rckgs' | 'rclbs' | 'rckgstotal' | 'rclbstotal'>) {
  const [rckgs, rclbs] = completeWeights(line.rckgs, line.rclbs);
  const [rckgstotal, rclbstotal] = completeWeights(line.rckgstotal, line.rclbstotal);
  return { rckgs, rclbs, rckgstotal, rclbstotal };
}

export function sizesOfSource(from: ItemSource): NewItem {
  return {
    rccube: firstValid(from.cmeters, from.rccube, 0),
    rccubetot: firstValid(from.cmeters, from.rccubetot, 0),
    ...weightsInBothUnits({
      rckgs: firstValid(from.ckgs, from.rckgs, 0),
      rclbs: firstValid(from.clbs, from.rclbs, 0),
      rckgstotal: firstValid(from.ckgs, from.rckgstotal, 0),
      rclbstotal: firstValid(from.clbs, from.rclbstotal, 0),
    }),
    rcheight: firstValid(from.cheight, from.rcheight, 0),
    rcwidth: firstValid(from.cwidth, from.rcwidth, 0),
    rcdepth: firstValid(from.cdepth, from.rcdepth, 0),
  };
}
