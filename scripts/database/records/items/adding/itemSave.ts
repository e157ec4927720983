import type { SaveRow } from '#database/database';
import { getSetting } from '#session/codes';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { varcheck } from '#values/varcheck';
import { quantityOf } from '../quantityOf';
import { shouldClearPackMethod } from './addItems';
import { toInteger } from './itemFigures';
import type { PreservedValues } from './itemRequest';
import { reconcileWeights } from './itemWeights';

/** A line as an editor leaves it: its dimensions in the user's unit. */
export type EditedItem = SaveRow<'Remcost'> & {
  /** The millimetres by which a crate is larger than the item. */
  xpad?: string | number;
};

const dimensions = ['rcdepth', 'rcwidth', 'rcheight'] as const;
const preservedColumns = ['rcpacker', 'rcpackshortcut', 'rclot', 'rctag', 'rcbarcode'] as const;

const text = (value: unknown): string => String(value ?? '');

/** The insured value follows the quantity, unless the user has set it himself. */
function insurance(row: EditedItem, before: EditedItem | undefined, quantity: number): EditedItem {
  const value = toInteger(before?.rcinstotal);
  if (!before || value <= 0 || row.rcest === before.rcest || row.rcinstotal !== before.rcinstotal) return {};
  return { rcinstotal: ((value / quantityOf(before)) * quantity).toFixed(0) };
}

function volume(row: EditedItem, quantity: number): EditedItem {
  const [depth, width, height] = dimensions.map((dimension) => row[dimension]);
  const line = { rccube: text(row.rccube), rcpacktype: text(row.rcpacktype), rcpacktypelist: text(row.rcpacktypelist) };
  const cube = measures.calcFromDims(line, 'Volume', depth, width, height, row.xpad);
  if (!varcheck.isValid(row.rccube) && !varcheck.getValidParseFloatValue(cube)) return {};
  return { rccube: measures.totalVolume(cube), rccubetot: measures.totalVolume(cube, quantity) };
}

/** Keeps for the next new item what this one has. */
function preserve(preserved: PreservedValues, line: EditedItem): void {
  const left = new Set<string>();
  if (shouldClearPackMethod()) left.add('rcpacker').add('rcpackshortcut');
  if (getSetting('SavePackMethod').value === 'No') left.add('rcpackshortcut');
  for (const column of preservedColumns) {
    if (line[column] !== undefined) preserved[column] = left.has(column) ? '' : text(line[column]);
  }
}

/** An editor without a dimension field leaves the stored dimension alone. */
const inCompanyUnit = (row: EditedItem): EditedItem =>
  Object.fromEntries(
    dimensions
      .filter((column) => row[column] !== undefined)
      .map((column) => [column, measures.calcMeasure(row[column])]),
  );

/** Makes the figures of an edited line agree, in the line itself. `before` is the line as the editor opened it. */
export function preSave<R extends EditedItem>(preserved: PreservedValues | undefined, row: R, before?: EditedItem): R {
  for (const column of dimensions) if (row[column]) (row as EditedItem)[column] = strings.num(row[column], true);
  // An editor without a quantity field, as for crates, leaves the quantity alone.
  const rcest = row.rcest ?? before?.rcest;
  const quantity = quantityOf({ rcest });
  Object.assign(
    row,
    insurance({ ...row, rcest }, before, quantity),
    volume(row, quantity),
    reconcileWeights(row, before, quantity),
  );
  if (preserved) preserve(preserved, { ...before, ...row });
  Object.assign(row, inCompanyUnit(row));
  delete row.xpad;
  return row;
}

/** The millimetres that a crate adds to each dimension. */
export function getCratePadding(): string {
  const { value } = getSetting('CratePadding');
  return varcheck.isNum(value) ? Number(value).toFixed(2) : '100.00';
}
