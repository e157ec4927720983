import type { Column, ConditionList, Order } from '#database/database';
import { createRecordModule, type ReadOptions, type SelectedRow, type Sorting } from '../base/record';

type CodeOrder = Order<'Code'> | readonly Order<'Code'>[];

const frame = createRecordModule('Code', {
  label: 'Code',
  key: 'rowid',
  filter: {
    codeid: 'codeid',
    type: ['in', 'ctype'],
    code: ['lk', 'ccode'],
    desc: 'cdesc',
    def: 'cdefault',
    program: 'cprogram',
    room: ['in', 'cdeftype'],
    jobtype: ['co', 'cdomtypes'],
    jobtypes: ['co', 'cjobtypes'],
    jobtypeopt: ['cob', 'cdomtypes'],
    extypeopt: ['ncob', 'cextypes'],
    showbranchopt: ['cob', 'cshowbrch'],
    showccopt: ['cob', 'cshowcc'],
    branchopt: ['cob', 'cbranches'],
    domestic: (all) => (all === 'false' ? { name: 'cdaskarel', op: 'eq', val: 'C' } : undefined),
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
    estAct: (mode) => ({ name: 'cestact', op: 'neq', val: mode === 'Act' ? 'Estimated' : 'Actual' }),
    corpid: 'ccustid',
    template: 'ctemplate',
  },
  synonyms: [['mid', 'codeid']],
});

export type CodeFilter = ReturnType<typeof frame.wrapper> & {
  /** The order as it stands: `csort` as a text too. */
  forceSort?: CodeOrder;
};

/** Beside other columns `csort` counts as a number: 2 comes before 10. */
function sorted(order: CodeOrder | undefined): Sorting<'Code'> {
  if (!order) return {};
  const byNumber = typeof order !== 'string' && order.length > 1 && order.includes('csort');
  return byNumber ? { intSort: 'csort', order: ['intSort', ...order] } : { order };
}

const isList = (filter: CodeFilter | ConditionList<'Code'>): filter is ConditionList<'Code'> => Array.isArray(filter);

/** Codes from the table: all columns, matched and sorted there. Most screens read them from memory (`getBuffer`). */
function get<C extends Column<'Code'> = Column<'Code'>>(
  filter: CodeFilter | ConditionList<'Code'> = {},
  order?: CodeOrder,
  options?: ReadOptions<'Code', C>,
): Promise<SelectedRow<'Code', C>[]> {
  if (isList(filter)) return frame.get(filter, { ...sorted(order), ...options });
  const { forceSort, ...asked } = filter;
  return frame.get(asked, { ...(forceSort ? { order: forceSort } : sorted(order)), ...options });
}

const getByType = (type: string, order?: CodeOrder) => get({ type }, order);

/** A blank value names none: a filter without one would find all of the kind. */
const by =
  (key: 'code' | 'desc' | 'number') =>
  async (type: string, value: string): Promise<SelectedRow<'Code'>[]> =>
    value ? get({ type, [key]: value }) : [];

const getByCode = by('code');

/** The table of codes: what it holds, and the reads for fixed purposes. */
export const codeTable = {
  ...frame,
  wrapper: (given?: CodeFilter, defaults?: CodeFilter): CodeFilter => ({ ...defaults, ...given }),
  get,
  getByType,
  getByCode,
  getUserList: () => getByType('Payemp'),
  getJobMenu: () => get({ type: 'Menu', program: 'Jobs' }),
  getDailyMenu: () => get({ type: 'Menu', program: 'Daily' }),
  getCodeDesc: async (type: string, code: string): Promise<string | undefined> =>
    (await getByCode(type, code))[0]?.cdesc || undefined,
  // Offered by name; the app itself has no caller.
  getByDesc: by('desc'),
  getObject: (number: string) => by('number')('Object', number),
};
