import type { Code } from '#database/rows';
import { getBufferList } from '#session/codes';

/** The tax on a product, which its line is to know from the start: whoever prices it by hand adds none himself. */
export const productTax = ({ ctax }: Partial<Code>): Partial<Pick<Code, 'ccode' | 'ccost'>> =>
  (ctax && getBufferList('Tax').find(({ ccode }) => ccode === ctax)) || {};
