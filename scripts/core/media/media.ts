import { navigate } from '#core/navigation/navigate';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { externalApi } from './media.external';
import { addPhoto, type ItemId, showNoItemMessage } from './photos/addPhoto';
import { getResolution } from './photos/pictures';
import { takePhoto, takePhotoUpdate } from './photos/takePhoto';
import type { FileOwner } from './stored/fileList';
import { showUnreadablePdf } from './viewer/pdfDialog';
import { openMedia, showFile, type ViewableFile } from './viewer/showFile';

export type { PhotoRecord } from './photos/takePhoto';

declare module '#session/bb' {
  interface BlackboardValues {
    /** Whose files the Files page lists. Takes precedence over the address of the page. */
    fileList: FileOwner;
  }
}

/** With "open=true", the page shows the pictures themselves, and not the list of files. */
const openImages = (owner: FileOwner) => navigate.toPageWith('files.html?open=true', () => bb.set('fileList', owner));

/** An object in the warehouse (`table` is "Code") belongs to no job. */
async function imageView(id: ItemId, table = ''): Promise<void> {
  if (!id) return void (await showNoItemMessage());
  const jobNumber = table.toLowerCase() === 'code' ? '' : current.removal.rnumber;
  await openImages({ item: id, rp: jobNumber || undefined, table: table || undefined });
}

async function loadLastMedia(createdFiles: ViewableFile | readonly ViewableFile[] | undefined): Promise<void> {
  const [pdf] = [createdFiles ?? []].flat();
  await (pdf?.fidata ? openMedia([pdf]) : showUnreadablePdf('No document was made.'));
}

export const media = {
  takePhoto,
  takePhotoUpdate,
  addPhoto,
  getResolution,

  loadPhoto: showFile, // any file, not only a photo
  loadMedia: showFile,
  openMedia,
  loadLastMedia,
  openImages,
  imageView,
  deleteFile: (id: ItemId): Promise<number> => file.del(id),
  // The app doesn't use these functions yet. Keep them and their names.
  ...externalApi,
};
