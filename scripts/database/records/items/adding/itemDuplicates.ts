import type { Remcost } from '#database/rows';
import { ITEM_TYPES } from '../itemTypes';
import { UNKNOWN_ITEM } from '../placeholders';
import { remcostTable } from '../remcostTable';
import { isNumberUniqueInJob } from './itemNumbers';

type Line = Partial<Remcost>;

const isActual = ({ rcactuals }: Line): boolean => rcactuals?.toUpperCase() === 'A';

/**
 * Whether no other actual item of the job has the same values in all these columns. Scanned labels that are still
 * unknown don't count, because they may be the label of this very item.
 */
async function isUnique(line: Line, columns: (keyof Remcost)[]): Promise<boolean> {
  const itemsWithSameValues = await remcostTable.get(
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

/**
 * Whether no other item has the number of this one. It must be unique in the item's lot, in the whole job or among the
 * items for the same destination, depending on the settings.
 */
export async function checkrcno(line: Line): Promise<boolean> {
  if (!line.rcno || !isActual(line)) return true;
  if (line.rclot && line.rctag) return isUnique(line, ['rcno', 'rclot', 'rctag']);
  return isUnique(line, isNumberUniqueInJob() ? ['rcno'] : ['rcno', 'rcto']);
}

/** Whether no other item of the job has the barcode of this one. */
export const checkBarcode = async (line: Line): Promise<boolean> =>
  !line.rcbarcode || !isActual(line) || isUnique(line, ['rcbarcode']);
