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

/** The photo that was taken last, as a data URL. */
export const cameraState = createState({ picture: '' });

/** The stored photos. */
const picList = new DataSource<FileSummary>();

async function savePhoto(picture: Blob): Promise<void> {
  const data = await shrinkToJpeg(picture, media.getResolution());
  await file.save(file.create({ type: 'Photo', data }));
  cameraState.picture = data;
}

/** The page that lists the photos of all jobs, and on which the user can take photos that belong to no job. */
export const cameraForm = {
  picList,
  show: ({ visit }: PageEvent) => visit.addEffect(() => picList.set(filesOf({ type: 'Photo' }))),
  hide(): void {
    picList.clear();
    cameraState.picture = '';
  },

  async takePhoto(): Promise<void> {
    const picture = await camera
      .getPicture('camera')
      .catch((error: Error) => void message.alert(error.message, { title: 'Error' }));
    if (picture) await spinner.showDuring(() => savePhoto(picture));
  },

  /** Opens a photo that the user has tapped. */
  loadPic: ({ tableID }: FileSummary) => media.loadPhoto(tableID),
};
