import { message } from '#core/view/dialogs/message';
import type { Code, Diary } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { chooseTargetEntry } from './chooseTargetEntry';
import { pickMaterials } from './materialPicker';
import { loadMaterials, materials } from './materialsList';
import { isReadOnly } from './materialViews';

function book(codes: readonly Code[], job: string, action?: Diary): Promise<unknown> {
  const counts = getSetting('InventoryDefaultType').value === 'Actual' && { qty: '0', actual: job ? '1' : '0' };
  const rcdateiso = action?.dddateiso || dates.workDay();
  return remcost.add({
    items: codes.map((code) => ({ ...code, ...counts, cprice: PRICE_PENDING, rcdateiso })),
    rpidnumber: job || action?.rpidnumber,
    ddid: action?.ddid,
    chid: action?.chid,
    invent: 'N',
  });
}

export async function addMaterials(): Promise<unknown> {
  const { job, diaryEntries, entryFilter } = materials;
  if (isReadOnly()) return message.alert('You do not have permissions to Add Materials Required');
  if (!job && !diaryEntries.length) {
    return message.alert('You are not allocated on any jobs for the day so adding materials is not allowed', {
      title: 'ACTION CANCELLED',
    });
  }
  const target = entryFilter || !diaryEntries.length ? { action: entryFilter } : await chooseTargetEntry('add');
  if (!target) return undefined;
  materials.lastEntry = target.action;
  const codes = await pickMaterials();
  return codes?.length && book(codes, job, target.action).then(loadMaterials);
}
