import type { Column, Order } from '#database/database';
import { varcheck } from '#values/varcheck';
import { type FilterRule, type FilterValues, noCondition } from '../base/filter';
import { createRecordModule, type Sorting } from '../base/record';
import { latestLineId } from './mergedLines';

type Item = 'Remcost';

const isOrIsNot =
  (name: Column<Item>, mark: string): FilterRule<Item> =>
  (val) => ({ name, op: val === mark ? 'eq' : 'neq', val: mark });

/** "All" asks for every place, "Blank" for the lines that name none. */
const place =
  (name: Column<Item>): FilterRule<Item> =>
  (val) =>
    val === 'All' ? undefined : { name, op: 'eq', val: val === 'Blank' ? '' : val };

const notCheckedOff: FilterRule<Item> = (val, { checkNumber }) =>
  val === 'true' ? { name: `rcmarkoff${checkNumber || 1}` as Column<Item>, op: 'neq', val: 'Y' } : undefined;

/** In the order of the item numbers, unless the filter says otherwise: 10 comes after 9. */
function sorting({ vSort, noSort, forceSort, getLast }: FilterValues): Sorting<Item> {
  const isSorted = !varcheck.isValid(noSort);
  const newestFirst = getLast ? ['tableID desc'] : [];
  const forced = forceSort ? String(forceSort).split(/\s*,\s*/) : undefined;
  return {
    order: (forced ?? (isSorted ? ['intSort', 'tableID'] : newestFirst)) as Order<Item>[],
    ...(isSorted && { intSort: (vSort || 'rcno') as Column<Item> }),
    ...(getLast && { limit: Number(getLast) }),
  };
}

/** The table of job items: what it holds, and how it is asked. */
const frame = createRecordModule('Remcost', {
  label: 'Costing Item',
  key: 'riid',
  filter: {
    no: 'rcno',
    menutypecode: 'rcmenutypecode',
    table: 'rctable',
    dest: place('rcto'),
    room: place('rcroom'),
    hideChecked: notCheckedOff,
    checkNumber: noCondition,
    type: (val) => ({ name: 'rctype', op: val.includes(',') ? 'in' : 'eq', val }),
    desc: ['sw', 'rcdesc'],
    descexact: 'rcdesc',
    location: ['sw', 'rclocation'],
    barcode: 'rcbarcode',
    barcodeStartsWith: ['sw', 'rcbarcode'],
    estAct: isOrIsNot('rcactuals', 'A'),
    date: 'rcdate',
    dateiso: 'rcdateiso',
    dateisoblank: (val) => [[{ name: 'rcdateiso', op: 'eq', val }], [{ name: 'rcdateiso', op: 'eq' }]],
    rcid: 'rcid',
    inid: 'inid',
    ddid: 'ddid',
    payid: 'payid',
    diary: ['cnob', 'rcdiary'],
    autocreate: isOrIsNot('rcautocreate', 'Y'),
    linkid: 'rclinkid',
    reminvent: isOrIsNot('rcinvent', 'Y'),
    remcost: () => ({ name: 'rcinvent', op: 'neq', val: 'Y' }),
    special: () => ({ name: 'rcspecial', op: 'neq' }),
    vSort: noCondition,
    noSort: noCondition,
    forceSort: noCondition,
  },
  sort: sorting,
});

const getByTid: typeof frame.getByTid = async (id, options) => {
  const found = await frame.getByTid(id, options);
  return found.length || latestLineId(id) === id ? found : frame.getByTid(latestLineId(id), options);
};

export const remcostTable = { ...frame, getByTid };

export type ItemFilter = ReturnType<typeof remcostTable.wrapper>;
