import { database } from '#database/database';
import { folders } from '#device/folders';
import { http } from '#device/http';
import { base64ToBytes } from '#values/text/base64';
import { downloadOrShare } from './downloadOrShare';
import { addTimestamp, pathOf, removeTimestamp, sanitizeFileName, showFileError } from './filePlaces';
import { externalApi } from './files.external';

const DAYS_TO_KEEP_COPIES = 30;
const MS_PER_DAY = 86_400_000;

/** Whether old copies of photos have been deleted since the app has started. */
let hasDeletedOldCopies = false;

/** Writes files to the device, outside of the database. */
export const files = {
  /**
   * Keeps a second copy of a photo for 30 days. Only logs an error, because the photo itself is already stored in the
   * database.
   */
  async keepCopy(name: string, data: string): Promise<void> {
    const path = pathOf(name, { isExport: true });
    try {
      await folders.write(path, new Blob([base64ToBytes(data)]));
      if (hasDeletedOldCopies) return;
      hasDeletedOldCopies = true;
      const oldestToKeep = +http.serverTime(Date.now() - DAYS_TO_KEEP_COPIES * MS_PER_DAY);
      await folders.remove(path.slice(0, -1), ({ lastModified }) => lastModified < oldestToKeep);
    } catch (error) {
      database.logError(`Files: ${error}`);
    }
  },

  /**
   * Gives the user a file for use in other apps. Returns undefined if they have cancelled, and false after an error
   * that they were told about.
   */
  async exportFile(name: string, data: string): Promise<boolean | undefined> {
    try {
      return (await downloadOrShare(sanitizeFileName(name), new Blob([base64ToBytes(data)]))) || undefined;
    } catch (error) {
      await showFileError(error);
      return false;
    }
  },

  /**
   * Gives the user a text file, such as a backup, with the time in its name. Also keeps a copy on the device, which
   * replaces the last one. Returns undefined if there is no text or if the user has cancelled.
   */
  async saveFile(name: string, text: string | Blob): Promise<{ path: string; name: string } | undefined> {
    if (!text) return undefined;
    const timestampedName = sanitizeFileName(addTimestamp(name));
    const content = new Blob([text]);
    // The user gets the file before the copy is written, because the copy fails if the device is full.
    if (!(await downloadOrShare(timestampedName, content))) return undefined;
    await folders
      .remove(['documents'], (storedFile) => removeTimestamp(storedFile.name) === sanitizeFileName(name))
      .then(() => folders.write(['documents', timestampedName], content))
      .catch(database.err('Files'));
    return { path: `documents/${timestampedName}`, name: timestampedName };
  },

  ...externalApi,
};
