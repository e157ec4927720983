import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { camera, type PhotoSource } from '#device/hardware/camera';
import { type FileRequest, file } from '#records/files/file';
import { files } from '../files';
import { createFileSaver, type FileSaver } from '../stored/fileSaver';
import { getResolution, shrinkToJpeg } from './pictures';

/** What a photo is stored with: the item, address or question that it belongs to, and its description. */
export type PhotoRecord = Pick<
  FileRequest,
  | 'rp'
  | 'table'
  | 'ref'
  | 'item'
  | 'id'
  | 'desc'
  | 'details'
  | 'inid'
  | 'riid'
  | 'rcid'
  | 'payid'
  | 'ddid'
  | 'fiwarning'
>;

const MORE_PHOTOS = 'Do you wish to take more photos?\nCancel the camera to return to Tavu';
const NO_CAMERA = 'The camera or gallery could not be opened. Please allow Tavu to use it and try again.';
const NO_PICTURE = 'This file is not a picture that can be read. Nothing was stored.';
const NOT_STORED = 'The photo could not be stored. If the device is full, make some room and try again.';

async function showPhotoError(text: string, error: unknown): Promise<undefined> {
  database.logError(`Photo: ${error}`);
  await message.alert(text, { title: 'No Photo' });
}

/**
 * Stores a photo and returns its row id. If that fails, the user can try again as often as they like, because they may
 * not be able to take the photo again: the item may be packed already. Returns undefined if they discard the photo.
 */
async function storePhoto(photo: FileRequest, saveFile: FileSaver): Promise<number | undefined> {
  const row = file.create(photo);
  for (;;) {
    const tableID = await spinner.showDuring(() => saveFile(row)).catch(() => undefined);
    if (tableID) {
      void files.keepCopy(`${row.fifilename}.jpg`, String(row.fidata));
      return tableID;
    }
    const answer = await message.confirm(NOT_STORED, { title: 'No Photo', buttons: ['Try Again', 'Discard'] });
    // The back button closes the question, too, but it doesn't discard the photo.
    const isDiscarded = answer === 2;
    if (isDiscarded) return undefined;
  }
}

/** Lets the user take or choose one photo, shrinks it and stores it. Returns undefined if no photo was stored. */
async function takeOnePhoto(
  source: PhotoSource,
  record: PhotoRecord,
  saveFile: FileSaver,
): Promise<number | undefined> {
  const picture = await camera.getPicture(source).catch((error) => showPhotoError(NO_CAMERA, error));
  if (!picture) return undefined;
  const data = await spinner
    .showDuring(() => shrinkToJpeg(picture, getResolution()))
    .catch((error) => showPhotoError(NO_PICTURE, error));
  return data ? storePhoto({ ...record, type: 'Photo', data }, saveFile) : undefined;
}

const askForMore = (): Promise<boolean> =>
  message.askYesNo(MORE_PHOTOS, { title: 'Take More Photos?', buttons: ['More', 'Cancel'] });

/**
 * Lets the user take photos, one after the other, and calls `onStored` for each. Returns the row ids of the photos.
 * Asks whether to take another one after the first photo. In a browser, it asks after each one, because the camera only
 * opens right after a tap.
 */
export async function takePhotoUpdate(onStored: (tableID: number) => unknown, record: PhotoRecord): Promise<number[]> {
  // The current job and diary entry may change while the camera is open, so remember now what the photos belong to.
  const owner = { ...record };
  const saveFile = createFileSaver(record.ddid);
  const source = await choose(['Phone Gallery', 'Camera']);
  const photoIds: number[] = [];
  if (!source) return photoIds;
  do {
    const tableID = await takeOnePhoto(source === 'Camera' ? 'camera' : 'gallery', owner, saveFile);
    if (!tableID) break;
    photoIds.push(tableID);
    await onStored(tableID);
  } while ((photoIds.length > 1 && !camera.needsTap()) || (await askForMore()));
  return photoIds;
}

export const takePhoto = (record: PhotoRecord): Promise<number[]> => takePhotoUpdate(() => {}, record);
