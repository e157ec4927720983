import { navigate } from '#core/navigation/navigate';
import { syncAndShowError } from '#core/sync/requests/syncDialogs';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import type { PageEvent } from '#core/view/pages/page';
import { diary } from '#records/diary/diary';
import { recalcMode } from '#records/items/materials/materials';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { addMaterials } from './addMaterials';
import { chooseTargetEntry } from './chooseTargetEntry';
import { editMaterial } from './editMaterial';
import { chooseMaterialType, typeCaption } from './materialPicker';
import { clearMaterials, groupings, groupLines, loadMaterials, materialLines, materials } from './materialsList';

function filter(changes: Partial<typeof materials>): Promise<void> {
  Object.assign(materials, changes);
  return loadMaterials();
}

async function loadType(): Promise<void> {
  const type = await chooseMaterialType();
  if (!type) return;
  await filter({ type });
  const [first] = materialLines.visibleRows;
  if (first) materialLines.scrollToRow(first, 'end');
}

async function loadGroup(): Promise<void> {
  const answer = await choose(['None', 'Job', 'Date', 'Material']);
  if (answer) groupLines(groupings[answer]);
}

async function selectAction(): Promise<void> {
  const answer = await chooseTargetEntry('filter');
  if (answer) await filter({ entryFilter: answer.action, lastEntry: answer.action ?? materials.lastEntry });
}

async function refreshRates(): Promise<void> {
  const request = { userDriven: true, rpidnumber: current.removal.rnumber };
  if ((await spinner.showDuring(() => syncAndShowError(request))).outcome !== 'done') return;
  await loadMaterials();
  await message.alert('Charges refreshed');
}

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, run: addMaterials },
  { text: 'Edit', icon: 'edit', run: editMaterial },
  {
    text: () => (materials.onlyToday ? 'Today' : 'All Days'),
    visible: () => !!materials.job,
    run: () => filter({ onlyToday: !materials.onlyToday }),
  },
  { text: 'Select', caption: () => materials.entryFilter?.dddesc ?? 'All Diaries', run: selectAction },
  { text: () => typeCaption(materials.type), icon: 'filter', run: loadType },
  { text: 'Group', run: loadGroup },
  {
    text: 'Show',
    caption: () => (materials.onlyAssigned ? 'Assigned' : 'All'),
    run: () => filter({ onlyAssigned: !materials.onlyAssigned }),
  },
  { text: 'Calc', caption: 'Rates', run: refreshRates },
  { text: 'Inventory', icon: 'items', run: () => navigate.toPage('inventory.html?settitle=Inventory') },
];

const readActions = (rp: string) => (rp ? diary.getRemovals({ rp, diary: 'O,P' }) : remcost.readTodaysEntries());

export const materialsForm = {
  commands,

  async show({ params, visit }: PageEvent) {
    const isJob = params.isJob === 'true';
    clearMaterials();
    materials.job = isJob ? current.removal.rnumber : '';
    materials.view = params.isClient === 'true' ? 'client' : (params.view ?? '');
    materials.onlyToday = materials.onlyAssigned = !isJob;
    if (!isJob) groupLines('jobSort');
    visit.enableNavigation(false);
    try {
      await visit.throwIfEnded(remcost.checkRecalc('show', recalcMode(), String(isJob)));
      materials.diaryEntries = await visit.throwIfEnded(readActions(materials.job));
      visit.onSyncEnd(loadMaterials);
      await loadMaterials();
    } finally {
      visit.enableNavigation();
    }
  },

  hide: clearMaterials,
  reset: () => groupLines('groupId'),
};
