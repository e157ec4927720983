import type { Column, Order } from '#database/database';
import { varcheck } from '#values/varcheck';
import { type FilterRule, type FilterValues, noCondition } from '../base/filter';
import { createRecordModule, type Sorting } from '../base/record';
import { latestLineId } from './mergedLines';

/** `matchingValue` finds the lines that have it in the column, and any other value finds all other lines. */
const createEitherOrRule =
  (column: Column<'Remcost'>, matchingValue: string): FilterRule<'Remcost'> =>
  (value) => ({ name: column, op: value === matchingValue ? 'eq' : 'neq', val: matchingValue });

const createPlaceRule =
  (column: Column<'Remcost'>): FilterRule<'Remcost'> =>
  (place) =>
    place === 'All' ? undefined : { name: column, op: 'eq', val: place === 'Blank' ? '' : place };

const hideCheckedRule: FilterRule<'Remcost'> = (hideChecked, { checkNumber }) =>
  hideChecked === 'true'
    ? { name: `rcmarkoff${checkNumber || 1}` as Column<'Remcost'>, op: 'neq', val: 'Y' }
    : undefined;

/**
 * By default, lines are sorted by their item number, and as a number (`intSort`), so that 10 comes after 9. `forceSort`
 * can name several columns, such as "rctype, rcdesc".
 *
 * `getLast` only returns the newest lines with `noSort`. Otherwise, it returns the first ones in this order.
 */
function getSorting({ vSort: numericSortColumn, noSort, forceSort, getLast: limit }: FilterValues): Sorting<'Remcost'> {
  const isSorted = !varcheck.isValid(noSort);
  const newestFirst = limit ? ['tableID desc'] : [];
  const forcedOrder = forceSort ? String(forceSort).split(/\s*,\s*/) : undefined;
  return {
    order: (forcedOrder ?? (isSorted ? ['intSort', 'tableID'] : newestFirst)) as Order<'Remcost'>[],
    ...(isSorted && { intSort: (numericSortColumn || 'rcno') as Column<'Remcost'> }),
    ...(limit && { limit: Number(limit) }),
  };
}

const lineRecords = createRecordModule('Remcost', {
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
    type: (type) => ({ name: 'rctype', op: type.includes(',') ? 'in' : 'eq', val: type }),
    desc: ['sw', 'rcdesc'],
    descexact: 'rcdesc',
    location: ['sw', 'rclocation'],
    barcode: 'rcbarcode',
    barcodeStartsWith: ['sw', 'rcbarcode'],
    estAct: createEitherOrRule('rcactuals', 'A'), // "A" for actual items, "E" for estimated ones
    date: 'rcdate',
    dateiso: 'rcdateiso',
    dateisoblank: (day) => [[{ name: 'rcdateiso', op: 'eq', val: day }], [{ name: 'rcdateiso', op: 'eq' }]],
    rcid: 'rcid',
    inid: 'inid',
    ddid: 'ddid',
    payid: 'payid',
    diary: ['cnob', 'rcdiary'], // the list contains this key
    autocreate: createEitherOrRule('rcautocreate', 'Y'), // "Y" for materials that the app calculates
    linkid: 'rclinkid',
    reminvent: createEitherOrRule('rcinvent', 'Y'), // "Y" for the inventory
    remcost: () => ({ name: 'rcinvent', op: 'neq', val: 'Y' }), // everything but the inventory
    special: () => ({ name: 'rcspecial', op: 'neq' }), // items that need special care
    // These keys only change how the lines are sorted (`getSorting`).
    vSort: noCondition,
    noSort: noCondition,
    forceSort: noCondition,
  },
  sort: getSorting,
});

/** If the line was merged into an item, returns this item. */
const getByTid: typeof lineRecords.getByTid = async (id, options) => {
  const lines = await lineRecords.getByTid(id, options);
  const latestId = latestLineId(id);
  return lines.length || latestId === id ? lines : lineRecords.getByTid(latestId, options);
};

export const jobLineTable = { ...lineRecords, getByTid };

export type ItemFilter = ReturnType<typeof jobLineTable.wrapper>;
