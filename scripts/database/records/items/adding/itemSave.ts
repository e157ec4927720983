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

/** An item as its form returns it. The dimensions are in the user's unit. */
export type EditedItem = SaveRow<'Remcost'> & {
  /** The millimetres by which a crate is larger than its item in each dimension. */
  xpad?: string | number;
};

const dimensionColumns = ['rcdepth', 'rcwidth', 'rcheight'] as const;
const preservedColumns = ['rcpacker', 'rcpackshortcut', 'rclot', 'rctag', 'rcbarcode'] as const;

const toText = (value: unknown): string => String(value ?? '');

function scaleInsuredValue(row: EditedItem, before: EditedItem | undefined, quantity: number): EditedItem {
  const valueBefore = toInteger(before?.rcinstotal);
  if (!before || valueBefore <= 0) return {};
  const isQuantityUnchanged = row.rcest === before.rcest;
  const isValueChangedByUser = row.rcinstotal !== before.rcinstotal;
  if (isQuantityUnchanged || isValueChangedByUser) return {};
  return { rcinstotal: ((valueBefore / quantityOf(before)) * quantity).toFixed(0) };
}

function calculateVolumes(row: EditedItem, quantity: number): EditedItem {
  const [depth, width, height] = dimensionColumns.map((column) => row[column]);
  const { rccube: enteredVolume, xpad: cratePadding } = row;
  const line = {
    rccube: toText(enteredVolume),
    rcpacktype: toText(row.rcpacktype),
    rcpacktypelist: toText(row.rcpacktypelist),
  };
  const volume = measures.calcFromDims(line, 'Volume', depth, width, height, cratePadding);
  if (!varcheck.isValid(enteredVolume) && !varcheck.getValidParseFloatValue(volume)) return {};
  return { rccube: measures.totalVolume(volume), rccubetot: measures.totalVolume(volume, quantity) };
}

function preserveValues(preserved: PreservedValues, line: EditedItem): void {
  const clearedColumns = new Set<string>();
  if (shouldClearPackMethod()) clearedColumns.add('rcpacker').add('rcpackshortcut');
  if (getSetting('SavePackMethod').value === 'No') clearedColumns.add('rcpackshortcut');
  for (const column of preservedColumns) {
    if (line[column] !== undefined) preserved[column] = clearedColumns.has(column) ? '' : toText(line[column]);
  }
}

/** Dimensions for which the form has no field are left out, so that the stored ones stay. */
const convertDimensions = (row: EditedItem): EditedItem =>
  Object.fromEntries(
    dimensionColumns
      .filter((column) => row[column] !== undefined)
      .map((column) => [column, measures.calcMeasure(row[column])]), // in the company's unit
  );

/**
 * Call this after an item was edited in a form, and before it is saved. Changes `row` itself. `before` is the item when
 * the form was opened. The values that the next new item takes over, such as the packer, are written into `preserved`.
 */
export function preSave<R extends EditedItem>(preserved: PreservedValues | undefined, row: R, before?: EditedItem): R {
  for (const column of dimensionColumns) {
    if (row[column]) (row as EditedItem)[column] = strings.num(row[column], true);
  }
  // Some forms, such as the form of a crate, have no field for the quantity.
  const newQuantity = row.rcest ?? before?.rcest;
  const quantity = quantityOf({ rcest: newQuantity });
  Object.assign(
    row,
    scaleInsuredValue({ ...row, rcest: newQuantity }, before, quantity),
    calculateVolumes(row, quantity),
    reconcileWeights(row, before, quantity),
  );
  if (preserved) preserveValues(preserved, { ...before, ...row });
  Object.assign(row, convertDimensions(row));
  delete row.xpad; // isn't a column
  return row;
}

/** Returns the value for `xpad`, in millimetres. */
export function getCratePadding(): string {
  const { value } = getSetting('CratePadding');
  return varcheck.isNum(value) ? Number(value).toFixed(2) : '100.00';
}
