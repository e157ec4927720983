import type { Remcost } from '#database/rows';

/** Older devices numbered a scanned line "NaN". */
export const isGiven = (label: string): boolean => !['', '0', 'NaN'].includes(label);

/** What stands on the piece's label. */
export const labelOf = ({ rctype, rcno, rcbarcode }: Pick<Remcost, 'rctype' | 'rcno' | 'rcbarcode'>): string =>
  rctype === 'Object' || ['', 'NaN'].includes(rcno) ? rcbarcode : rcno;
