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
    /** Whose files the Files screen lists, whatever its address says. */
    fileList: FileOwner;
  }
}

/** Opens the Files screen on the pictures of an owner. */
const openImages = (owner: FileOwner) => navigate.toPageWith('files.html?open=true', () => bb.set('fileList', owner));

async function imageView(id: ItemId, table = ''): Promise<void> {
  if (!id) return void (await showNoItemMessage());
  // A warehouse object belongs to no job, whichever one is current.
  const rp = table.toLowerCase() === 'code' ? '' : current.removal.rnumber;
  await openImages({ item: id, rp: rp || undefined, table: table || undefined });
}

/** Shows the PDF that was just made. When none was, it says so: the newest file may be anybody's. */
async function loadLastMedia(made: ViewableFile | readonly ViewableFile[] | undefined): Promise<void> {
  const [row] = [made ?? []].flat();
  await (row?.fidata ? openMedia([row]) : showUnreadablePdf('No document was made.'));
}

/** Photos and other stored files: taking, showing and deleting them. */
export const media = {
  takePhoto,
  takePhotoUpdate,
  addPhoto,
  getResolution,

  loadPhoto: showFile,
  loadMedia: showFile,
  openMedia,
  loadLastMedia,
  openImages,
  imageView,
  deleteFile: (id: ItemId): Promise<number> => file.del(id),
  ...externalApi,
};
