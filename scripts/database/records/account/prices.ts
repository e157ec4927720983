import type { Charge, ReferenceData } from '#database/rows';
import { getBufferList } from '#session/codes';
import { varcheck } from '#values/varcheck';

/** Whether an invoice line has no price, neither for one piece (`rate`) nor in total (`value`). A price may be 0. */
export const hasNoPrice = ({ rate, value }: { rate?: string; value?: string }): boolean => rate === '' && value === '';

/**
 * Whether the office still has to set the price of an invoice line. Only real items (type "I") have a price. Other
 * lines, such as totals, have none.
 */
export const isPricePending = ({
  cidtype: type,
  cidrate: rate,
  cidvalue: value,
}: Pick<Charge, 'cidtype' | 'cidrate' | 'cidvalue'>): boolean =>
  varcheck.match(type, 'I') && hasNoPrice({ rate, value });

/**
 * Returns the tax on a product from the reference data: its code (`ccode`), such as "VAT", and its percentage
 * (`ccost`), such as "20".
 */
export const productTax = ({
  ctax: taxCode,
}: Partial<ReferenceData>): Partial<Pick<ReferenceData, 'ccode' | 'ccost'>> =>
  (taxCode && getBufferList('Tax').find(({ ccode }) => ccode === taxCode)) || {};
