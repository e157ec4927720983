import { navigate } from '#core/navigation/navigate';
import { syncAndShowError } from '#core/sync/requests/syncDialogs';
import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import type { PageEvent } from '#core/view/pages/page';
import { diary } from '#records/diary/diary';
import { getRecalculationMode } from '#records/items/materials/materials';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { addMaterials } from './addMaterials';
import { chooseTargetEntry } from './chooseTargetEntry';
import { editMaterial } from './editMaterial';
import { chooseMaterialType, typeCaption } from './materialPicker';
import {
  clearMaterials,
  groupings,
  groupMaterials,
  loadMaterials,
  materialLines,
  materialsState,
} from './materialsList';

function applyFilter(changes: Partial<typeof materialsState>): Promise<void> {
  Object.assign(materialsState, changes);
  return loadMaterials();
}

async function filterByType(): Promise<void> {
  const type = await chooseMaterialType();
  if (!type) return;
  await applyFilter({ type });
  const [firstRow] = materialLines.visibleRows;
  if (firstRow) materialLines.scrollToRow(firstRow, 'end');
}

async function chooseGrouping(): Promise<void> {
  const choice = await showActionSheet(['None', 'Job', 'Date', 'Material']);
  if (choice) groupMaterials(groupings[choice]);
}

/** If the user chooses a diary entry, the page only lists its materials, and adds new ones to it. */
async function filterByDiaryEntry(): Promise<void> {
  const choice = await chooseTargetEntry('filter');
  if (choice)
    await applyFilter({
      diaryEntryFilter: choice.diaryEntry,
      lastDiaryEntry: choice.diaryEntry ?? materialsState.lastDiaryEntry,
    });
}

async function syncToUpdatePrices(): Promise<void> {
  const request = { userDriven: true, rpidnumber: current.removal.rnumber };
  const { outcome } = await spinner.showDuring(() => syncAndShowError(request));
  if (outcome !== 'done') return;
  await loadMaterials();
  await message.alert('Charges refreshed');
}

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, run: addMaterials },
  { text: 'Edit', icon: 'edit', run: editMaterial },
  {
    text: () => (materialsState.onlyToday ? 'Today' : 'All Days'),
    visible: () => !!materialsState.job,
    run: () => applyFilter({ onlyToday: !materialsState.onlyToday }),
  },
  { text: 'Select', caption: () => materialsState.diaryEntryFilter?.dddesc ?? 'All Diaries', run: filterByDiaryEntry },
  { text: () => typeCaption(materialsState.type), icon: 'filter', run: filterByType },
  { text: 'Group', run: chooseGrouping },
  {
    text: 'Show',
    caption: () => (materialsState.onlyAssigned ? 'Assigned' : 'All'),
    run: () => applyFilter({ onlyAssigned: !materialsState.onlyAssigned }),
  },
  { text: 'Calc', caption: 'Rates', run: syncToUpdatePrices },
  { text: 'Inventory', icon: 'items', run: () => navigate.toPage('inventory.html?settitle=Inventory') },
];

const readDiaryEntries = (jobNumber: string) =>
  jobNumber ? diary.getRemovals({ rp: jobNumber, diary: 'O,P' }) : remcost.readTodaysAppointments();

export const materialsForm = {
  commands,

  async show({ params, visit }: PageEvent) {
    const isJob = params.isJob === 'true'; // otherwise, the page is about the whole day
    clearMaterials();
    materialsState.job = isJob ? current.removal.rnumber : '';
    materialsState.view = params.isClient === 'true' ? 'client' : (params.view ?? '');
    materialsState.onlyAssigned = !isJob;
    materialsState.onlyToday = !isJob;
    if (!isJob) groupMaterials('jobSort');
    visit.enableNavigation(false); // until the packing materials are calculated from the inventory
    try {
      await visit.throwIfEnded(remcost.checkRecalc('show', getRecalculationMode(), String(isJob)));
      materialsState.diaryEntries = await visit.throwIfEnded(readDiaryEntries(materialsState.job));
      visit.onSyncEnd(loadMaterials);
      await loadMaterials();
    } finally {
      visit.enableNavigation();
    }
  },

  hide: clearMaterials,
  reset: () => groupMaterials('groupId'),
};
