import { DO_NOT_CLOSE } from '#core/toolkit/editor/description';
import type { RowValues } from '#core/toolkit/editor/field';
import { message } from '#core/view/dialogs/message';
import { addWarehouseValues, saveObjectOfJob } from '#forms/warehouse/records/objectEdits';
import { joinWarehouseObjects } from '#forms/warehouse/records/objectRecords';
import {
  ADD_OR_PACK_FAILED,
  createDiaryEntryParameter,
  refreshObject,
  requestObjectChange,
} from '#forms/warehouse/records/objectRequests';
import { SCANNED_OBJECT } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { reloadItems } from '../state/lines';

const readObjectLine = async (tableID: number) => (await joinWarehouseObjects(await remcost.getByTid(tableID)))[0];

/**
 * All values of the form are sent to the server. The form has opened without a sync, so the latest values are
 * downloaded first, and replace those that the user hasn't changed.
 */
export async function saveObject(formValues: RowValues, _: RowValues, changedColumns: string[]) {
  const itemId = Number(formValues.tableID);
  const storedItem = await readObjectLine(itemId);
  // Only works of art are stored in the warehouse.
  const objectNumber = storedItem?.rctype === 'Object' ? storedItem.rcbarcode : '';
  if (storedItem && changedColumns.length) await refreshObject(objectNumber, storedItem.rpidnumber);
  const latestItem = await readObjectLine(itemId);
  const latestValues = Object.entries(latestItem ? addWarehouseValues(latestItem) : {});
  const unchangedValues = latestValues.filter(([column]) => column in formValues && !changedColumns.includes(column));
  const values = { ...formValues, ...Object.fromEntries(unchangedValues) };
  // Show only a short notice, because the crew is working on the next item or has the camera open.
  const showSuccess = () => message.popup('Object Modified');
  const warehouseObject = latestItem?.code?.record;
  const isSaved = await saveObjectOfJob(latestItem, values, changedColumns, warehouseObject, showSuccess);
  if (isSaved) return undefined;
  await reloadItems();
  return DO_NOT_CLOSE;
}

/**
 * For a label that neither the job nor the warehouse has. The server creates the object, because it assigns the
 * object's reference.
 */
export async function addArtwork(label: string): Promise<void> {
  const artwork = {
    rcdesc: `${SCANNED_OBJECT} - ${label}`,
    rcitemmake: 'Barcode Scanner', // instead of the artist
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
  const isAdded = await requestObjectChange(
    { type: 'AddArtwork', rpidnumber: current.removal.rnumber, objects: [artwork] },
    { failure: ADD_OR_PACK_FAILED, onDone: reloadItems },
  );
  if (isAdded) await message.alert('New Object Created');
}
