/*
 * Takes photos with the device's camera, stores a shrunken JPEG of each and shows the latest one.
 * An effect that belongs to the page visit fills the list, while `cameraState.picture` holds the
 * last photo. Leaving the page empties both.
 */
import { media } from '#core/media/media';
import { shrinkToJpeg } from '#core/media/photos/pictures';
import { filesOf } from '#core/media/stored/fileList';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { camera } from '#device/hardware/camera';
import { type FileSummary, file } from '#records/files/file';
import { createState } from '#session/current';

export const cameraState = createState({ picture: '' });

const picList = new DataSource<FileSummary>();

async function savePhoto(picture: Blob): Promise<void> {
  const data = await shrinkToJpeg(picture, media.getResolution());
  await file.save(file.create({ type: 'Photo', data }));
  // Comes after the save, so a photo that could not be stored is not shown as if it were.
  cameraState.picture = data;
}

/** Lists the photos of all jobs. Those that are taken here belong to no job. */
export const cameraForm = {
  picList,
  show: ({ visit }: PageEvent) => visit.addEffect(() => picList.set(filesOf({ type: 'Photo' }))),
  hide(): void {
    picList.clear();
    cameraState.picture = '';
  },

  async takePhoto(): Promise<void> {
    // After a failure, the `catch` shows the message and returns undefined, so the step below
    // saves nothing.
    const picture = await camera
      .getPicture('camera')
      .catch((error: Error) => void message.alert(error.message, { title: 'Error' }));
    if (picture) await spinner.showDuring(() => savePhoto(picture));
  },

  loadPic: ({ tableID }: FileSummary) => media.loadPhoto(tableID),
};
