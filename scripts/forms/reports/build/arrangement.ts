import type { ReportSettings } from './settings';

/**
 * `rcclientnumber` is what an object is, such as "Artwork". `rcpackshortcut` is the number of its container or, for any
 * other item, its pack methods.
 */
type GroupColumn = 'rcroom' | 'rcto' | 'rcpackshortcut' | 'rcpacktype' | 'rcclientnumber' | 'rclocation' | 'rctype';
/** "intSort" is the number of the item. */
type SortColumn = 'intSort' | 'rcbarcode' | 'rcroom' | 'rcdesc';

/**
 * Without a group column, the list has a single group. Without sort columns, the rows keep the order in which they were
 * read.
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

type ForBothLists<T> = [inventory?: T, objects?: T];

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

const sortColumns = new Map<string, ForBothLists<SortColumn[]>>([
  ['', []],
  ['number', [['intSort'], ['intSort']]],
  ['barcode', [['rcbarcode'], ['rcbarcode']]],
  ['room', [['rcroom', 'intSort']]],
]);

/** `isCheckedByContainer` means that the crew checks whole containers at once. */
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
