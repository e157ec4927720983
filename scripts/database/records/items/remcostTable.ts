import type { Column, Order } from '#database/database';
import { varcheck } from '#values/varcheck';
import { type FilterRule, type FilterValues, noCondition } from '../base/filter';
import { createRecordModule, type Sorting } from '../base/record';
import { latestLineId } from './mergedLines';

/**
 * Returns the rule for a filter key that finds either the lines with `matchingValue` in a column, or all other lines.
 * For example, "A" finds the actual items, and any other value finds the lines that aren't actual items.
 */
const createEitherOrRule =
  (column: Column<'Remcost'>, matchingValue: string): FilterRule<'Remcost'> =>
  (value) => ({ name: column, op: value === matchingValue ? 'eq' : 'neq', val: matchingValue });

/**
 * Returns the rule for a filter key with a room or a destination, such as "Kitchen". "All" finds the items in all
 * rooms, and "Blank" finds the items without a room.
 */
const createPlaceRule =
  (column: Column<'Remcost'>): FilterRule<'Remcost'> =>
  (place) =>
    place === 'All' ? undefined : { name: column, op: 'eq', val: place === 'Blank' ? '' : place };

/**
 * The rule for the filter key `hideChecked`. With "true", leaves out the items that the crew has already ticked off in
 * an inventory check, for example while loading. `checkNumber` is the number of the check, by default 1.
 */
const hideCheckedRule: FilterRule<'Remcost'> = (hideChecked, { checkNumber }) =>
  hideChecked === 'true'
    ? { name: `rcmarkoff${checkNumber || 1}` as Column<'Remcost'>, op: 'neq', val: 'Y' }
    : undefined;

/**
 * Returns how the lines are sorted. The default is by their item number (`rcno`), and as a number, so that 10 comes
 * after 9. These keys of a filter change that:
 * - `vSort`: sorts by another column that contains numbers
 * - `forceSort`: sorts by other columns, such as "rctype, rcdesc"
 * - `noSort`: turns sorting off
 * - `getLast`: limits the number of lines. If sorting is off, the newest lines are returned.
 *
 * `intSort` is the column that the database converts to a number for this.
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

/**
 * Reads and saves the lines of jobs and working days: items, materials, crew, vehicles and tasks.
 *
 * `filter` maps the keys by which callers can search to columns. For example, `get({ barcode: '8800101' })` finds the
 * items with this text in the column `rcbarcode`. Some keys also have an operator: "sw" for "starts with", and "cnob"
 * for a list that contains the value.
 */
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
    diary: ['cnob', 'rcdiary'],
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

/**
 * Reads a line by its row ID. If the line no longer exists because it was merged into another item, returns that item.
 */
const getByTid: typeof lineRecords.getByTid = async (id, options) => {
  const lines = await lineRecords.getByTid(id, options);
  const latestId = latestLineId(id);
  return lines.length || latestId === id ? lines : lineRecords.getByTid(latestId, options);
};

export const jobLineTable = { ...lineRecords, getByTid };

export type ItemFilter = ReturnType<typeof jobLineTable.wrapper>;
