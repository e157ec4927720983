import { database } from '#database/database';
import { folders } from '#device/folders';
import { http } from '#device/http';
import { base64ToBytes } from '#values/text/base64';
import { downloadOrShare } from './downloadOrShare';
import { addTimestamp, pathOf, removeTimestamp, sanitizeFileName, showFileError } from './filePlaces';
import { externalApi } from './files.external';

const COPY_DAYS = 30;

let isTidy = false;

/** Files on the device, beside the database. */
export const files = {
  /** A photo's second copy, for a month. The photo itself is stored already, so a failure worries nobody. */
  async keepCopy(name: string, data: string): Promise<void> {
    const path = pathOf(name, { isExport: true });
    try {
      await folders.write(path, new Blob([base64ToBytes(data)]));
      if (isTidy) return;
      isTidy = true;
      const since = +http.serverTime(Date.now() - COPY_DAYS * 86_400_000);
      await folders.remove(path.slice(0, -1), ({ lastModified }) => lastModified < since);
    } catch (error) {
      database.logError(`Files: ${error}`);
    }
  },

  /** Puts a file where the user finds it with other apps. Answers whether it went; nothing when he has changed his mind. */
  async exportFile(name: string, data: string): Promise<boolean | undefined> {
    try {
      return (await downloadOrShare(sanitizeFileName(name), new Blob([base64ToBytes(data)]))) || undefined;
    } catch (error) {
      await showFileError(error);
      return false;
    }
  },

  /**
   * Hands a text to the user under a stamped name, and keeps a copy where there is room, in place of the last one.
   * Answers nothing without a text, or when the user did not take it; rejects when it could not be handed over.
   */
  async saveFile(name: string, text: string | Blob): Promise<{ path: string; name: string } | undefined> {
    if (!text) return undefined;
    const [written, content] = [sanitizeFileName(addTimestamp(name)), new Blob([text])];
    // First: a backup is wanted most when the device has no room left.
    if (!(await downloadOrShare(written, content))) return undefined;
    await folders
      .remove(['documents'], (earlier) => removeTimestamp(earlier.name) === sanitizeFileName(name))
      .then(() => folders.write(['documents', written], content))
      .catch(database.err('Files'));
    return { path: `documents/${written}`, name: written };
  },

  ...externalApi,
};
