import type { Column, ConditionList, Order } from '#database/database';
import { createRecordModule, type ReadOptions, type SelectedRow, type Sorting } from '../base/record';

type CodeOrder = Order<'Code'> | readonly Order<'Code'>[];

/**
 * Reads and saves reference data: settings, staff, menus, pick lists, the catalogue and so on.
 *
 * `filter` maps the keys by which callers can search to columns. For example, `get({ program: 'Jobs' })` finds the rows
 * with "Jobs" in the column `cprogram`. Some keys also have an operator: "in" for one of several values, "lk" for upper
 * and lower case alike, "co" for "contains", and "cob" for a list that contains the value or is blank.
 */
const referenceRecords = createRecordModule('Code', {
  label: 'Code',
  key: 'rowid',
  filter: {
    codeid: 'codeid',
    // What a row is, such as "Setting", its code, such as "JS", and its name, such as "Jo Smith".
    type: ['in', 'ctype'],
    code: ['lk', 'ccode'],
    desc: 'cdesc',
    def: 'cdefault',
    program: 'cprogram',
    // The room in which a piece of furniture is usual.
    room: ['in', 'cdeftype'],
    // The types of jobs and the branches to which a row is limited. Keys with "opt" also find rows without a limit.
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

/**
 * Returns how the rows are sorted. If the position (`csort`) is one of several columns, it is compared as a number: 2
 * comes before 10.
 */
function getSorting(order: CodeOrder | undefined): Sorting<'Code'> {
  if (!order) return {};
  const isSortedByNumber = typeof order !== 'string' && order.length > 1 && order.includes('csort');
  return isSortedByNumber ? { intSort: 'csort', order: ['intSort', ...order] } : { order };
}

const isConditionList = (filter: CodeFilter | ConditionList<'Code'>): filter is ConditionList<'Code'> =>
  Array.isArray(filter);

/**
 * Reads reference data, such as the settings or the staff, from the database with all columns. Most pages use
 * `getBuffer` instead, which finds rows of the reference data in memory.
 */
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

/**
 * Returns a function that reads the rows of a type of reference data by their code, description or number. For an empty
 * value, this function returns no rows. Without this check, it would return all rows of the type.
 */
const createReader =
  (key: 'code' | 'desc' | 'number') =>
  async (type: string, value: string): Promise<SelectedRow<'Code'>[]> =>
    value ? get({ type, [key]: value }) : [];

const getByCode = createReader('code');

/** The table of reference data, such as settings, staff and menus, with functions for frequent queries. */
export const codeTable = {
  ...referenceRecords,
  /** Completes a filter with defaults: keys that `options` lacks are taken from `defaults`. */
  wrapper: (options?: CodeFilter, defaults?: CodeFilter): CodeFilter => ({ ...defaults, ...options }),
  get,
  getByType,
  getByCode,
  /** Reads the users of the app, which are the employees ("Payemp"). */
  getUserList: () => getByType('Payemp'),
  getJobMenu: () => get({ type: 'Menu', program: 'Jobs' }),
  getDailyMenu: () => get({ type: 'Menu', program: 'Daily' }),
  /** Returns the description of a code, such as the name of an employee. */
  getCodeDesc: async (type: string, code: string): Promise<string | undefined> =>
    (await getByCode(type, code))[0]?.cdesc || undefined,
  // The app doesn't use these functions yet. Keep them and their names.
  getByDesc: createReader('desc'),
  getObject: (number: string) => createReader('number')('Object', number),
};
