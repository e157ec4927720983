import { message } from '#core/view/dialogs/message';
import type { Code, Diary } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { chooseTargetDiaryEntry } from './chooseTargetEntry';
import { pickMaterials } from './materialPicker';
import { loadMaterials, materialsState } from './materialsList';
import { isReadOnly } from './materialViews';

/** Adds a line for each material to the job, on the day of the diary entry. Without an entry, it is today. */
function storeMaterials(codes: readonly Code[], job: string, entry?: Diary): Promise<unknown> {
  // Offices that work with the actual inventory enter what is used. All others enter an estimate.
  const isUsedEntered = getSetting('InventoryDefaultType').value === 'Actual';
  const quantities = isUsedEntered && { qty: '0', actual: job ? '1' : '0' };
  const rcdateiso = entry?.dddateiso || dates.workDay();
  return remcost.add({
    items: codes.map((code) => ({ ...code, ...quantities, cprice: PRICE_PENDING, rcdateiso })),
    rpidnumber: job || entry?.rpidnumber,
    ddid: entry?.ddid,
    chid: entry?.chid,
    invent: 'N',
  });
}

/**
 * Lets the user choose a diary entry and the materials to add to it. Doesn't ask for the entry if the page already
 * shows only the materials of one.
 */
export async function addMaterials(): Promise<unknown> {
  const { job, diaryEntries, diaryEntryFilter } = materialsState;
  if (isReadOnly()) return message.alert('You do not have permissions to Add Materials Required');
  if (!job && !diaryEntries.length) {
    return message.alert('You are not allocated on any jobs for the day so adding materials is not allowed', {
      title: 'ACTION CANCELLED',
    });
  }
  const choice =
    diaryEntryFilter || !diaryEntries.length ? { diaryEntry: diaryEntryFilter } : await chooseTargetDiaryEntry('add');
  if (!choice) return undefined;
  const { diaryEntry: entry } = choice;
  materialsState.lastDiaryEntry = entry;
  const codes = await pickMaterials();
  return codes?.length && storeMaterials(codes, job, entry).then(loadMaterials);
}
