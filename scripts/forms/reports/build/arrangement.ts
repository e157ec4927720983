import type { ReportSettings } from './settings';

type Grouped = 'rcroom' | 'rcto' | 'rcpackshortcut' | 'rcpacktype' | 'rcclientnumber' | 'rclocation' | 'rctype';
type Sorted = 'intSort' | 'rcbarcode' | 'rcroom' | 'rcdesc';

/** Without a group the list is one; without a sort its rows stay as they were read. All sorts ascend. */
export interface ListOrder {
  group?: Grouped;
  sort: Sorted[];
}

export interface Arrangement {
  inventory: ListOrder;
  object: ListOrder;
  /** The inventory's groups are containers. */
  isByContainer: boolean;
}

type ForBoth<T> = [inventory?: T, object?: T];

const groups = new Map<string | undefined, ForBoth<Grouped>>([
  ['Destination', ['rcto']],
  ['Room', ['rcroom']],
  ['Type', [undefined, 'rcclientnumber']],
  ['Location', [undefined, 'rclocation']],
  ['Case', ['rcpackshortcut']],
  ['Pack Method', ['rcpackshortcut']],
  ['None', []],
  ['Pack Type', ['rcpacktype']],
]);

const sorts = new Map<string, ForBoth<Sorted[]>>([
  ['', []],
  ['number', [['intSort'], ['intSort']]],
  ['barcode', [['rcbarcode'], ['rcbarcode']]],
  ['room', [['rcroom', 'intSort']]],
]);

export function arrangementOf({ group, sort = '' }: ReportSettings, byContainer: boolean): Arrangement {
  const [items, objects] = groups.get(byContainer ? 'Case' : group) ?? ['rcroom', 'rctype'];
  const [itemSort = [], objectSort = []] = sorts.get(sort.toLowerCase()) ?? [['rcdesc'], ['rcdesc']];
  return {
    inventory: { group: items, sort: itemSort },
    object: { group: objects, sort: objectSort },
    isByContainer: items === 'rcpackshortcut',
  };
}
