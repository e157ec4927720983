import { navigate } from '#core/navigation/navigate';
import { syncForUser } from '#core/sync/requests/askedByUser';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/layers/actionSheet';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import type { PageEvent } from '#core/view/pages/page';
import { diary } from '#records/diary/diary';
import { recalcMode } from '#records/items/materials/materials';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { pickAction } from './actionPicker';
import { addMaterials } from './addMaterials';
import { editMaterial } from './editMaterial';
import { chooseType, typeCaption } from './materialPicker';
import { clear, groupings, groupLines, lines, load, materials } from './materialsList';

function filter(changes: Partial<typeof materials>): Promise<void> {
  Object.assign(materials, changes);
  return load();
}

async function loadType(): Promise<void> {
  const type = await chooseType();
  if (!type) return;
  await filter({ type });
  const [first] = lines.view;
  if (first) lines.reveal(first, 'end');
}

async function loadGroup(): Promise<void> {
  const answer = await choose(['None', 'Job', 'Date', 'Material']);
  if (answer) groupLines(groupings[answer]);
}

async function selectAction(): Promise<void> {
  const answer = await pickAction('filter');
  if (answer) await filter({ actionFilter: answer.action, action: answer.action ?? materials.action });
}

async function refreshRates(): Promise<void> {
  const request = { userDriven: true, rpidnumber: current.removal.rnumber };
  if ((await spinner.during(() => syncForUser(request))).outcome !== 'done') return;
  await load();
  await message.alert('Charges refreshed');
}

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, run: addMaterials },
  { text: 'Edit', icon: 'edit', run: editMaterial },
  {
    text: () => (materials.onlyToday ? 'Today' : 'All Days'),
    shown: () => !!materials.job,
    run: () => filter({ onlyToday: !materials.onlyToday }),
  },
  { text: 'Select', caption: () => materials.actionFilter?.dddesc ?? 'All Diaries', run: selectAction },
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

const readActions = (rp: string) => (rp ? diary.getRemovals({ rp, diary: 'O,P' }) : remcost.dayActions());

export const materialsForm = {
  commands,

  async show({ params, visit }: PageEvent) {
    const isJob = params.isJob === 'true';
    clear();
    materials.job = isJob ? current.removal.rnumber : '';
    materials.view = params.isClient === 'true' ? 'client' : (params.view ?? '');
    materials.onlyToday = materials.onlyAssigned = !isJob;
    if (!isJob) groupLines('jobSort');
    visit.enableNavigation(false);
    try {
      await visit.keep(remcost.checkRecalc('show', recalcMode(), String(isJob)));
      materials.actions = await visit.keep(readActions(materials.job));
      visit.afterSync(load);
      await load();
    } finally {
      visit.enableNavigation();
    }
  },

  hide: clear,
  reset: () => groupLines('groupId'),
};
