import { batch } from '@preact/signals-core';
import { choose } from '#core/view/dialogs/actionSheet';
import type { SortKey } from '#core/view/lists/sorting';
import { columnsOf } from '#database/map/columns';
import type { Remcost } from '#database/rows';
import { storage } from '#device/storage';
import { getSetting } from '#session/codes';
import { createState } from '#session/current';
import { translate } from '#session/language/translation';
import { isProduct, itemNumberOf, type Line } from '../state/line';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';

type Key = SortKey<Line>;

const byAdded: Key = { by: 'tableID', as: 'number' };
const byNumber: Key = { by: itemNumberOf, as: 'number' };
/** By the words that are read. */
const byName: Key = { by: ({ rcdesc }) => translate(rcdesc) };

const COMPANY = 'Sort by Default';
const NEWEST_FIRST = 'Sort by Added (Desc)';
const REMEMBERED = 'currentInventorySort';

const sorts = new Map<string, Key[]>([
  ['Sort by Added (Asc)', [byAdded]],
  [NEWEST_FIRST, [{ ...byAdded, descending: true }]],
  ['Sort by Number (Asc)', [byNumber]],
  ['Sort by Number (Desc)', [{ ...byNumber, descending: true }]],
  ['Sort by Description', [byName, byNumber]],
  ['Sort by Room', [{ by: ({ rcroom }) => translate(rcroom) }, byNumber]],
]);

const groupings = new Map<string, '' | 'rcto' | 'rcroom'>([
  ['Group by None', ''],
  ['Group by Destination', 'rcto'],
  ['Group by Room', 'rcroom'],
]);

const productsWithItems: Key[] = [byName, { by: (line) => (isProduct(line) ? 0 : 1) }, byNumber];

export const arrangement = createState({ grouping: '' as '' | 'rcto' | 'rcroom' });

/** The column by which the list's groups go; none for one group of all. */
export const getGroupColumn = () => (inventoryState.isAssetJob ? '' : arrangement.grouping);

/** The office's order, such as "rcroom,desc,rcno". What is no column of a line is passed over. */
export function getCompanySort(): { column: keyof Remcost; descending: boolean }[] {
  const pieces = getSetting('InventoryCustomSort')
    .value.toLowerCase()
    .trim()
    .split(/\s*,\s*/);
  return pieces.flatMap((piece, at) => {
    const column = columnsOf('Remcost').get(piece) as keyof Remcost | undefined;
    return column ? [{ column, descending: pieces[at + 1] === 'desc' }] : [];
  });
}

const companyKeys = (): Key[] =>
  getCompanySort().map(({ column, descending }) => ({
    ...(column === 'rcno' ? byNumber : column === 'tableID' ? byAdded : { by: column as keyof Line }),
    descending,
  }));

const chosenSort = (): string => storage.get(REMEMBERED) || NEWEST_FIRST;

export function applySortAndGroup(): void {
  const keys = inventoryState.isAssetJob ? productsWithItems : (sorts.get(chosenSort()) ?? companyKeys());
  lines.list.setOptions({
    // Lines that are equal keep their places when one of them is changed.
    sort: [...keys, byAdded],
    group: { by: getGroupColumn() || (() => '') },
    search: ['rcroom', 'rcto', 'rcdesc', ...(inventoryState.isAssetJob ? (['rcclientref', 'rcparent'] as const) : [])],
  });
}

export async function chooseSortAndGroup(): Promise<void> {
  const texts = [...groupings.keys(), ...(getCompanySort().length ? [COMPANY] : []), ...sorts.keys()];
  const isChosen = (text: string) => text === chosenSort() || groupings.get(text) === arrangement.grouping;
  const choice = await choose(texts.map((text) => ({ text, icon: isChosen(text) ? 'check' : '' })));
  if (!choice) return;
  batch(() => {
    const grouping = groupings.get(choice.text);
    if (grouping === undefined) storage.set(REMEMBERED, choice.text);
    else arrangement.grouping = grouping;
    applySortAndGroup();
  });
  lines.list.scrollToTop();
}
