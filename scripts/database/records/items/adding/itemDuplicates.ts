import type { JobLine } from '#database/rows';
import { ITEM_TYPES } from '../itemTypes';
import { UNKNOWN_ITEM } from '../placeholders';
import { jobLineTable } from '../remcostTable';
import { isNumberUniqueInJob } from './itemNumbers';

type Line = Partial<JobLine>;

/** Whether an item is actual ("A"), and not only estimated. */
const isActual = ({ rcactuals: kind }: Line): boolean => kind?.toUpperCase() === 'A';

/**
 * Whether no other actual item of the job has the same values in all these columns, such as the same item number.
 * Placeholders for unknown scanned labels don't count, because the label may belong to this item.
 */
async function hasUniqueValues(line: Line, columns: (keyof JobLine)[]): Promise<boolean> {
  const itemsWithSameValues = await jobLineTable.get(
    [
      { name: 'rpidnumber', op: 'key', val: line.rpidnumber },
      { name: 'rctype', op: 'in', val: ITEM_TYPES },
      { name: 'rcactuals', op: 'eq', val: 'A' }, // actual, and not only estimated
      { name: 'rcdesc', op: 'neq', val: UNKNOWN_ITEM },
      ...columns.map((name) => ({ name, op: 'eq', val: line[name] }) as const),
    ],
    { fields: ['tableID'] },
  );
  return itemsWithSameValues.every(({ tableID }) => tableID === Number(line.tableID));
}

/**
 * Whether the number of an item is unique. Items with a label from a lot are compared with those of the same lot. All
 * others are compared with the whole job or with the items for the same destination, depending on the settings.
 */
export async function checkrcno(line: Line): Promise<boolean> {
  if (!line.rcno || !isActual(line)) return true;
  if (line.rclot && line.rctag) return hasUniqueValues(line, ['rcno', 'rclot', 'rctag']);
  return hasUniqueValues(line, isNumberUniqueInJob() ? ['rcno'] : ['rcno', 'rcto']);
}

/** Whether the barcode of an item is unique in its job. Items without a barcode and estimated items always pass. */
export const checkBarcode = async (line: Line): Promise<boolean> =>
  !line.rcbarcode || !isActual(line) || hasUniqueValues(line, ['rcbarcode']);
