import { message } from '#core/view/layers/message';
import { database } from '#database/database';
import type { Path } from '#device/folders';
import { getSetting } from '#session/codes';
import { dates } from '#values/time/dates';

export interface FilePlace {
  /** To be found by its name: among the documents and unstamped. Other files go to the cache. */
  isExport?: boolean;
  /** With `isExport`: into the private data folder instead of the documents. */
  useDataFolder?: boolean;
}

/** Names come from the office too: none may lead out of its folder. */
export const cleaned = (name: string): string => name.replace(/[/\\:@]/g, '_').replace(/^\.+$/, '_');
export const stamped = (name: string): string => name.replace(/\.[^.]*$/, (ending) => dates.toToken() + ending);
export const unstamped = (name: string): string => name.replace(/\d{15}(?=\.[^.]*$)/, '');

export function pathOf(name: string, { isExport, useDataFolder }: FilePlace): Path {
  const top = isExport ? (useDataFolder ? 'data' : 'documents') : 'cache';
  const own = cleaned(getSetting('FileSaveDir').value);
  return [top, own, /jpg|png/.test(name) ? 'Images' : '', cleaned(isExport ? name : stamped(name))].filter(Boolean);
}

export async function tellFailure(error: unknown): Promise<undefined> {
  database.logError(`Files: ${error}`);
  await message.alert('An error occurred reading the file.');
}
