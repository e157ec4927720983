import { exportToPdf } from '#core/pdf/exportToPdf';
import { database } from '#database/database';
import { getContrastYIQ } from './drawing/colours';
import { paint } from './drawing/paint';
import { resizeImage } from './photos/pictures';
import { isImage } from './stored/fileList';

/** The app doesn't use these functions yet. Keep them and their names. */
export const externalApi = {
  exportToPdf,
  resizeImage,
  paint,
  getLastMedia: () => database.getLast('File'),
  isImage,
  getContrastYIQ,
};
