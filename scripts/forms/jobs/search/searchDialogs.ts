import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { choose } from '#core/view/dialogs/actionSheet';
import type { SortKey } from '#core/view/lists/sorting';
import type { ListedJob } from './jobList';

const orders: { text: string; sort: SortKey<ListedJob>[] }[] = [
  { text: 'Sort by Number', sort: [{ by: 'rnumber' }] },
  { text: 'Sort by Name', sort: [{ by: 'rlast' }, { by: 'rfirst' }] },
  { text: 'Sort by Survey Date & Time', sort: [{ by: 'rsminspectioniso' }, { by: 'rsmtime' }] },
];

export const askSortOrder = async () => (await choose(orders))?.sort;

const codes = (filter: string) => ({ filter, column: 'ccode', line: 'ccode' }) as const;

export const askSearchConditions = () =>
  dynamicModal.search<'Removal'>({
    values: [
      { text: 'Number', value: 'rnumber', range: true },
      { text: 'Name', value: 'rname' },
      { text: 'Branch', value: 'rbrch', lookup: codes('Branch') },
      { text: 'Status', value: 'rstatus', lookup: codes('Status') },
      { text: 'Type', value: 'rtype', lookup: codes('Dom Type') },
      { text: 'From', value: 'rfsub' },
      { text: 'To', value: 'rtsub' },
      { text: 'Date', value: 'rsminspectioniso', type: 'date', range: true },
    ],
  });
