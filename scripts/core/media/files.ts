import { withReason } from '#core/sync/requests/askedByUser';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/layers/message';
import { database } from '#database/database';
import { folders, type Path } from '#device/folders';
import { http } from '#device/http';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { bytesOf } from '#values/text/base64';
import { dates } from '#values/time/dates';
import { handOver } from './handOver';
import { showPdf, tellUnreadable } from './viewer/pdfWindow';

interface FilePlace {
  /** To be found by its name: among the documents and unstamped. Other files go to the cache. */
  isExport?: boolean;
  /** With `isExport`: into the private data folder instead of the documents. */
  useDataFolder?: boolean;
}

const COPY_DAYS = 30;

/** Names come from the office too: none may lead out of its folder. */
const cleaned = (name: string): string => name.replace(/[/\\:@]/g, '_').replace(/^\.+$/, '_');
const stamped = (name: string): string => name.replace(/\.[^.]*$/, (ending) => dates.toToken() + ending);

function pathOf(name: string, { isExport, useDataFolder }: FilePlace): Path {
  const top = isExport ? (useDataFolder ? 'data' : 'documents') : 'cache';
  const own = cleaned(getSetting('FileSaveDir').value);
  return [top, own, /jpg|png/.test(name) ? 'Images' : '', cleaned(isExport ? name : stamped(name))].filter(Boolean);
}

async function tellFailure(error: unknown): Promise<undefined> {
  database.logError(`Files: ${error}`);
  await message.alert('An error occurred reading the file.');
}

let isTidy = false;

/** Files on the device, beside the database. */
export const files = {
  /** A photo's second copy, for a month. The photo itself is stored already, so a failure worries nobody. */
  async keepCopy(name: string, data: string): Promise<void> {
    const path = pathOf(name, { isExport: true });
    try {
      await folders.write(path, new Blob([bytesOf(data)]));
      if (isTidy) return;
      isTidy = true;
      await folders.removeOlder(path.slice(0, -1), http.serverTime(Date.now() - COPY_DAYS * 86_400_000));
    } catch (error) {
      database.logError(`Files: ${error}`);
    }
  },

  /** Puts a file where the user finds it with other apps. Answers whether it went; nothing when he has changed his mind. */
  async exportFile(name: string, data: string): Promise<boolean | undefined> {
    try {
      return (await handOver(cleaned(name), new Blob([bytesOf(data)]))) || undefined;
    } catch (error) {
      await tellFailure(error);
      return false;
    }
  },

  /**
   * Hands a text to the user under a stamped name, and keeps a copy where there is room. Answers nothing without a text,
   * or when the user did not take it; rejects when it could not be handed over.
   */
  async saveFile(name: string, text: string | Blob): Promise<{ path: string; name: string } | undefined> {
    if (!text) return undefined;
    const [written, content] = [cleaned(stamped(name)), new Blob([text])];
    // First: a backup is wanted most when the device has no room left.
    if (!(await handOver(written, content))) return undefined;
    await folders.write(['documents', written], content).catch(database.err('Files'));
    return { path: `documents/${written}`, name: written };
  },

  // Offered by name; the app itself has no caller.
  /** Answers the name under which it was written; nothing without data, or after a failure that the user was told. */
  async saveB64File(name: string, data: string, place: FilePlace = {}): Promise<string | undefined> {
    if (!data) return undefined;
    const path = pathOf(name, place);
    try {
      await folders.write(path, new Blob([bytesOf(data)]));
      return path.at(-1);
    } catch (error) {
      return tellFailure(error);
    }
  },
  /** Shows a PDF that was written for export. */
  async openFile(name: string, useDataFolder = false): Promise<void> {
    const content = await folders.read(pathOf(name, { isExport: true, useDataFolder })).catch(tellUnreadable);
    if (content) await showPdf(cleaned(name), content);
  },
  /** Fetches a file from the office into the table `File` and tells the user. Answers whether it came. */
  async syncFile(name: string | undefined): Promise<boolean> {
    if (!name) return false;
    const request = { process: 'getsync', type: 'GetFile', file: name, username: current.user.ccode } as const;
    const answer = await sync.ask(request);
    const hasCome = answer.outcome === 'done';
    if (hasCome) await message.alert('File: %1 downloaded', { params: name });
    else await message.alert(withReason('Error Downloading File. Please Try Again Later.', answer));
    return hasCome;
  },
};
