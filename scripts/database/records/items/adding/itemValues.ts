import type { JobLine } from '#database/rows';
import { completeWeights, product } from '#values/units';
import { varcheck } from '#values/varcheck';
import type { ItemSource, RawValue } from './itemRequest';

export type LineValues = Partial<Omit<JobLine, 'tableID'>>;

/** The price of a line until the office sets it. */
export const PRICE_PENDING = '---';

export const firstNonEmptyText = (...values: RawValue[]): string => String(values.find(varcheck.isValid) ?? '');

/** Returns 12 for "12.50", and 0 for a text that doesn't begin with a number. */
export const toInteger = (value: RawValue): number => Number.parseInt(String(value), 10) || 0;

function calculatePrice(rate: string, estimatedQuantity: string, usedQuantity: string): string {
  const chargedQuantity = toInteger(usedQuantity) > 0 ? usedQuantity : estimatedQuantity;
  if (toInteger(chargedQuantity) <= 0) return rate;
  return ['', '0', PRICE_PENDING].includes(rate) ? PRICE_PENDING : product(rate, chargedQuantity);
}

export function quantitiesOfSource(source: ItemSource): LineValues {
  const isMaterial = source.ctype === 'Packing';
  const rate = isMaterial ? firstNonEmptyText(source.cprice, source.rcactrate) : '0';
  const usedQuantity = firstNonEmptyText(source.actual, source.rcact, 0);
  return {
    rcest: firstNonEmptyText(source.rcest, source.qty, 1),
    rcact: usedQuantity,
    rcextra: firstNonEmptyText(source.extra),
    rcout: firstNonEmptyText(source.out),
    rcunits: firstNonEmptyText(source.units),
    rcactrate: rate,
    rcprice: calculatePrice(rate, firstNonEmptyText(source.qty, source.rcest, 1), usedQuantity),
    rcinstotal: firstNonEmptyText(source.ccost, 0),
  };
}

export function weightsInBothUnits(line: Pick<JobLine, 'rckgs' | 'rclbs' | 'rckgstotal' | 'rclbstotal'>) {
  const [rckgs, rclbs] = completeWeights(line.rckgs, line.rclbs);
  const [rckgstotal, rclbstotal] = completeWeights(line.rckgstotal, line.rclbstotal);
  return { rckgs, rclbs, rckgstotal, rclbstotal };
}

/**
 * The catalogue only has the sizes of one piece. These are also the totals, because an item from the catalogue starts
 * with the quantity 1.
 */
export function sizesOfSource(source: ItemSource): LineValues {
  return {
    rccube: firstNonEmptyText(source.cmeters, source.rccube, 0),
    rccubetot: firstNonEmptyText(source.cmeters, source.rccubetot, 0),
    ...weightsInBothUnits({
      rckgs: firstNonEmptyText(source.ckgs, source.rckgs, 0),
      rclbs: firstNonEmptyText(source.clbs, source.rclbs, 0),
      rckgstotal: firstNonEmptyText(source.ckgs, source.rckgstotal, 0),
      rclbstotal: firstNonEmptyText(source.clbs, source.rclbstotal, 0),
    }),
    rcheight: firstNonEmptyText(source.cheight, source.rcheight, 0),
    rcwidth: firstNonEmptyText(source.cwidth, source.rcwidth, 0),
    rcdepth: firstNonEmptyText(source.cdepth, source.rcdepth, 0),
  };
}
