import { DO_NOT_CLOSE } from '#core/toolkit/editor/description';
import type { RowValues } from '#core/toolkit/editor/field';
import { message } from '#core/view/dialogs/message';
import { saveObjectLine, toFormLine } from '#forms/warehouse/records/objectEdits';
import { joinWarehouseObjects } from '#forms/warehouse/records/objectRecords';
import {
  CASING_FAILED,
  createDiaryEntryParameter,
  refreshObject,
  requestObjectChange,
} from '#forms/warehouse/records/objectRequests';
import { SCANNED_OBJECT } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { reloadLines } from '../state/lines';

/** Reads a line, together with what the warehouse knows about the object. */
const readObjectLine = async (tableID: number) => (await joinWarehouseObjects(await remcost.getByTid(tableID)))[0];

/**
 * Saves the form of an item, and sends all of its values to the office. The form opens without asking the office for
 * updates, so it may show old values. Therefore the updates are fetched now, and replace the values that the user
 * hasn't changed.
 */
export async function saveObject(entered: RowValues, _: RowValues, changedColumns: string[]) {
  const tableID = Number(entered.tableID);
  const storedLine = await readObjectLine(tableID);
  // The warehouse only knows works of art.
  const objectNumber = storedLine?.rctype === 'Object' ? storedLine.rcbarcode : '';
  if (storedLine && changedColumns.length) await refreshObject(objectNumber, storedLine.rpidnumber);
  const updatedLine = await readObjectLine(tableID);
  const updatedValues = Object.entries(updatedLine ? toFormLine(updatedLine) : {});
  const unchangedValues = updatedValues.filter(([column]) => column in entered && !changedColumns.includes(column));
  const values = { ...entered, ...Object.fromEntries(unchangedValues) };
  // Only a short notice, because the crew has gone on to the next item or has the camera open.
  const showSuccess = () => message.popup('Object Modified');
  if (await saveObjectLine(updatedLine, values, changedColumns, updatedLine?.code?.record, showSuccess))
    return undefined;
  await reloadLines();
  return DO_NOT_CLOSE;
}

/** Adds a work of art for a scanned label that nobody knows. The office does that, because it assigns the reference. */
export async function addArtwork(label: string): Promise<void> {
  const artwork = {
    rcdesc: `${SCANNED_OBJECT} - ${label}`,
    rcitemmake: 'Barcode Scanner',
    rcbarcode: label,
    rcdepth: '0.00',
    rcwidth: '0.00',
    rcheight: '0.00',
    rckgs: '0.0',
    rcclientref: '',
    rcitemcomment: '',
    rcitemfinish: '',
    ...createDiaryEntryParameter(),
  };
  if (
    await requestObjectChange(
      { type: 'AddArtwork', rpidnumber: current.removal.rnumber, objects: [artwork] },
      { failure: CASING_FAILED, done: reloadLines },
    )
  )
    await message.alert('New Object Created');
}
