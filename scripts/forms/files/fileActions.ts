import { files } from '#core/media/files';
import { getResolution, resizeImage } from '#core/media/photos/pictures';
import { exportName } from '#core/media/viewer/showFile';
import { navigate } from '#core/navigation/navigate';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import type { StoredFile } from '#database/rows';
import { pause } from '#device/timing';
import { changeFile, isKeptOnDevice } from '#records/files/changeFile';
import { type FileSummary, file } from '#records/files/file';
import { getSetting } from '#session/codes';

/** In milliseconds. If one download follows another too quickly, browsers ignore it. */
const PAUSE_BETWEEN_EXPORTS = 150;

async function shrinkPhoto(photo: StoredFile, longestSide: number): Promise<void> {
  const { fidata: content, rpidnumber: jobNumber, fitype: type, fidesc: description, riid: itemKey } = photo;
  const data = await resizeImage(longestSide, content);
  const smallerFile = file.create({ rp: jobNumber, type, desc: description, riid: itemKey, data });
  // Only replace the content, with its name, date and encoding. The photo keeps its owner and its description.
  const { fifilename, fidate, fidateiso, fitime, fiencoding, fidata } = smallerFile;
  await changeFile(photo, { fifilename, fidate, fidateiso, fitime, fiencoding, fidata });
}

export async function resizePhoto({ tableID }: FileSummary): Promise<void> {
  const { cprogram: availableOptions } = getSetting('CameraImageQuality').record;
  // The office sets options such as "Low,Medium,High". Without them, each choice gives the photo the default size.
  const option = await showActionSheet((availableOptions || 'Yes,No,NA').split(','));
  const [photo] = option ? await file.getByTid(tableID) : [];
  if (!photo) return;
  await spinner.showDuring(() => shrinkPhoto(photo, getResolution(option)));
  message.popup('The photo has been resized.');
}

/** Saves the files without changes. This adds them to the change log, so that the next sync uploads them. */
export async function markForSync(rows: readonly FileSummary[]): Promise<void> {
  await Promise.all(rows.filter((row) => !isKeptOnDevice(row)).map((row) => changeFile(row, {})));
}

export async function offerSync(): Promise<void> {
  if (await message.askYesNo('Do you wish to open the sync screen now?', { title: 'Files ready to sync' }))
    await navigate.toPage('sync.html');
}

/**
 * The files are read one after the other, because their contents together may not fit into memory. Returns undefined if
 * the user has cancelled, and false if a file has failed or there were none.
 */
async function exportOneByOne(rows: readonly FileSummary[]): Promise<boolean | undefined> {
  let wasLastExported: boolean | undefined = false;
  for (const { tableID } of rows) {
    const [storedFile] = await file.getByTid(tableID);
    if (!storedFile) return false;
    const { fidata: content } = storedFile;
    if (!content) continue;
    if (wasLastExported) await pause(PAUSE_BETWEEN_EXPORTS);
    wasLastExported = await files.exportFile(exportName(storedFile), content);
    if (!wasLastExported) return wasLastExported;
  }
  return wasLastExported;
}

export async function exportFiles(rows: readonly FileSummary[]): Promise<boolean> {
  const isDone = await spinner.showDuring(() => exportOneByOne(rows));
  if (isDone) await message.alert('Your files have been exported.', { title: 'Files Exported' });
  else if (isDone === false) message.popup('Not all files could be exported.', 'long');
  return !!isDone;
}
