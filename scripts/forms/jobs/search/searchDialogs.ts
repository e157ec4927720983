import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import type { SortKey } from '#core/view/lists/sorting';
import type { ListedJob } from './jobList';

const sortOrders: { text: string; sort: SortKey<ListedJob>[] }[] = [
  { text: 'Sort by Number', sort: [{ by: 'rnumber' }] },
  { text: 'Sort by Name', sort: [{ by: 'rlast' }, { by: 'rfirst' }] },
  { text: 'Sort by Survey Date & Time', sort: [{ by: 'rsminspectioniso' }, { by: 'rsmtime' }] },
];

export const chooseSortOrder = async () => (await showActionSheet(sortOrders))?.sort;

/** Unlike with `codeLookup` of `jobs/fields`, the user can also type, for example only a part of a code. */
const codeLookup = (filter: string) => ({ filter, column: 'ccode', line: 'ccode' }) as const;

export const openSearchForm = () =>
  dynamicModal.search<'Removal'>({
    values: [
      { text: 'Number', value: 'rnumber', range: true },
      { text: 'Name', value: 'rname' },
      { text: 'Branch', value: 'rbrch', lookup: codeLookup('Branch') },
      { text: 'Status', value: 'rstatus', lookup: codeLookup('Status') },
      { text: 'Type', value: 'rtype', lookup: codeLookup('Dom Type') },
      { text: 'From', value: 'rfsub' },
      { text: 'To', value: 'rtsub' },
      { text: 'Date', value: 'rsminspectioniso', type: 'date', range: true },
    ],
  });
