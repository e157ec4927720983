import type { JobLine } from '#database/rows';
import { ITEM_TYPES } from '../itemTypes';
import { UNKNOWN_ITEM } from '../placeholders';
import { jobLineTable } from '../remcostTable';
import { isNumberUniqueInJob } from './itemNumbers';

type Line = Partial<JobLine>;

const isActual = ({ rcactuals: kind }: Line): boolean => kind?.toUpperCase() === 'A';

/** Placeholders for unknown scanned labels don't count, because the label may belong to this item. */
async function hasUniqueValues(line: Line, columns: (keyof JobLine)[]): Promise<boolean> {
  const itemsWithSameValues = await jobLineTable.get(
    [
      { name: 'rpidnumber', op: 'key', val: line.rpidnumber },
      { name: 'rctype', op: 'in', val: ITEM_TYPES },
      { name: 'rcactuals', op: 'eq', val: 'A' },
      { name: 'rcdesc', op: 'neq', val: UNKNOWN_ITEM },
      ...columns.map((name) => ({ name, op: 'eq', val: line[name] }) as const),
    ],
    { fields: ['tableID'] },
  );
  return itemsWithSameValues.every(({ tableID }) => tableID === Number(line.tableID));
}

/** Whether the number is unique. Estimated items and items without a number always pass. */
export async function checkrcno(line: Line): Promise<boolean> {
  if (!line.rcno || !isActual(line)) return true;
  if (line.rclot && line.rctag) return hasUniqueValues(line, ['rcno', 'rclot', 'rctag']);
  return hasUniqueValues(line, isNumberUniqueInJob() ? ['rcno'] : ['rcno', 'rcto']);
}

/** Whether the barcode is unique in the job. Estimated items and items without a barcode always pass. */
export const checkBarcode = async (line: Line): Promise<boolean> =>
  !line.rcbarcode || !isActual(line) || hasUniqueValues(line, ['rcbarcode']);
