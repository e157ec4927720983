import type { Column, Order } from '#database/database';
import { varcheck } from '#values/varcheck';
import { type FilterRule, type FilterValues, noCondition } from '../base/filter';
import { createRecordModule, type Sorting } from '../base/record';
import { latestLineId } from './mergedLines';

type Item = 'Remcost';

/**
 * A filter key with this rule finds the lines with `matchingValue` in the column. With any other value, it finds the
 * other lines.
 */
const createEitherOrRule =
  (name: Column<Item>, matchingValue: string): FilterRule<Item> =>
  (val) => ({ name, op: val === matchingValue ? 'eq' : 'neq', val: matchingValue });

/** For a room or a destination: "All" finds every line, and "Blank" finds lines without one. */
const createPlaceRule =
  (name: Column<Item>): FilterRule<Item> =>
  (val) =>
    val === 'All' ? undefined : { name, op: 'eq', val: val === 'Blank' ? '' : val };

/** Hides the items that were found in the check with the number `checkNumber`, or in the first one. */
const hideCheckedRule: FilterRule<Item> = (val, { checkNumber }) =>
  val === 'true' ? { name: `rcmarkoff${checkNumber || 1}` as Column<Item>, op: 'neq', val: 'Y' } : undefined;

/** Sorts by item number, so that 10 comes after 9, unless the filter asks for another order. */
function getSorting({ vSort: sortColumn, noSort, forceSort, getLast: limit }: FilterValues): Sorting<Item> {
  const isSorted = !varcheck.isValid(noSort);
  const newestFirst = limit ? ['tableID desc'] : [];
  const forcedOrder = forceSort ? String(forceSort).split(/\s*,\s*/) : undefined;
  return {
    order: (forcedOrder ?? (isSorted ? ['intSort', 'tableID'] : newestFirst)) as Order<Item>[],
    ...(isSorted && { intSort: (sortColumn || 'rcno') as Column<Item> }),
    ...(limit && { limit: Number(limit) }),
  };
}

/**
 * The table of the lines of jobs and working days. The keys under `filter` are those that `remcost.get` understands.
 */
const baseModule = createRecordModule('Remcost', {
  label: 'Costing Item',
  key: 'riid',
  filter: {
    no: 'rcno',
    menutypecode: 'rcmenutypecode',
    table: 'rctable',
    dest: createPlaceRule('rcto'),
    room: createPlaceRule('rcroom'),
    hideChecked: hideCheckedRule,
    checkNumber: noCondition,
    type: (val) => ({ name: 'rctype', op: val.includes(',') ? 'in' : 'eq', val }),
    desc: ['sw', 'rcdesc'],
    descexact: 'rcdesc',
    location: ['sw', 'rclocation'],
    barcode: 'rcbarcode',
    barcodeStartsWith: ['sw', 'rcbarcode'],
    estAct: createEitherOrRule('rcactuals', 'A'),
    date: 'rcdate',
    dateiso: 'rcdateiso',
    dateisoblank: (val) => [[{ name: 'rcdateiso', op: 'eq', val }], [{ name: 'rcdateiso', op: 'eq' }]],
    rcid: 'rcid',
    inid: 'inid',
    ddid: 'ddid',
    payid: 'payid',
    diary: ['cnob', 'rcdiary'],
    autocreate: createEitherOrRule('rcautocreate', 'Y'),
    linkid: 'rclinkid',
    reminvent: createEitherOrRule('rcinvent', 'Y'),
    remcost: () => ({ name: 'rcinvent', op: 'neq', val: 'Y' }),
    special: () => ({ name: 'rcspecial', op: 'neq' }),
    vSort: noCondition,
    noSort: noCondition,
    forceSort: noCondition,
  },
  sort: getSorting,
});

/** Reads a line by its row id. If the line was merged into another one, returns that one. */
const getByTid: typeof baseModule.getByTid = async (id, options) => {
  const lines = await baseModule.getByTid(id, options);
  return lines.length || latestLineId(id) === id ? lines : baseModule.getByTid(latestLineId(id), options);
};

export const remcostTable = { ...baseModule, getByTid };

export type ItemFilter = ReturnType<typeof remcostTable.wrapper>;
