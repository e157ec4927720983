import { type Column, database, type QueryCondition } from '#database/database';
import type { Job, JobLine, ReferenceData } from '#database/rows';
import type { FilterValue } from '../base/filter';
import type { ReadOptions } from '../base/record';
import { codeTable } from '../codes/codeTable';
import { readJobsByNumber } from '../jobs/removalTable';
import { setCheckTypes } from './checks/checkTypes';
import { confirmTask } from './dailyTasks';
import { type ItemFilter, jobLineTable } from './remcostTable';

const { get } = jobLineTable;

const createKeyCondition = (name: Column<'Remcost'>, val: FilterValue): QueryCondition<'Remcost'> => ({
  name,
  op: 'key',
  val,
});
const notFurniture: QueryCondition<'Remcost'> = { name: 'rctype', op: 'neq', val: 'Furniture' };

interface LineWithCode {
  remcost: JobLine;
  /** The entry of the catalogue, the person, and so on. It is empty if the office has deleted it. */
  code: Partial<ReferenceData>;
}

async function getCode(filter?: ItemFilter): Promise<LineWithCode[]> {
  const lines = await get(filter);
  const keyOf = ({ rctype, inid }: JobLine) => `${rctype}/${inid}`;
  const linesByCode = new Map(lines.filter(({ rctype, inid }) => rctype && inid).map((line) => [keyOf(line), line]));
  const codeRows = await database.queryMany(
    [...linesByCode.values()].map(({ rctype, inid }) => codeTable.query({ type: rctype, code: inid }, { limit: 1 })),
  );
  const codes = new Map([...linesByCode.keys()].map((key, index) => [key, codeRows[index]?.[0]]));
  return lines.map((remcost) => ({ remcost, code: codes.get(keyOf(remcost)) ?? {} }));
}

interface LineWithJob {
  remcost: JobLine;
  /** Is empty if the line has no job, or if its job is not on the device. */
  removal: Partial<Job>;
}

async function getRemovals(filter?: ItemFilter): Promise<LineWithJob[]> {
  const lines = await get(filter);
  const jobs = await readJobsByNumber(lines);
  return lines.map((remcost) => ({ remcost, removal: jobs.get(remcost.rpidnumber) ?? {} }));
}

/** The app doesn't use these functions yet. Keep them and their names. */
export const externalApi = {
  setCheckTypes,
  confirmTask,
  getCode,
  getRemovals,
  /** Reads the tasks that were made from an entry of a menu. */
  getResourcesByMenu: <C extends Column<'Remcost'> = Column<'Remcost'>>(
    code: FilterValue,
    options?: ReadOptions<'Remcost', C>,
  ) => get([createKeyCondition('rctype', 'Menu'), createKeyCondition('rcmenutype', code)], options),
  getTypeByRp: <C extends Column<'Remcost'> = Column<'Remcost'>>(
    type: string,
    rp?: string,
    ddid?: string,
    options?: ReadOptions<'Remcost', C>,
  ) => get({ type, rp, ddid }, options),
  getResources: <C extends Column<'Remcost'> = Column<'Remcost'>>(
    filter: ItemFilter,
    options?: ReadOptions<'Remcost', C>,
  ) => get({ ...filter, conditions: [notFurniture] }, options),
};
