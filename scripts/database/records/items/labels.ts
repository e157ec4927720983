import type { JobLine } from '#database/rows';
import { groupBy } from '#values/lists';

/** Whether an item has a number or barcode. Older versions of the app stored "NaN" as the number of a scanned item. */
export const isLabelGiven = (label: string): boolean => !['', '0', 'NaN'].includes(label);

type LabelledItem = Pick<JobLine, 'rctype' | 'rcno' | 'rcbarcode'> & Partial<Pick<JobLine, 'rcto' | 'rclot' | 'rctag'>>;

/**
 * Returns the text on the label of an item: its number or, for works of art and items without a number, its barcode.
 */
export const labelOf = ({ rctype: type, rcno: itemNumber, rcbarcode: barcode }: LabelledItem): string =>
  type === 'Object' || ['', 'NaN'].includes(itemNumber) ? barcode : itemNumber;

/**
 * Returns a function that returns the label for an item in a list. This is usually the number of the item. If another
 * item has the same number (and the same destination, lot and tag), the label is the barcode instead, so that the crew
 * can distinguish the items. This happens if two packers use separate rolls of labels, which both start with number 1.
 */
export function createLabelLookup(items: readonly LabelledItem[]): (item: LabelledItem) => string {
  const keyOf = (item: LabelledItem) => [labelOf(item), item.rcto, item.rclot, item.rctag].join('/');
  const itemsByKey = groupBy(items, keyOf);
  return (item) => {
    const isNumberUnique = (itemsByKey.get(keyOf(item))?.length ?? 0) <= 1;
    return isNumberUnique ? labelOf(item) : item.rcbarcode || labelOf(item);
  };
}

/**
 * Whether two labels are the same, in capitals or not, because only some scanners return capitals. An empty label is
 * never the same as another one.
 */
export const isSameLabel = (label: string, otherLabel = ''): boolean =>
  !!otherLabel && label.toUpperCase() === otherLabel.toUpperCase();

/**
 * Returns the part of a scanned label that identifies the item within its job. A label may start with the job's number:
 * "815-007" returns "007" on job 815, and undefined on every other job. Some scanners add a backtick, which is removed.
 */
export function scanWithoutJobNumber(scannedLabel: string, jobNumber: string): string | undefined {
  const hyphen = scannedLabel.indexOf('-');
  if (hyphen >= 0 && !isSameLabel(scannedLabel.slice(0, hyphen), jobNumber)) return undefined;
  return scannedLabel.slice(hyphen + 1).replace('`', '');
}

/**
 * Returns the label of an item without the number of its job: "815-007" becomes "007" on job 815. A label that seems to
 * start with the number of another job is returned unchanged.
 */
export const labelWithoutJobNumber = (label: string, jobNumber: string): string =>
  scanWithoutJobNumber(label, jobNumber) || label;

/** Returns the item number at the start of a code: "0012" and "12B" both return "12". */
export const itemNumberInLabel = (code: string): string | undefined => /^\s*0*(\d+)/.exec(code)?.[1];
