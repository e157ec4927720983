import type { Remcost } from '#database/rows';
import { groupBy } from '#values/lists';

/** Older devices numbered a scanned line "NaN". */
export const isLabelGiven = (label: string): boolean => !['', '0', 'NaN'].includes(label);

type Labelled = Pick<Remcost, 'rctype' | 'rcno' | 'rcbarcode'> & Partial<Pick<Remcost, 'rcto' | 'rclot' | 'rctag'>>;

/** What stands on the piece's label. */
export const labelOf = ({ rctype, rcno, rcbarcode }: Labelled): string =>
  rctype === 'Object' || ['', 'NaN'].includes(rcno) ? rcbarcode : rcno;

/**
 * What each of the pieces is told by: their numbers, but the barcodes of two with the same one. Packers who go by rolls of
 * their own have both begun with 1.
 */
export function createLabelLookup(lines: readonly Labelled[]): (line: Labelled) => string {
  const keyOf = (line: Labelled) => [labelOf(line), line.rcto, line.rclot, line.rctag].join('/');
  const groups = groupBy(lines, keyOf);
  return (line) => ((groups.get(keyOf(line))?.length ?? 0) > 1 && line.rcbarcode) || labelOf(line);
}

/** Some readers write capitals where others don't. */
export const isSameLabel = (one: string, other = ''): boolean => !!other && one.toUpperCase() === other.toUpperCase();

/** What a scanned label says of the piece; nothing when it names another job before a hyphen. */
export function codeOfScan(scanned: string, job: string): string | undefined {
  const hyphen = scanned.indexOf('-');
  if (hyphen >= 0 && !isSameLabel(scanned.slice(0, hyphen), job)) return undefined;
  return scanned.slice(hyphen + 1).replace('`', '');
}

/** The same of a label that is known to be of this job, whatever it names. */
export const codeOfLabel = (label: string, job: string): string => codeOfScan(label, job) || label;

/** The item number that a code begins with: "0012" and "12B" are 12. */
export const itemNumberInCode = (code: string): string | undefined => /^\s*0*(\d+)/.exec(code)?.[1];
