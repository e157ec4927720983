import type { Remcost } from '#database/rows';
import { groupBy } from '#values/lists';

/** Whether a label says anything. Older versions of the app stored "NaN" as the number of a scanned item. */
export const isLabelGiven = (label: string): boolean => !['', '0', 'NaN'].includes(label);

type LabelledItem = Pick<Remcost, 'rctype' | 'rcno' | 'rcbarcode'> & Partial<Pick<Remcost, 'rcto' | 'rclot' | 'rctag'>>;

/**
 * Returns what is written on an item's label: its number or, for works of art and items without a number, its barcode.
 */
export const labelOf = ({ rctype, rcno, rcbarcode }: LabelledItem): string =>
  rctype === 'Object' || ['', 'NaN'].includes(rcno) ? rcbarcode : rcno;

/**
 * Returns a function that gives the label by which the crew can tell an item from the others in the list. This is
 * usually the item's number. Items with the same number, destination, lot and tag get their barcodes instead: two
 * packers who use separate rolls of labels both start with number 1.
 */
export function createLabelLookup(items: readonly LabelledItem[]): (item: LabelledItem) => string {
  const keyOf = (item: LabelledItem) => [labelOf(item), item.rcto, item.rclot, item.rctag].join('/');
  const groups = groupBy(items, keyOf);
  return (item) => ((groups.get(keyOf(item))?.length ?? 0) > 1 && item.rcbarcode) || labelOf(item);
}

/**
 * Compares two labels without regard to case, because only some scanners return capitals. An empty label equals none.
 */
export const isSameLabel = (label: string, otherLabel = ''): boolean =>
  !!otherLabel && label.toUpperCase() === otherLabel.toUpperCase();

/**
 * Returns the part of a scanned label that identifies the item within its job. A label may start with the job's number:
 * "815-007" returns "007" on job 815, and undefined on every other job.
 */
export function scanWithoutJobNumber(scannedLabel: string, jobNumber: string): string | undefined {
  const hyphen = scannedLabel.indexOf('-');
  if (hyphen >= 0 && !isSameLabel(scannedLabel.slice(0, hyphen), jobNumber)) return undefined;
  return scannedLabel.slice(hyphen + 1).replace('`', '');
}

/**
 * Does the same for the label of an item that certainly belongs to the job. If it seems to name another job, it is
 * returned whole.
 */
export const labelWithoutJobNumber = (label: string, jobNumber: string): string =>
  scanWithoutJobNumber(label, jobNumber) || label;

/** Returns the item number at the start of a code: "0012" and "12B" both return "12". */
export const itemNumberInLabel = (code: string): string | undefined => /^\s*0*(\d+)/.exec(code)?.[1];
