import type { Code, Custinvd } from '#database/rows';
import { getBufferList } from '#session/codes';
import { varcheck } from '#values/varcheck';

/** No price is something else than a price of 0. */
export const hasNoPrice = ({ rate, value }: { rate?: string; value?: string }): boolean => rate === '' && value === '';

/** A charge that waits for the office's price. */
export const isPricePending = ({
  cidtype,
  cidrate: rate,
  cidvalue: value,
}: Pick<Custinvd, 'cidtype' | 'cidrate' | 'cidvalue'>): boolean =>
  varcheck.match(cidtype, 'I') && hasNoPrice({ rate, value });

/** The tax on a product, which its line is to know from the start: whoever prices it by hand adds none himself. */
export const productTax = ({ ctax }: Partial<Code>): Partial<Pick<Code, 'ccode' | 'ccost'>> =>
  (ctax && getBufferList('Tax').find(({ ccode }) => ccode === ctax)) || {};
