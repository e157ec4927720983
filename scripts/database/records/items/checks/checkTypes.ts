import type { Column, ConditionList } from '#database/database';
import type { Remcost } from '#database/rows';
import { remcostTable } from '../remcostTable';

const is = (name: Column<'Remcost'>, val: string) => ({ name, op: 'eq', val }) as const;

/** What is checked off: objects, furniture that is really there, and packed cartons. */
const checkOffLines: ConditionList<'Remcost'> = [
  [is('rctype', 'Object')],
  [is('rctype', 'Furniture'), is('rcactuals', 'A')],
  [is('rctype', 'Packing'), is('rcinvent', 'Y')],
];

/**
 * Writes the names of a job's checks onto its lines, and where and by whom check `seq` is done, if given.
 * With a diary entry, only onto the lines of that entry.
 */
export async function setCheckTypes(
  list: string,
  job: string,
  seq: number | string = 1,
  location?: string,
  rcdiary?: string,
  marker?: string,
): Promise<number[]> {
  const values: Partial<Remcost> = {
    rcmarktypeall: list,
    ...(location && { [`rcmarklocation${seq}`]: location }),
    ...(marker && { [`rcmarkby${seq}`]: marker }),
  };
  const written = Object.keys(values) as Column<'Remcost'>[];
  const lines = await remcostTable.get(
    [{ name: 'rpidnumber', op: 'key', val: job }, { name: 'rcdiary', op: 'cnob', val: rcdiary }, checkOffLines],
    { fields: ['tableID', ...written] },
  );
  const behind = lines.filter((line) => written.some((column) => line[column] !== values[column]));
  return remcostTable.save(behind.map(({ tableID }) => ({ ...values, tableID })));
}

/** The names of the checks that were begun on a job, with commas between. */
export async function getCheckTypes(job?: string): Promise<string> {
  const [line] = await remcostTable.get(
    [
      { name: 'rpidnumber', op: 'key', val: job },
      { name: 'rctype', op: 'in', val: 'Furniture,Object' },
      is('rcactuals', 'A'),
      // A line that was added after the checks were named does not know them yet.
      { name: 'rcmarktypeall', op: 'neq' },
    ],
    { fields: ['rcmarktypeall'], limit: 1 },
  );
  return line?.rcmarktypeall ?? '';
}
