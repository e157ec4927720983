import { addReason } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { file } from '#records/files/file';
import { current } from '#session/current';
import { isValidKey, varcheck } from '#values/varcheck';
import { media } from '../media';
import { fileCountOf } from '../stored/fileList';

type Line = Pick<Remcost, 'tableID' | 'riid' | 'rcdesc' | 'rchasimage'>;

const countPhotosOnDevice = ({ tableID }: Line): number =>
  fileCountOf({ rp: current.removal.rnumber, table: 'Remcost', item: tableID });

const hasPhotosAtOffice = ({ rchasimage }: Line): boolean => varcheck.match(rchasimage, 'Yes');

/** Returns the number of an item's photos on the device, or "D" if they first have to be downloaded from the office. */
export const photoBadge = (line: Line): number | 'D' =>
  countPhotosOnDevice(line) || (hasPhotosAtOffice(line) ? 'D' : 0);

const readNewestFileId = async (): Promise<number> =>
  (await database.q({ table: 'File', fields: ['tableID'], order: 'tableID desc', limit: 1 }))[0]?.tableID ?? 0;

/**
 * Links the photos that the office has just sent to their item. Some of them name the item. The others are recognised
 * because they are newer than `newestFileId`. Leaves out files that name another item or job, because a sync that was
 * running before may have brought them.
 */
async function linkPhotosToItem(line: Line, jobNumber: string, newestFileId: number): Promise<void> {
  const { tableID: itemId, riid: itemKey, rcdesc: itemName } = line;
  const isNew = [{ name: 'tableID', op: 'gt', val: newestFileId }] as const;
  const candidates = await file.get([[isNew, [{ name: 'fimref', op: 'key', val: itemKey }]]], {
    fields: ['tableID', 'rpidnumber', 'fiitem', 'fimref'],
  });
  const photos = candidates.filter(({ fiitem, fimref, rpidnumber }) =>
    isValidKey(fimref) ? fimref === itemKey : !fiitem && (!isValidKey(rpidnumber) || rpidnumber === jobNumber),
  );
  // The office knows these files already, so the change isn't sent to it (`bypass`).
  const link = { rpidnumber: jobNumber, fiitem: String(itemId), fitable: 'Remcost', firef: itemName };
  if (photos.length)
    await database.save(
      'File',
      photos.map(({ tableID }) => ({ ...link, tableID })),
      { bypass: true },
    );
}

/** Downloads the photos that colleagues have taken of an item. Returns false if the office didn't send them. */
async function fetchPhotos(line: Line): Promise<boolean> {
  if (!isValidKey(line.riid)) return false;
  const newestFileId = await readNewestFileId();
  const objects = [{ imageid: line.riid, imagetype: 'Reminvent' }];
  const { rnumber: rpidnumber } = current.removal;
  const reply = await sync.sendRequest({ process: 'getsync', type: 'GetImages', rpidnumber, objects }, 'alone');
  const hasArrived = reply.outcome === 'done';
  if (hasArrived) await linkPhotosToItem(line, rpidnumber, newestFileId);
  else if (reply.outcome !== 'offline') message.popup(addReason('The photos could not be fetched.', reply), 'long');
  void sync.finaliseSync();
  return hasArrived;
}

/**
 * The row id of the job whose photos the user is looking at. When they come back to the inventory, it continues where
 * they have left it.
 */
export const photosOpenedFrom = { jobId: 0 };

/** Opens the photos of an item. Downloads them first if they are only at the office. */
export async function showItemPhotos(line: Line): Promise<void> {
  const badge = photoBadge(line);
  if (!badge) return message.popup('There are no pictures here yet.');
  if (badge === 'D' && !(await currentVisit().throwIfEnded(fetchPhotos(line)))) return;
  photosOpenedFrom.jobId = current.removal.tableID;
  await media.imageView(line.tableID, 'Remcost');
}
