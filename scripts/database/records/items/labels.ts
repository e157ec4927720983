import type { JobLine } from '#database/rows';
import { groupBy } from '#values/lists';

/** Older versions of the app stored "NaN" as the number of a scanned item. */
export const isLabelGiven = (label: string): boolean => !['', '0', 'NaN'].includes(label);

type LabelledItem = Pick<JobLine, 'rctype' | 'rcno' | 'rcbarcode'> & Partial<Pick<JobLine, 'rcto' | 'rclot' | 'rctag'>>;

export const labelOf = ({ rctype: type, rcno: itemNumber, rcbarcode: barcode }: LabelledItem): string =>
  type === 'Object' || ['', 'NaN'].includes(itemNumber) ? barcode : itemNumber;

/**
 * Two packers may use separate rolls of labels, which both start with number 1. So if several items have the same
 * number, destination, lot and tag, their barcodes are returned.
 */
export function createLabelLookup(items: readonly LabelledItem[]): (item: LabelledItem) => string {
  const keyOf = (item: LabelledItem) => [labelOf(item), item.rcto, item.rclot, item.rctag].join('/');
  const itemsByKey = groupBy(items, keyOf);
  return (item) => {
    const isNumberUnique = (itemsByKey.get(keyOf(item))?.length ?? 0) <= 1;
    return isNumberUnique ? labelOf(item) : item.rcbarcode || labelOf(item);
  };
}

/** Capitals don't matter, because only some scanners return them. Two empty labels aren't the same. */
export const isSameLabel = (label: string, otherLabel = ''): boolean =>
  !!otherLabel && label.toUpperCase() === otherLabel.toUpperCase();

/**
 * A label may start with the job number: "815-007" returns "007" on job 815, and undefined on every other job. Some
 * scanners add a backtick, which is removed.
 */
export function scanWithoutJobNumber(scannedLabel: string, jobNumber: string): string | undefined {
  const hyphen = scannedLabel.indexOf('-');
  if (hyphen >= 0 && !isSameLabel(scannedLabel.slice(0, hyphen), jobNumber)) return undefined;
  return scannedLabel.slice(hyphen + 1).replace('`', '');
}

/** Like `scanWithoutJobNumber`, but returns the label of another job unchanged. */
export const labelWithoutJobNumber = (label: string, jobNumber: string): string =>
  scanWithoutJobNumber(label, jobNumber) || label;

/** "0012" and "12B" both return "12". */
export const itemNumberInLabel = (code: string): string | undefined => /^\s*0*(\d+)/.exec(code)?.[1];
