import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { FilePath } from '#device/folders';
import { getSetting } from '#session/codes';
import { plainDates } from '#values/time/dates';

export interface FileLocation {
  /** Writes the file to the documents under its own name, instead of to the cache with a timestamp in the name. */
  isExport?: boolean;
  /** With `isExport`: writes the file to the app's data folder instead of the documents. */
  useDataFolder?: boolean;
}

/** Replaces the characters that could lead to another folder, because the office may have given the name. */
export const sanitizeFileName = (name: string): string => name.replace(/[/\\:@]/g, '_').replace(/^\.+$/, '_');

/** Puts the time in front of the ending, as 15 digits: "backup.json" becomes "backup250131141500123.json". */
export const addTimestamp = (name: string): string =>
  name.replace(/\.[^.]*$/, (ending) => plainDates.toToken() + ending);
export const removeTimestamp = (name: string): string => name.replace(/\d{15}(?=\.[^.]*$)/, '');

export function pathOf(name: string, { isExport, useDataFolder }: FileLocation): FilePath {
  const exportFolder = useDataFolder ? 'data' : 'documents';
  const officeFolder = sanitizeFileName(getSetting('FileSaveDir').value);
  return [
    isExport ? exportFolder : 'cache',
    officeFolder,
    /jpg|png/.test(name) ? 'Images' : '',
    // In the cache, a timestamp keeps files with the same name apart.
    sanitizeFileName(isExport ? name : addTimestamp(name)),
  ].filter(Boolean);
}

export async function showFileError(error: unknown): Promise<undefined> {
  database.logError(`Files: ${error}`);
  await message.alert('An error occurred reading the file.');
}
