import type { SaveRow } from '#database/database';
import { getSetting } from '#session/codes';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { varcheck } from '#values/varcheck';
import { quantityOf } from '../quantityOf';
import { shouldClearPackMethod } from './addItems';
import type { PreservedValues } from './itemRequest';
import { toInteger } from './itemValues';
import { reconcileWeights } from './itemWeights';

/** An item as its form returns it. Its dimensions are in the user's unit. */
export type EditedItem = SaveRow<'Remcost'> & {
  /** The millimetres by which a crate is larger than the item, in each dimension. */
  xpad?: string | number;
};

const dimensionColumns = ['rcdepth', 'rcwidth', 'rcheight'] as const;
const preservedColumns = ['rcpacker', 'rcpackshortcut', 'rclot', 'rctag', 'rcbarcode'] as const;

const toText = (value: unknown): string => String(value ?? '');

/** If the quantity has changed, the insured value changes in proportion, unless the user has also changed it. */
function getInsuredValue(row: EditedItem, before: EditedItem | undefined, quantity: number): EditedItem {
  const valueBefore = toInteger(before?.rcinstotal);
  if (!before || valueBefore <= 0 || row.rcest === before.rcest || row.rcinstotal !== before.rcinstotal) return {};
  return { rcinstotal: ((valueBefore / quantityOf(before)) * quantity).toFixed(0) };
}

/** Calculates the volume from the dimensions. If a dimension is missing, the entered volume counts. */
function getVolume(row: EditedItem, quantity: number): EditedItem {
  const [depth, width, height] = dimensionColumns.map((column) => row[column]);
  const line = {
    rccube: toText(row.rccube),
    rcpacktype: toText(row.rcpacktype),
    rcpacktypelist: toText(row.rcpacktypelist),
  };
  const volume = measures.calcFromDims(line, 'Volume', depth, width, height, row.xpad);
  if (!varcheck.isValid(row.rccube) && !varcheck.getValidParseFloatValue(volume)) return {};
  return { rccube: measures.totalVolume(volume), rccubetot: measures.totalVolume(volume, quantity) };
}

/** Copies the values of a saved item that the next new item takes over into `preserved`. */
function preserveValues(preserved: PreservedValues, line: EditedItem): void {
  const clearedColumns = new Set<string>();
  if (shouldClearPackMethod()) clearedColumns.add('rcpacker').add('rcpackshortcut');
  if (getSetting('SavePackMethod').value === 'No') clearedColumns.add('rcpackshortcut');
  for (const column of preservedColumns) {
    if (line[column] !== undefined) preserved[column] = clearedColumns.has(column) ? '' : toText(line[column]);
  }
}

/**
 * Converts the dimensions to the company's unit. A form without a field for a dimension leaves the stored one as it is.
 */
const convertDimensions = (row: EditedItem): EditedItem =>
  Object.fromEntries(
    dimensionColumns
      .filter((column) => row[column] !== undefined)
      .map((column) => [column, measures.calcMeasure(row[column])]),
  );

/**
 * Completes an item that was edited in a form, before it is saved: its volume, weights and insured value follow from
 * what the user has entered. Changes `row` itself. `before` is the item when the form was opened. What the next new
 * item takes over is written into `preserved`.
 */
export function preSave<R extends EditedItem>(preserved: PreservedValues | undefined, row: R, before?: EditedItem): R {
  for (const column of dimensionColumns) {
    if (row[column]) (row as EditedItem)[column] = strings.num(row[column], true);
  }
  // Some forms, such as that of a crate, have no field for the quantity.
  const rcest = row.rcest ?? before?.rcest;
  const quantity = quantityOf({ rcest });
  Object.assign(
    row,
    getInsuredValue({ ...row, rcest }, before, quantity),
    getVolume(row, quantity),
    reconcileWeights(row, before, quantity),
  );
  if (preserved) preserveValues(preserved, { ...before, ...row });
  Object.assign(row, convertDimensions(row));
  delete row.xpad;
  return row;
}

/** Returns the millimetres by which a crate is larger than its item in each dimension. */
export function getCratePadding(): string {
  const { value } = getSetting('CratePadding');
  return varcheck.isNum(value) ? Number(value).toFixed(2) : '100.00';
}
