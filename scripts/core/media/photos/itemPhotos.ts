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
import { photoCount } from '../stored/fileList';

type Line = Pick<Remcost, 'tableID' | 'riid' | 'rcdesc' | 'rchasimage'>;

const ownPhotos = ({ tableID }: Line): number =>
  photoCount({ rp: current.removal.rnumber, table: 'Remcost', item: tableID });

const isAtOffice = ({ rchasimage }: Line): boolean => varcheck.match(rchasimage, 'Yes');

/** How many photos of the line are on the device; "D" while they are only at the office. */
export const photoBadge = (line: Line): number | 'D' => ownPhotos(line) || (isAtOffice(line) ? 'D' : 0);

const newestFile = async (): Promise<number> =>
  (await database.q({ table: 'File', fields: ['tableID'], order: 'tableID desc', limit: 1 }))[0]?.tableID ?? 0;

/** Gives the line the files that came with the answer, but none that names another item or job: a sync before it may have brought those. */
async function pinPhotos({ tableID, riid, rcdesc }: Line, rpidnumber: string, newest: number): Promise<void> {
  const isNewer = [{ name: 'tableID', op: 'gt', val: newest }] as const;
  const came = await file.get([[isNewer, [{ name: 'fimref', op: 'key', val: riid }]]], {
    fields: ['tableID', 'rpidnumber', 'fiitem', 'fimref'],
  });
  const own = came.filter(({ fiitem, fimref, rpidnumber: job }) =>
    isValidKey(fimref) ? fimref === riid : !fiitem && (!isValidKey(job) || job === rpidnumber),
  );
  const pin = { rpidnumber, fiitem: String(tableID), fitable: 'Remcost', firef: rcdesc };
  if (own.length)
    await database.save(
      'File',
      own.map((photo) => ({ ...pin, tableID: photo.tableID })),
      { bypass: true },
    );
}

/** Brings the photos that colleagues have taken of it. */
async function fetchPhotos(line: Line): Promise<boolean> {
  if (!isValidKey(line.riid)) return false;
  const newest = await newestFile();
  const objects = [{ imageid: line.riid, imagetype: 'Reminvent' }];
  const { rnumber: rpidnumber } = current.removal;
  const answer = await sync.sendRequest({ process: 'getsync', type: 'GetImages', rpidnumber, objects }, 'alone');
  const hasCome = answer.outcome === 'done';
  if (hasCome) await pinPhotos(line, rpidnumber, newest);
  else if (answer.outcome !== 'offline') message.popup(addReason('The photos could not be fetched.', answer), 'long');
  void sync.finaliseSync();
  return hasCome;
}

/** The job whose photos are being looked at: back from them, its user stands where he stood. */
export const photosOpenedFrom = { job: 0 };

export async function showItemPhotos(line: Line): Promise<void> {
  const badge = photoBadge(line);
  if (!badge) return message.popup('There are no pictures here yet.');
  if (badge === 'D' && !(await currentVisit().throwIfEnded(fetchPhotos(line)))) return;
  photosOpenedFrom.job = current.removal.tableID;
  await media.imageView(line.tableID, 'Remcost');
}
