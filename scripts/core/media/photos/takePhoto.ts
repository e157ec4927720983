import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { camera, type PhotoSource } from '#device/hardware/camera';
import { type FileRequest, file } from '#records/files/file';
import { files } from '../files';
import { createFileSaver, type FileSaver } from '../stored/fileSaver';
import { getResolution, shrinkToJpeg } from './pictures';

/** What the photo belongs to, and its description. */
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

const MORE_PHOTOS_QUESTION = 'Do you wish to take more photos?\nCancel the camera to return to Tavu';
const NO_CAMERA_TEXT = 'The camera or gallery could not be opened. Please allow Tavu to use it and try again.';
const NO_PICTURE_TEXT = 'This file is not a picture that can be read. Nothing was stored.';
const NOT_STORED_TEXT = 'The photo could not be stored. If the device is full, make some room and try again.';

async function showPhotoError(text: string, error: unknown): Promise<undefined> {
  database.logError(`Photo: ${error}`);
  await message.alert(text, { title: 'No Photo' });
}

/**
 * If storing fails, the user can retry as often as they like, because the item may already be packed. Returns undefined
 * if they discard the photo.
 */
async function storePhoto(photo: FileRequest, saveFile: FileSaver): Promise<number | undefined> {
  const row = file.create(photo);
  for (;;) {
    const tableID = await spinner.showDuring(() => saveFile(row)).catch(() => undefined);
    if (tableID) {
      void files.keepCopy(`${row.fifilename}.jpg`, String(row.fidata));
      return tableID;
    }
    const buttonNumber = await message.confirm(NOT_STORED_TEXT, {
      title: 'No Photo',
      buttons: ['Try Again', 'Discard'],
    });
    // Only the second button discards the photo. The phone's back button just closes the question, so retry.
    const isDiscarded = buttonNumber === 2;
    if (isDiscarded) return undefined;
  }
}

async function takeOnePhoto(
  source: PhotoSource,
  record: PhotoRecord,
  saveFile: FileSaver,
): Promise<number | undefined> {
  const picture = await camera.getPicture(source).catch((error) => showPhotoError(NO_CAMERA_TEXT, error));
  if (!picture) return undefined;
  const data = await spinner
    .showDuring(() => shrinkToJpeg(picture, getResolution()))
    .catch((error) => showPhotoError(NO_PICTURE_TEXT, error));
  return data ? storePhoto({ ...record, type: 'Photo', data }, saveFile) : undefined;
}

const askForMore = (): Promise<boolean> =>
  message.askYesNo(MORE_PHOTOS_QUESTION, { title: 'Take More Photos?', buttons: ['More', 'Cancel'] });

/** After the first photo, asks whether the user wants more. Then the camera opens again until they cancel it. */
export async function takePhotoUpdate(onStored: (tableID: number) => unknown, record: PhotoRecord): Promise<number[]> {
  // Remember now to which item and diary entry the photos belong, because the user may open another job meanwhile.
  const owner = { ...record };
  const saveFile = createFileSaver(record.ddid);
  const source = await showActionSheet(['Phone Gallery', 'Camera']);
  const photoIds: number[] = [];
  if (!source) return photoIds;
  let takesAnother: boolean;
  do {
    const photoId = await takeOnePhoto(source === 'Camera' ? 'camera' : 'gallery', owner, saveFile);
    if (!photoId) break;
    photoIds.push(photoId);
    await onStored(photoId);
    // A browser only opens the camera right after a tap. So ask after each photo there.
    const canReopenCamera = photoIds.length > 1 && !camera.needsTap();
    takesAnother = canReopenCamera || (await askForMore());
  } while (takesAnother);
  return photoIds;
}

export const takePhoto = (record: PhotoRecord): Promise<number[]> => takePhotoUpdate(() => {}, record);
