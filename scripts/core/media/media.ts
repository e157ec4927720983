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

/** Opens the Files page with the pictures of an owner, for example of an item or an address. */
const openImages = (owner: FileOwner) => navigate.toPageWith('files.html?open=true', () => bb.set('fileList', owner));

/** Opens the pictures of an item. `table` is "Code" for an object in the warehouse, which belongs to no job. */
async function imageView(id: ItemId, table = ''): Promise<void> {
  if (!id) return void (await showNoItemMessage());
  const jobNumber = table.toLowerCase() === 'code' ? '' : current.removal.rnumber;
  await openImages({ item: id, rp: jobNumber || undefined, table: table || undefined });
}

/** Shows the PDF that was just created, or tells the user that there is none. */
async function loadLastMedia(createdFiles: ViewableFile | readonly ViewableFile[] | undefined): Promise<void> {
  const [pdf] = [createdFiles ?? []].flat();
  await (pdf?.fidata ? openMedia([pdf]) : showUnreadablePdf('No document was made.'));
}

/** The functions with which screens take, show and delete photos and other stored files. */
export const media = {
  takePhoto, // lets the user take and store photos
  takePhotoUpdate, // does the same, and calls a function after each photo
  addPhoto, // lets the user take photos of an item
  getResolution, // returns the longest side of new photos in pixels

  loadPhoto: showFile, // shows a stored file of any kind
  loadMedia: showFile, // another name for the same function
  openMedia, // shows a PDF that is already in memory
  loadLastMedia, // shows the PDF that was just created, or tells the user that there is none
  openImages, // opens the Files page with the pictures of an item, an address or another owner
  imageView, // opens the Files page with the pictures of an item, by its row ID
  deleteFile: (id: ItemId): Promise<number> => file.del(id),
  // The app doesn't use these functions yet. Keep them and their names.
  ...externalApi,
};
