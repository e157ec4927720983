import { message } from '#core/view/dialogs/message';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { type PhotoRecord, takePhotoUpdate } from './takePhoto';

/** The row id of an item. */
export type ItemId = number | string | null | undefined;

const NOT_SYNCED =
  'Job not synced to Brantlow. Syncing now will not link this file correctly in Brantlow. Are you sure?';

export const showNoItemMessage = (): Promise<true> => message.alert('No Item Selected', { title: 'Select Item' });

/** Returns what a photo of a warehouse object is stored with. */
async function createObjectRecord(id: ItemId): Promise<PhotoRecord | undefined> {
  const [object] = await code.getByTid(id);
  return object && { table: 'Code', ref: object.ccode, item: object.tableID, desc: object.cnumber };
}

/**
 * Returns what a photo of a job's line is stored with. For an object that the office doesn't know yet, the photo gets a
 * warning (`fiwarning`).
 */
async function createLineRecord(id: ItemId): Promise<PhotoRecord | undefined> {
  const currentJob = current.removal.rnumber;
  const [line] = await remcost.getByTid(id);
  if (!line) return undefined;
  const { tableID, rcdesc: desc, inid, riid, rcid, payid } = line;
  const isObject = line.rctype.toUpperCase() === 'OBJECT';
  const ref = isObject ? inid : desc;
  const fiwarning = isObject && !riid ? NOT_SYNCED : '';
  const rp = line.rpidnumber || currentJob;
  return { rp, table: 'Remcost', ref, item: tableID, desc, inid, riid, rcid, payid, fiwarning };
}

/** By the table of the item. */
const recordCreators = new Map([
  ['code', createObjectRecord],
  ['remcost', createLineRecord],
]);

/** Returns what a photo of an item is stored with, or undefined if the item doesn't exist. */
async function createPhotoRecord(id: ItemId, table: string, prefix = ''): Promise<PhotoRecord | undefined> {
  const record = await recordCreators.get(table.toLowerCase())?.(id);
  return record && { ...record, desc: [prefix.trim(), record.desc].filter(Boolean).join(' ') };
}

/**
 * Lets the user take photos of a warehouse object (`table` is "Code") or of a job's line ("Remcost"). Calls `onStored`
 * for each of them. `prefix` is put in front of their description. Returns their row ids, or false without an item.
 */
export async function addPhoto(
  id: ItemId,
  table: string,
  onStored: (tableID: number) => unknown = () => {},
  prefix?: string,
): Promise<number[] | false> {
  if (!id) return showNoItemMessage().then(() => false as const);
  const record = await createPhotoRecord(id, table, prefix);
  return record ? takePhotoUpdate(onStored, record) : [];
}
