import type { Remcost } from '#database/rows';
import { product } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { Given, InventoryAddWrapper, ItemSource } from './itemRequest';
import { bothWeights } from './itemWeights';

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

export function sizes(from: ItemSource, request: InventoryAddWrapper): NewItem {
  const [rckgs, rclbs] = bothWeights(first(from.ckgs, from.rckgs, 0), first(from.clbs, from.rclbs, 0));
  const [rckgstotal, rclbstotal] = bothWeights(
    first(from.ckgs, from.rckgstotal, 0),
    first(from.clbs, from.rclbstotal, 0),
  );
  return {
    rccube: first(request.rccube, from.cmeters, from.rccube, 0),
    rccubetot: first(request.rccubetot, from.cmeters, from.rccubetot, 0),
    rckgs,
    rckgstotal,
    rclbs,
    rclbstotal,
    rcheight: first(from.cheight, from.rcheight, request.rcheight, 0),
    rcwidth: first(from.cwidth, from.rcwidth, request.rcwidth, 0),
    rcdepth: first(from.cdepth, from.rcdepth, request.rcdepth, 0),
  };
}
