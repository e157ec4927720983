import type { Remcost } from '#database/rows';
import { ITEM_TYPES } from '../itemTypes';
import { UNKNOWN_ITEM } from '../placeholders';
import { remcostTable } from '../remcostTable';
import { isNumberUniqueInJob } from './itemNumbers';

type Line = Partial<Remcost>;

const isActual = ({ rcactuals }: Line): boolean => rcactuals?.toUpperCase() === 'A';

/** Whether no other actual piece of the job says the same in all these columns. A label scanned before is no piece. */
async function isAlone(line: Line, columns: (keyof Remcost)[]): Promise<boolean> {
  const found = await remcostTable.get(
    [
      { name: 'rpidnumber', op: 'key', val: line.rpidnumber },
      { name: 'rctype', op: 'in', val: ITEM_TYPES },
      { name: 'rcactuals', op: 'eq', val: 'A' },
      { name: 'rcdesc', op: 'neq', val: UNKNOWN_ITEM },
      ...columns.map((name) => ({ name, op: 'eq', val: line[name] }) as const),
    ],
    { fields: ['tableID'] },
  );
  return found.every(({ tableID }) => tableID === Number(line.tableID));
}

/** Whether the line's number is its own: in its lot, in the whole job, or among what goes to its destination. */
export async function checkrcno(line: Line): Promise<boolean> {
  if (!line.rcno || !isActual(line)) return true;
  if (line.rclot && line.rctag) return isAlone(line, ['rcno', 'rclot', 'rctag']);
  return isAlone(line, isNumberUniqueInJob() ? ['rcno'] : ['rcno', 'rcto']);
}

export const checkBarcode = async (line: Line): Promise<boolean> =>
  !line.rcbarcode || !isActual(line) || isAlone(line, ['rcbarcode']);
