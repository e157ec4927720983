import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { camera, type PhotoSource } from '#device/hardware/camera';
import { type FileRequest, file } from '#records/files/file';
import { files } from '../files';
import { createFileSaver, type FileSaver } from '../stored/fileSaver';
import { getResolution, shrinkToJpeg } from './pictures';

/** Whose photo it is going to be. */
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

const MORE = 'Do you wish to take more photos?\nCancel the camera to return to Tavu';
const NO_CAMERA = 'The camera or gallery could not be opened. Please allow Tavu to use it and try again.';
const NO_PICTURE = 'This file is not a picture that can be read. Nothing was stored.';
const NOT_STORED = 'The photo could not be stored. If the device is full, make some room and try again.';

async function tell(text: string, error: unknown): Promise<undefined> {
  database.logError(`Photo: ${error}`);
  await message.alert(text, { title: 'No Photo' });
}

/** A scratch may be under wrapping a minute later: the picture is held until it is stored or given up. */
async function store(photo: FileRequest, keep: FileSaver): Promise<number | undefined> {
  const row = file.create(photo);
  for (;;) {
    const tableID = await spinner.showDuring(() => keep(row)).catch(() => undefined);
    if (tableID) {
      void files.keepCopy(`${row.fifilename}.jpg`, String(row.fidata));
      return tableID;
    }
    const answer = await message.confirm(NOT_STORED, { title: 'No Photo', buttons: ['Try Again', 'Discard'] });
    // Going back is no decision to give it up.
    if (answer === 2) return undefined;
  }
}

async function takeOne(source: PhotoSource, record: PhotoRecord, keep: FileSaver): Promise<number | undefined> {
  const picture = await camera.getPicture(source).catch((error) => tell(NO_CAMERA, error));
  if (!picture) return undefined;
  const data = await spinner
    .showDuring(() => shrinkToJpeg(picture, getResolution()))
    .catch((error) => tell(NO_PICTURE, error));
  return data ? store({ ...record, type: 'Photo', data }, keep) : undefined;
}

const wantsMore = (): Promise<boolean> =>
  message.askYesNo(MORE, { title: 'Take More Photos?', buttons: ['More', 'Cancel'] });

/** Takes photos until the user has enough, telling of each as it is stored. Answers their row ids. */
export async function takePhotoUpdate(stored: (tableID: number) => unknown, record: PhotoRecord): Promise<number[]> {
  const [owner, keep] = [{ ...record }, createFileSaver(record.ddid)];
  const answer = await choose(['Phone Gallery', 'Camera']);
  const taken: number[] = [];
  if (!answer) return taken;
  do {
    const tableID = await takeOne(answer === 'Camera' ? 'camera' : 'gallery', owner, keep);
    if (!tableID) break;
    taken.push(tableID);
    await stored(tableID);
  } while ((taken.length > 1 && !camera.needsTap()) || (await wantsMore()));
  return taken;
}

export const takePhoto = (record: PhotoRecord): Promise<number[]> => takePhotoUpdate(() => {}, record);
