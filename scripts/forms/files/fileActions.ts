import { files } from '#core/media/files';
import { getResolution, resizeImage } from '#core/media/photos/pictures';
import { exportName } from '#core/media/viewer/showFile';
import { navigate } from '#core/navigation/navigate';
import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import type { File } from '#database/rows';
import { pause } from '#device/timing';
import { changeFile, isKeptOnDevice } from '#records/files/changeFile';
import { type FileSummary, file } from '#records/files/file';
import { getSetting } from '#session/codes';

/** In milliseconds. If one download follows another too quickly, browsers ignore it. */
const PAUSE_BETWEEN_EXPORTS = 150;

/** Replaces a photo by a smaller version. `longestSide` is in pixels. */
async function shrinkPhoto(row: File, longestSide: number): Promise<void> {
  const data = await resizeImage(longestSide, row.fidata);
  const smallerFile = file.create({ rp: row.rpidnumber, type: row.fitype, desc: row.fidesc, riid: row.riid, data });
  const { fifilename, fidate, fidateiso, fitime, fiencoding, fidata } = smallerFile;
  await changeFile(row, { fifilename, fidate, fidateiso, fitime, fiencoding, fidata });
}

/** Lets the user choose a resolution, and resizes the photo. */
export async function resizePhoto({ tableID }: FileSummary): Promise<void> {
  const option = await choose((getSetting('CameraImageQuality').record.cprogram || 'Yes,No,NA').split(','));
  const [row] = option ? await file.getByTid(tableID) : [];
  if (!row) return;
  await spinner.showDuring(() => shrinkPhoto(row, getResolution(option)));
  message.popup('The photo has been resized.');
}

/** Saves files again without changes. They are then in the change log, so that the next sync sends them. */
export async function markForSync(rows: readonly FileSummary[]): Promise<void> {
  await Promise.all(rows.filter((row) => !isKeptOnDevice(row)).map((row) => changeFile(row, {})));
}

export async function offerSync(): Promise<void> {
  if (await message.askYesNo('Do you wish to open the sync screen now?', { title: 'Files ready to sync' }))
    await navigate.toPage('sync.html');
}

/**
 * Exports one file after the other, because all of them together may not fit into memory. Returns whether all were
 * exported, or undefined if the user has cancelled.
 */
async function exportOneByOne(rows: readonly FileSummary[]): Promise<boolean | undefined> {
  let hasExported: boolean | undefined = false;
  for (const { tableID } of rows) {
    const [row] = await file.getByTid(tableID);
    if (!row) return false;
    if (!row.fidata) continue;
    if (hasExported) await pause(PAUSE_BETWEEN_EXPORTS);
    hasExported = await files.exportFile(exportName(row), row.fidata);
    if (!hasExported) return hasExported;
  }
  return hasExported;
}

/** Exports files for use in other apps, and tells the user whether that has worked. Returns whether it has. */
export async function exportFiles(rows: readonly FileSummary[]): Promise<boolean> {
  const isDone = await spinner.showDuring(() => exportOneByOne(rows));
  if (isDone) await message.alert('Your files have been exported.', { title: 'Files Exported' });
  else if (isDone === false) message.popup('Not all files could be exported.', 'long');
  return !!isDone;
}
