import { addReason } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import { database } from '#database/database';
import type { JobLine } from '#database/rows';
import { file } from '#records/files/file';
import { current } from '#session/current';
import { isValidKey, varcheck } from '#values/varcheck';
import { media } from '../media';
import { fileCountOf } from '../stored/fileList';

type Line = Pick<JobLine, 'tableID' | 'riid' | 'rcdesc' | 'rchasimage'>;

/** Returns how many photos of an inventory item are on this device. */
const countPhotosOnDevice = ({ tableID }: Line): number =>
  fileCountOf({ rp: current.removal.rnumber, table: 'Remcost', item: tableID });

const hasPhotosOnServer = ({ rchasimage }: Line): boolean => varcheck.match(rchasimage, 'Yes');

/** Returns the number of an item's photos on the device, or "D" if they first have to be downloaded from the server. */
export const photoBadge = (line: Line): number | 'D' =>
  countPhotosOnDevice(line) || (hasPhotosOnServer(line) ? 'D' : 0);

/** Returns the highest row ID in the table of files. Files that are stored afterwards have a higher one. */
async function readNewestFileId(): Promise<number> {
  const [newestFile] = await database.q({ table: 'File', fields: ['tableID'], order: 'tableID desc', limit: 1 });
  return newestFile?.tableID ?? 0;
}

/**
 * Links the photos that were just downloaded to their inventory item, so that the app shows them there. The server
 * names the item only for some photos. The others are those that were stored after `newestFileId`, the newest file
 * before the download. Files of other items or jobs are left out, because another sync may have downloaded them
 * meanwhile.
 */
async function linkPhotosToItem(item: Line, jobNumber: string, newestFileId: number): Promise<void> {
  const { tableID: itemId, riid: itemKey, rcdesc: itemName } = item;
  const newFileCondition = [{ name: 'tableID', op: 'gt', val: newestFileId }] as const;
  const sameItemCondition = [{ name: 'fimref', op: 'key', val: itemKey }] as const;
  const candidates = await file.get([[newFileCondition, sameItemCondition]], {
    fields: ['tableID', 'rpidnumber', 'fiitem', 'fimref'],
  });
  const photos = candidates.filter(({ fimref: serverItemKey, fiitem: localItemId, rpidnumber: jobOfFile }) => {
    if (isValidKey(serverItemKey)) return serverItemKey === itemKey;
    const isOfOtherJob = isValidKey(jobOfFile) && jobOfFile !== jobNumber;
    return !localItemId && !isOfOtherJob;
  });
  if (!photos.length) return;
  const link = { rpidnumber: jobNumber, fiitem: String(itemId), fitable: 'Remcost', firef: itemName };
  const linkedPhotos = photos.map(({ tableID }) => ({ ...link, tableID }));
  // With `bypass`, the change isn't sent to the server, because the server already knows the item of each photo.
  await database.save('File', linkedPhotos, { bypass: true });
}

/**
 * Downloads the photos that colleagues have taken of an inventory item. Returns whether the download was successful. If
 * it has failed for another reason than a missing network, the user gets a message.
 */
async function fetchPhotos(item: Line): Promise<boolean> {
  const { riid: itemKey } = item;
  const isOnServer = isValidKey(itemKey);
  if (!isOnServer) return false;
  const newestFileId = await readNewestFileId();
  const jobNumber = current.removal.rnumber;
  const objects = [{ imageid: itemKey, imagetype: 'Reminvent' }];
  const request = { process: 'getsync', type: 'GetImages', rpidnumber: jobNumber, objects } as const;
  // "alone": don't send the user's pending changes with the request.
  const reply = await sync.sendRequest(request, 'alone');
  const isDownloaded = reply.outcome === 'done';
  if (isDownloaded) await linkPhotosToItem(item, jobNumber, newestFileId);
  else if (reply.outcome !== 'offline') message.popup(addReason('The photos could not be fetched.', reply), 'long');
  void sync.finaliseSync(); // tells the server that this action of the user is complete
  return isDownloaded;
}

/**
 * The row id of the job whose photos the user is looking at. When they come back to the inventory, it continues where
 * they have left it.
 */
export const photosOpenedFrom = { jobId: 0 };

/** Opens the photos of an item. Downloads them first if they are only on the server. */
export async function showItemPhotos(line: Line): Promise<void> {
  const badge = photoBadge(line);
  if (!badge) return message.popup('There are no pictures here yet.');
  if (badge === 'D' && !(await currentVisit().throwIfEnded(fetchPhotos(line)))) return;
  photosOpenedFrom.jobId = current.removal.tableID;
  await media.imageView(line.tableID, 'Remcost');
}
