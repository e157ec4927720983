import type { Custinvd } from '#database/rows';
import { varcheck } from '#values/varcheck';

/** No price is something else than a price of 0. */
export const isUnpriced = ({ rate, value }: { rate?: string; value?: string }): boolean => rate === '' && value === '';

/** A charge that waits for the office's price. */
export const isPendingCharge = ({
  cidtype,
  cidrate: rate,
  cidvalue: value,
}: Pick<Custinvd, 'cidtype' | 'cidrate' | 'cidvalue'>): boolean =>
  varcheck.match(cidtype, 'I') && isUnpriced({ rate, value });
