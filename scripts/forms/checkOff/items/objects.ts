import { DO_NOT_CLOSE } from '#core/toolkit/editor/description';
import type { RowValues } from '#core/toolkit/editor/field';
import { message } from '#core/view/dialogs/message';
import { saveObjectLine, toFormLine } from '#forms/warehouse/records/objectEdits';
import { joinObjectCodes } from '#forms/warehouse/records/objectRecords';
import {
  CASING_FAILED,
  currentEntryParam,
  refreshObject,
  requestObjectChange,
} from '#forms/warehouse/records/objectRequests';
import { SCANNED_OBJECT } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { reloadLines } from '../state/lines';

const read = async (tableID: number) => (await joinObjectCodes(await remcost.getByTid(tableID)))[0];

/** The form opens for each piece without waiting for the office. So what was left alone in it is sent as the office has it now. */
export async function saveObject(entered: RowValues, _: RowValues, changed: string[]) {
  const tableID = Number(entered.tableID);
  const known = await read(tableID);
  // Only of a work of art does the warehouse know anything.
  const number = known?.rctype === 'Object' ? known.rcbarcode : '';
  if (known && changed.length) await refreshObject(number, known.rpidnumber);
  const line = await read(tableID);
  const now = Object.entries(line ? toFormLine(line) : {});
  const leftAlone = now.filter(([column]) => column in entered && !changed.includes(column));
  // The crew is at the next piece, or has its camera open.
  const tell = () => message.popup('Object Modified');
  if (await saveObjectLine(line, { ...entered, ...Object.fromEntries(leftAlone) }, changed, line?.code?.record, tell))
    return undefined;
  await reloadLines();
  return DO_NOT_CLOSE;
}

/** Only the office can give a new work of art its reference. */
export async function addArtwork(code: string): Promise<void> {
  const object = {
    rcdesc: `${SCANNED_OBJECT} - ${code}`,
    rcitemmake: 'Barcode Scanner',
    rcbarcode: code,
    rcdepth: '0.00',
    rcwidth: '0.00',
    rcheight: '0.00',
    rckgs: '0.0',
    rcclientref: '',
    rcitemcomment: '',
    rcitemfinish: '',
    ...currentEntryParam(),
  };
  if (
    await requestObjectChange(
      { type: 'AddArtwork', rpidnumber: current.removal.rnumber, objects: [object] },
      { failure: CASING_FAILED, done: reloadLines },
    )
  )
    await message.alert('New Object Created');
}
