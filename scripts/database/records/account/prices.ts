import type { Code, Custinvd } from '#database/rows';
import { getBufferList } from '#session/codes';
import { varcheck } from '#values/varcheck';

/** Whether a line has no price. A price of 0 is a price. */
export const hasNoPrice = ({ rate, value }: { rate?: string; value?: string }): boolean => rate === '' && value === '';

/** Whether the office still has to set the price of a charge. Only real items (type "I") have one, and totals don't. */
export const isPricePending = ({
  cidtype,
  cidrate: rate,
  cidvalue: value,
}: Pick<Custinvd, 'cidtype' | 'cidrate' | 'cidvalue'>): boolean =>
  varcheck.match(cidtype, 'I') && hasNoPrice({ rate, value });

/**
 * Returns the tax on a product: its code and its percentage. A new line gets both at once, because a user who enters a
 * price doesn't add the tax.
 */
export const productTax = ({ ctax: taxCode }: Partial<Code>): Partial<Pick<Code, 'ccode' | 'ccost'>> =>
  (taxCode && getBufferList('Tax').find(({ ccode }) => ccode === taxCode)) || {};
