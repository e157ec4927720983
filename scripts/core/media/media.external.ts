import { exportToPdf } from '#core/pdf/exportToPdf';
import { database } from '#database/database';
import { getContrastYIQ } from './drawing/colours';
import { paint } from './drawing/paint';
import { resizeImage } from './photos/pictures';
import { isImage } from './stored/fileList';

/** Functions that other software calls by name. The app itself doesn't call them. */
export const externalApi = {
  exportToPdf,
  resizeImage,
  paint,
  getLastMedia: () => database.getLast('File'),
  isImage,
  getContrastYIQ,
};
