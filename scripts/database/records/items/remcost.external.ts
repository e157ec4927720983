import { type Column, database, type QueryCondition } from '#database/database';
import type { Code, Remcost, Removal } from '#database/rows';
import type { FilterValue } from '../base/filter';
import type { ReadOptions } from '../base/record';
import { codeTable } from '../codes/codeTable';
import { readJobsByNumber } from '../jobs/removalTable';
import { setCheckTypes } from './checks/checkTypes';
import { confirmTask } from './dailyTasks';
import { type ItemFilter, remcostTable } from './remcostTable';

type Item = 'Remcost';

const { get } = remcostTable;

const is = (name: Column<Item>, val: FilterValue): QueryCondition<Item> => ({ name, op: 'key', val });
const notFurniture: QueryCondition<Item> = { name: 'rctype', op: 'neq', val: 'Furniture' };

interface CodePair {
  remcost: Remcost;
  /** Without columns when the code is gone. */
  code: Partial<Code>;
}

/** The lines with the codes that they were made from, in the order of the lines. */
async function getCode(filter?: ItemFilter): Promise<CodePair[]> {
  const lines = await get(filter);
  const keyOf = ({ rctype, inid }: Remcost) => `${rctype}/${inid}`;
  const wanted = new Map(lines.filter(({ rctype, inid }) => rctype && inid).map((line) => [keyOf(line), line]));
  const found = await database.queryMany(
    [...wanted.values()].map(({ rctype, inid }) => codeTable.query({ type: rctype, code: inid }, { limit: 1 })),
  );
  const codes = new Map([...wanted.keys()].map((key, place) => [key, found[place]?.[0]]));
  return lines.map((remcost) => ({ remcost, code: codes.get(keyOf(remcost)) ?? {} }));
}

interface JobPair {
  remcost: Remcost;
  /** Without columns when the line has no job, or its job is not on the device. */
  removal: Partial<Removal>;
}

/** The lines with their jobs, in the order of the lines. */
async function getRemovals(filter?: ItemFilter): Promise<JobPair[]> {
  const lines = await get(filter);
  const jobs = await readJobsByNumber(lines);
  return lines.map((remcost) => ({ remcost, removal: jobs.get(remcost.rpidnumber) ?? {} }));
}

/** Offered by name; the app itself has no caller. */
export const externalApi = {
  setCheckTypes,
  confirmTask,
  getCode,
  getRemovals,
  getResourcesByMenu: <C extends Column<Item> = Column<Item>>(code: FilterValue, options?: ReadOptions<Item, C>) =>
    get([is('rctype', 'Menu'), is('rcmenutype', code)], options),
  getTypeByRp: <C extends Column<Item> = Column<Item>>(
    type: string,
    rp?: string,
    ddid?: string,
    options?: ReadOptions<Item, C>,
  ) => get({ type, rp, ddid }, options),
  getResources: <C extends Column<Item> = Column<Item>>(filter: ItemFilter, options?: ReadOptions<Item, C>) =>
    get({ ...filter, conditions: [notFurniture] }, options),
};
