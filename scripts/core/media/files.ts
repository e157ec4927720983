import { database } from '#database/database';
import { folders } from '#device/folders';
import { http } from '#device/http';
import { base64ToBytes } from '#values/text/base64';
import { downloadOrShare } from './downloadOrShare';
import { addTimestamp, pathOf, removeTimestamp, sanitizeFileName, showFileError } from './filePlaces';
import { externalApi } from './files.external';

const DAYS_TO_KEEP_COPIES = 30;
const MS_PER_DAY = 86_400_000;

let hasDeletedOldCopies = false;

/** Files outside of the database: copies of photos, exports and backups. */
export const files = {
  /** Only logs errors, because the photo itself is already stored in the database. */
  async keepCopy(name: string, data: string): Promise<void> {
    const path = pathOf(name, { isExport: true });
    try {
      await folders.write(path, new Blob([base64ToBytes(data)]));
      if (hasDeletedOldCopies) return;
      hasDeletedOldCopies = true;
      const oldestToKeep = Number(http.serverTime(Date.now() - DAYS_TO_KEEP_COPIES * MS_PER_DAY));
      await folders.remove(path.slice(0, -1), ({ lastModified }) => lastModified < oldestToKeep);
    } catch (error) {
      database.logError(`Files: ${error}`);
    }
  },

  /** Returns undefined if the user has cancelled, and false after an error, for which the user gets a message. */
  async exportFile(name: string, data: string): Promise<boolean | undefined> {
    try {
      return (await downloadOrShare(sanitizeFileName(name), new Blob([base64ToBytes(data)]))) || undefined;
    } catch (error) {
      await showFileError(error);
      return false;
    }
  },

  /**
   * Also keeps a copy on the device, which replaces the previous one. Returns undefined if the text is empty or the
   * user has cancelled.
   */
  async saveFile(name: string, text: string | Blob): Promise<{ path: string; name: string } | undefined> {
    if (!text) return undefined;
    const timestampedName = sanitizeFileName(addTimestamp(name));
    const content = new Blob([text]);
    // First give the file to the user, because writing the copy fails if the device is full.
    if (!(await downloadOrShare(timestampedName, content))) return undefined;
    await folders
      .remove(['documents'], (storedFile) => removeTimestamp(storedFile.name) === sanitizeFileName(name))
      .then(() => folders.write(['documents', timestampedName], content))
      .catch(database.err('Files'));
    return { path: `documents/${timestampedName}`, name: timestampedName };
  },

  ...externalApi,
};
