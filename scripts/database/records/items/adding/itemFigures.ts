import type { Remcost } from '#database/rows';
import { bothWeights, product } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { Given, ItemSource } from './itemRequest';

export type NewItem = Partial<Omit<Remcost, 'tableID'>>;

/** Stands for the price of a line that the office has yet to price. */
export const UNPRICED = '---';

export const first = (...values: Given[]): string => String(values.find(varcheck.isValid) ?? '');

/** The number that a text begins with, without its fraction. */
export const whole = (value: Given): number => Number.parseInt(String(value), 10) || 0;

/** What was used is charged; before anything was, what is estimated. */
function priceOf(rate: string, estimated: string, actual: string): string {
  const charged = whole(actual) > 0 ? actual : estimated;
  if (whole(charged) <= 0) return rate;
  return ['', '0', UNPRICED].includes(rate) ? UNPRICED : product(rate, charged);
}

export function quantities(from: ItemSource): NewItem {
  const rcactrate = from.ctype === 'Packing' ? first(from.cprice, from.rcactrate) : '0';
  const rcact = first(from.actual, from.rcact, 0);
  return {
    rcest: first(from.rcest, from.qty, 1),
    rcact,
    rcextra: first(from.extra),
    rcout: first(from.out),
    rcunits: first(from.units),
    rcactrate,
    rcprice: priceOf(rcactrate, first(from.qty, from.rcest, 1), rcact),
    rcinstotal: first(from.ccost, 0),
  };
}

/** A line's weights in both units. */
export function weightsIn(line: Pick<Remcost, 'rckgs' | 'rclbs' | 'rckgstotal' | 'rclbstotal'>) {
  const [rckgs, rclbs] = bothWeights(line.rckgs, line.rclbs);
  const [rckgstotal, rclbstotal] = bothWeights(line.rckgstotal, line.rclbstotal);
  return { rckgs, rclbs, rckgstotal, rclbstotal };
}

export function sizes(from: ItemSource): NewItem {
  return {
    rccube: first(from.cmeters, from.rccube, 0),
    rccubetot: first(from.cmeters, from.rccubetot, 0),
    ...weightsIn({
      rckgs: first(from.ckgs, from.rckgs, 0),
      rclbs: first(from.clbs, from.rclbs, 0),
      rckgstotal: first(from.ckgs, from.rckgstotal, 0),
      rclbstotal: first(from.clbs, from.rclbstotal, 0),
    }),
    rcheight: first(from.cheight, from.rcheight, 0),
    rcwidth: first(from.cwidth, from.rcwidth, 0),
    rcdepth: first(from.cdepth, from.rcdepth, 0),
  };
}
