import { message } from '#core/view/layers/message';
import type { Code, Diary } from '#database/rows';
import { UNPRICED } from '#records/items/adding/itemFigures';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { pickAction } from './actionPicker';
import { pickMaterials } from './materialPicker';
import { load, materials } from './materialsList';
import { isReadOnly } from './materialViews';

function book(codes: readonly Code[], job: string, action?: Diary): Promise<unknown> {
  const counts = getSetting('InventoryDefaultType').value === 'Actual' && { qty: '0', actual: job ? '1' : '0' };
  const rcdateiso = action?.dddateiso || dates.workDay();
  return remcost.add({
    items: codes.map((code) => ({ ...code, ...counts, cprice: UNPRICED, rcdateiso })),
    rpidnumber: job || action?.rpidnumber,
    ddid: action?.ddid,
    chid: action?.chid,
    invent: 'N',
  });
}

export async function addMaterials(): Promise<unknown> {
  const { job, actions, actionFilter } = materials;
  if (isReadOnly()) return message.alert('You do not have permissions to Add Materials Required');
  if (!job && !actions.length) {
    return message.alert('You are not allocated on any jobs for the day so adding materials is not allowed', {
      title: 'ACTION CANCELLED',
    });
  }
  const target = actionFilter || !actions.length ? { action: actionFilter } : await pickAction('add');
  if (!target) return undefined;
  materials.action = target.action;
  const codes = await pickMaterials();
  return codes?.length && book(codes, job, target.action).then(load);
}
