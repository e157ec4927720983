import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { FilePath } from '#device/folders';
import { getSetting } from '#session/codes';
import { plainDates } from '#values/time/dates';

export interface FileLocation {
  /** To be found by its name: among the documents and unstamped. Other files go to the cache. */
  isExport?: boolean;
  /** With `isExport`: into the private data folder instead of the documents. */
  useDataFolder?: boolean;
}

/** Names come from the office too: none may lead out of its folder. */
export const sanitizeFileName = (name: string): string => name.replace(/[/\\:@]/g, '_').replace(/^\.+$/, '_');
export const addTimestamp = (name: string): string =>
  name.replace(/\.[^.]*$/, (ending) => plainDates.toToken() + ending);
export const removeTimestamp = (name: string): string => name.replace(/\d{15}(?=\.[^.]*$)/, '');

export function pathOf(name: string, { isExport, useDataFolder }: FileLocation): FilePath {
  const top = isExport ? (useDataFolder ? 'data' : 'documents') : 'cache';
  const own = sanitizeFileName(getSetting('FileSaveDir').value);
  return [
    top,
    own,
    /jpg|png/.test(name) ? 'Images' : '',
    sanitizeFileName(isExport ? name : addTimestamp(name)),
  ].filter(Boolean);
}

export async function showFileError(error: unknown): Promise<undefined> {
  database.logError(`Files: ${error}`);
  await message.alert('An error occurred reading the file.');
}
