import type { ReportSettings } from './settings';

type GroupColumn = 'rcroom' | 'rcto' | 'rcpackshortcut' | 'rcpacktype' | 'rcclientnumber' | 'rclocation' | 'rctype';
type SortColumn = 'intSort' | 'rcbarcode' | 'rcroom' | 'rcdesc';

/**
 * How a list of a report is grouped and sorted. Without a group column, the list has a single group. Without a sort
 * column, the rows keep the order in which they were read. "intSort" sorts by the number of the item. All columns
 * ascend.
 */
export interface ListArrangement {
  group?: GroupColumn;
  sort: SortColumn[];
}

export interface ReportListArrangements {
  inventory: ListArrangement;
  object: ListArrangement;
  /** Whether each group of the inventory is a container with its contents. */
  isGroupedByContainer: boolean;
}

/** What applies to the inventory of a report, and what applies to its list of objects. */
type ForBothLists<T> = [inventory?: T, objects?: T];

/** The columns for each choice of the report's parameter "Group By". */
const groupColumns = new Map<string | undefined, ForBothLists<GroupColumn>>([
  ['Destination', ['rcto']],
  ['Room', ['rcroom']],
  ['Type', [undefined, 'rcclientnumber']],
  ['Location', [undefined, 'rclocation']],
  ['Case', ['rcpackshortcut']],
  ['Pack Method', ['rcpackshortcut']],
  ['None', []],
  ['Pack Type', ['rcpacktype']],
]);

/** The columns for each value of the report's parameter "sort", in lower case. */
const sortColumns = new Map<string, ForBothLists<SortColumn[]>>([
  ['', []],
  ['number', [['intSort'], ['intSort']]],
  ['barcode', [['rcbarcode'], ['rcbarcode']]],
  ['room', [['rcroom', 'intSort']]],
]);

/**
 * Returns how a report groups and sorts its inventory and its list of works of art. The parameters "group" and "sort"
 * of the report decide this. But if the crew checks whole containers at once (`isCheckedByContainer`), the inventory is
 * always grouped by container.
 */
export function parseListArrangements(
  { group, sort = '' }: ReportSettings,
  isCheckedByContainer: boolean,
): ReportListArrangements {
  const [inventoryGroup, objectGroup] = groupColumns.get(isCheckedByContainer ? 'Case' : group) ?? ['rcroom', 'rctype'];
  const [inventorySort = [], objectSort = []] = sortColumns.get(sort.toLowerCase()) ?? [['rcdesc'], ['rcdesc']];
  return {
    inventory: { group: inventoryGroup, sort: inventorySort },
    object: { group: objectGroup, sort: objectSort },
    isGroupedByContainer: inventoryGroup === 'rcpackshortcut',
  };
}
