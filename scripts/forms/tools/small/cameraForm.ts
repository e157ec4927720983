import { media } from '#core/media/media';
import { shrink } from '#core/media/photos/pictures';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import { DataSource } from '#core/view/lists/dataSource';
import { camera } from '#device/hardware/camera';
import { file } from '#records/files/file';
import type { FileDetails } from '#records/files/fileTable';
import { drawable } from '#session/current';

/** The photo that was taken last, as a data URL. */
export const state = drawable({ picture: '' });

const picList = new DataSource<FileDetails>();
const load = () => picList.load(file.getDetails({ type: 'Photo' }));

async function keep(picture: Blob): Promise<void> {
  const data = await shrink(picture, media.getResolution());
  await file.save(file.create({ type: 'Photo', data }));
  state.picture = data;
  await load();
}

/** Takes photos of no job, and lists those of all. */
export const cameraForm = {
  picList,
  show: load,
  hide(): void {
    picList.clear();
    state.picture = '';
  },

  async takePhoto(): Promise<void> {
    const picture = await camera
      .getPicture('camera')
      .catch((error: Error) => void message.alert(error.message, { title: 'Error' }));
    if (picture) await spinner.during(() => keep(picture));
  },

  loadPic: ({ tableID }: FileDetails) => media.loadPhoto(tableID),
};
