import type { Charge, ReferenceData } from '#database/rows';
import { getBufferList } from '#session/codes';
import { varcheck } from '#values/varcheck';

/** "0.00" is a price. */
export const hasNoPrice = ({ rate, value }: { rate?: string; value?: string }): boolean => rate === '' && value === '';

export const isPricePending = ({
  cidtype: type,
  cidrate: rate,
  cidvalue: value,
}: Pick<Charge, 'cidtype' | 'cidrate' | 'cidvalue'>): boolean =>
  varcheck.match(type, 'I') && hasNoPrice({ rate, value });

/** Returns an empty object if the office has no such tax. */
export const productTax = ({
  ctax: taxCode,
}: Partial<ReferenceData>): Partial<Pick<ReferenceData, 'ccode' | 'ccost'>> =>
  (taxCode && getBufferList('Tax').find(({ ccode }) => ccode === taxCode)) || {};
