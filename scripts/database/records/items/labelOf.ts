import type { Remcost } from '#database/rows';
import { groupBy } from '#values/lists';

/** Older devices numbered a scanned line "NaN". */
export const isGiven = (label: string): boolean => !['', '0', 'NaN'].includes(label);

type Labelled = Pick<Remcost, 'rctype' | 'rcno' | 'rcbarcode'> & Partial<Pick<Remcost, 'rcto' | 'rclot' | 'rctag'>>;

/** What stands on the piece's label. */
export const labelOf = ({ rctype, rcno, rcbarcode }: Labelled): string =>
  rctype === 'Object' || ['', 'NaN'].includes(rcno) ? rcbarcode : rcno;

/**
 * What each of the pieces is told by: their numbers, but the barcodes of two with the same one. Packers who go by rolls of
 * their own have both begun with 1.
 */
export function labelsOf(lines: readonly Labelled[]): (line: Labelled) => string {
  const keyOf = (line: Labelled) => [labelOf(line), line.rcto, line.rclot, line.rctag].join('/');
  const groups = groupBy(lines, keyOf);
  return (line) => ((groups.get(keyOf(line))?.length ?? 0) > 1 && line.rcbarcode) || labelOf(line);
}
