import { message } from '#core/view/dialogs/message';
import type { DiaryEntry, ReferenceData } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { chooseTargetEntry } from './chooseTargetEntry';
import { pickMaterials } from './materialPicker';
import { loadMaterials, materialsState } from './materialsList';
import { isReadOnly } from './materialViews';

function storeMaterials(
  materials: readonly ReferenceData[],
  jobNumber: string,
  diaryEntry?: DiaryEntry,
): Promise<unknown> {
  // If the company works with the actual inventory, crews enter the used quantity, otherwise an estimate.
  const isUsedQuantityEntered = getSetting('InventoryDefaultType').value === 'Actual';
  // On the page for the whole day, there is no job number, and the used quantity begins with 0.
  const quantities = isUsedQuantityEntered && { qty: '0', actual: jobNumber ? '1' : '0' };
  const day = diaryEntry?.dddateiso || dates.workDay();
  return remcost.add({
    items: materials.map((material) => ({ ...material, ...quantities, cprice: PRICE_PENDING, rcdateiso: day })),
    rpidnumber: jobNumber || diaryEntry?.rpidnumber,
    ddid: diaryEntry?.ddid,
    chid: diaryEntry?.chid,
    invent: 'N',
  });
}

export async function addMaterials(): Promise<unknown> {
  const { job: jobNumber, diaryEntries, diaryEntryFilter } = materialsState;
  if (isReadOnly()) return message.alert('You do not have permissions to Add Materials Required');
  if (!jobNumber && !diaryEntries.length) {
    return message.alert('You are not allocated on any jobs for the day so adding materials is not allowed', {
      title: 'ACTION CANCELLED',
    });
  }
  const mustChoose = !diaryEntryFilter && diaryEntries.length > 0;
  const choice = mustChoose ? await chooseTargetEntry('add') : { diaryEntry: diaryEntryFilter };
  if (!choice) return undefined;
  const { diaryEntry } = choice;
  materialsState.lastDiaryEntry = diaryEntry;
  const materials = await pickMaterials();
  return materials?.length && storeMaterials(materials, jobNumber, diaryEntry).then(loadMaterials);
}
