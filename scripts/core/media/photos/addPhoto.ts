import { message } from '#core/view/dialogs/message';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { type PhotoRecord, takePhotoUpdate } from './takePhoto';

/** The row ID of an item. */
export type ItemId = number | string | null | undefined;

const NOT_SYNCED =
  'Job not synced to Brantlow. Syncing now will not link this file correctly in Brantlow. Are you sure?';

export const showNoItemMessage = (): Promise<true> => message.alert('No Item Selected', { title: 'Select Item' });

async function createObjectPhotoRecord(id: ItemId): Promise<PhotoRecord | undefined> {
  const [object] = await code.getByTid(id);
  return object && { table: 'Code', ref: object.ccode, item: object.tableID, desc: object.cnumber };
}

async function createItemPhotoRecord(id: ItemId): Promise<PhotoRecord | undefined> {
  const currentJobNumber = current.removal.rnumber;
  const [item] = await remcost.getByTid(id);
  if (!item) return undefined;
  const { tableID: rowId, rcdesc: description, inid: itemCode, riid: serverKey, rcid, payid } = item;
  const isObject = item.rctype.toUpperCase() === 'OBJECT';
  const isOnServer = !!serverKey;
  return {
    rp: item.rpidnumber || currentJobNumber,
    table: 'Remcost',
    ref: isObject ? itemCode : description,
    item: rowId,
    desc: description,
    inid: itemCode,
    riid: serverKey,
    rcid,
    payid,
    fiwarning: isObject && !isOnServer ? NOT_SYNCED : '',
  };
}

const recordCreators = new Map([
  ['code', createObjectPhotoRecord],
  ['remcost', createItemPhotoRecord],
]);

async function createPhotoRecord(id: ItemId, table: string, prefix = ''): Promise<PhotoRecord | undefined> {
  const record = await recordCreators.get(table.toLowerCase())?.(id);
  return record && { ...record, desc: [prefix.trim(), record.desc].filter(Boolean).join(' ') };
}

/**
 * `table` is "Remcost" for an item of a job, and "Code" for an object in the warehouse. `prefix` is put in front of the
 * photo's description. Returns false if no item is selected.
 */
export async function addPhoto(
  id: ItemId,
  table: string,
  onStored: (tableID: number) => unknown = () => {},
  prefix?: string,
): Promise<number[] | false> {
  if (!id) {
    await showNoItemMessage();
    return false;
  }
  const record = await createPhotoRecord(id, table, prefix);
  return record ? takePhotoUpdate(onStored, record) : [];
}
