import { message } from '#core/view/dialogs/message';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { type PhotoRecord, takePhotoUpdate } from './takePhoto';

export type ItemId = number | string | null | undefined;

const NOT_SYNCED =
  'Job not synced to Brantlow. Syncing now will not link this file correctly in Brantlow. Are you sure?';

export const showNoItemMessage = (): Promise<true> => message.alert('No Item Selected', { title: 'Select Item' });

async function ofObject(id: ItemId): Promise<PhotoRecord | undefined> {
  const [object] = await code.getByTid(id);
  return object && { table: 'Code', ref: object.ccode, item: object.tableID, desc: object.cnumber };
}

async function ofLine(id: ItemId): Promise<PhotoRecord | undefined> {
  const job = current.removal.rnumber;
  const [line] = await remcost.getByTid(id);
  if (!line) return undefined;
  const { tableID, inid, riid, rcid, payid } = line;
  const isObject = line.rctype.toUpperCase() === 'OBJECT';
  const { rcdesc: desc } = line;
  const ref = isObject ? inid : desc;
  const fiwarning = isObject && !riid ? NOT_SYNCED : '';
  const rp = line.rpidnumber || job;
  return { rp, table: 'Remcost', ref, item: tableID, desc, inid, riid, rcid, payid, fiwarning };
}

const owners = new Map([
  ['code', ofObject],
  ['remcost', ofLine],
]);

/** The record for photos of a warehouse object ("Code") or a job item ("Remcost"); none when there is no such row. */
async function photoRecordOf(id: ItemId, table: string, prefix = ''): Promise<PhotoRecord | undefined> {
  const record = await owners.get(table.toLowerCase())?.(id);
  return record && { ...record, desc: [prefix.trim(), record.desc].filter(Boolean).join(' ') };
}

/** Takes photos of a warehouse object or a job item. Answers their row ids; false when no item was named. */
export async function addPhoto(
  id: ItemId,
  table: string,
  stored: (tableID: number) => unknown = () => {},
  prefix?: string,
): Promise<number[] | false> {
  if (!id) return showNoItemMessage().then(() => false as const);
  const record = await photoRecordOf(id, table, prefix);
  return record ? takePhotoUpdate(stored, record) : [];
}
