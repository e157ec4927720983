import type { Column, ConditionList, Order } from '#database/database';
import { createRecordModule, type ReadOptions, type SelectedRow, type Sorting } from '../base/record';

/*
 * Each key of a filter compares a column with a value. With the value "REM", a row is found if its column is:
 *
 * | Operator     | ""  | "REM" | "rem" | "OFF,REM" | "REMX" |
 * | ------------ | --- | ----- | ----- | --------- | ------ |
 * | none, `in`   |     | yes   |       |           |        |
 * | `lk`         |     | yes   | yes   |           |        |
 * | `neq`        | yes |       | yes   | yes       | yes    |
 * | `co`         |     | yes   | yes   | yes       | yes    |
 * | `cnob`       |     | yes   | yes   | yes       |        |
 * | `cob`        | yes | yes   | yes   | yes       |        |
 * | `ncob`       | yes |       |       |           |        |
 *
 * For `in`, the value can be a list: "REM,OFF" also finds "OFF". For `cob` and `ncob`, an empty column means that the
 * office hasn't limited the row.
 */

type CodeOrder = Order<'Code'> | readonly Order<'Code'>[];

const referenceRecords = createRecordModule('Code', {
  label: 'Code',
  key: 'rowid',
  filter: {
    codeid: 'codeid',
    type: ['in', 'ctype'],
    code: ['lk', 'ccode'],
    desc: 'cdesc',
    def: 'cdefault',
    program: 'cprogram',
    // The room in which a piece of furniture is usual.
    room: ['in', 'cdeftype'],
    // The types of jobs and the branches to which a row is limited.
    jobtype: ['co', 'cdomtypes'],
    jobtypes: ['co', 'cjobtypes'],
    jobtypeopt: ['cob', 'cdomtypes'],
    extypeopt: ['ncob', 'cextypes'],
    showbranchopt: ['cob', 'cshowbrch'],
    showccopt: ['cob', 'cshowcc'],
    branchopt: ['cob', 'cbranches'],
    // With "false", finds only the furniture for corporate jobs ("C").
    domestic: (domestic) => (domestic === 'false' ? { name: 'cdaskarel', op: 'eq', val: 'C' } : undefined),
    method: 'cmethod',
    ex: 'cex',
    exNot: ['neq', 'cex'],
    defaultView: 'cdefaultview',
    defaultViewNot: ['neq', 'cdefaultview'],
    keyAction: 'ckeyaction',
    menuNotInactive: () => ({ name: 'cvalue', op: 'neq', val: 'Inactive' }),
    group: ['cnob', 'cgroup'],
    value: 'cvalue',
    location: 'clocation',
    number: 'cnumber',
    short: 'cshort',
    packMethod: 'cpackmethod',
    // Finds what the catalogue offers for actual ("Act") or for estimated items.
    estAct: (mode) => ({ name: 'cestact', op: 'neq', val: mode === 'Act' ? 'Estimated' : 'Actual' }),
    corpid: 'ccustid',
    template: 'ctemplate',
  },
  synonyms: [['mid', 'codeid']],
});

export type CodeFilter = ReturnType<typeof referenceRecords.wrapper> & {
  /** Sorts by these columns as texts, even by the position (`csort`). */
  forceSort?: CodeOrder;
};

/** The position (`csort`) is compared as a number, unless it is the only column. */
function getSorting(order: CodeOrder | undefined): Sorting<'Code'> {
  if (!order) return {};
  const isSortedByNumber = typeof order !== 'string' && order.length > 1 && order.includes('csort');
  return isSortedByNumber ? { intSort: 'csort', order: ['intSort', ...order] } : { order };
}

const isConditionList = (filter: CodeFilter | ConditionList<'Code'>): filter is ConditionList<'Code'> =>
  Array.isArray(filter);

/** Reads from the database. Most pages use `getBuffer` instead, which finds reference data in memory. */
function get<C extends Column<'Code'> = Column<'Code'>>(
  filter: CodeFilter | ConditionList<'Code'> = {},
  order?: CodeOrder,
  options?: ReadOptions<'Code', C>,
): Promise<SelectedRow<'Code', C>[]> {
  if (isConditionList(filter)) return referenceRecords.get(filter, { ...getSorting(order), ...options });
  const { forceSort, ...otherKeys } = filter;
  return referenceRecords.get(otherKeys, { ...(forceSort ? { order: forceSort } : getSorting(order)), ...options });
}

const getByType = (type: string, order?: CodeOrder) => get({ type }, order);

/** Without the check, an undefined value would find all rows of the type. */
const createReader =
  (key: 'code' | 'desc' | 'number') =>
  async (type: string, value: string): Promise<SelectedRow<'Code'>[]> =>
    value ? get({ type, [key]: value }) : [];

const getByCode = createReader('code');

export const codeTable = {
  ...referenceRecords,
  wrapper: (options?: CodeFilter, defaults?: CodeFilter): CodeFilter => ({ ...defaults, ...options }),
  get,
  getByType,
  getByCode,
  getUserList: () => getByType('Payemp'),
  getJobMenu: () => get({ type: 'Menu', program: 'Jobs' }),
  getDailyMenu: () => get({ type: 'Menu', program: 'Daily' }),
  getCodeDesc: async (type: string, code: string): Promise<string | undefined> =>
    (await getByCode(type, code))[0]?.cdesc || undefined,
  // The app doesn't use these functions yet. Keep them and their names.
  getByDesc: createReader('desc'),
  getObject: (number: string) => createReader('number')('Object', number),
};
