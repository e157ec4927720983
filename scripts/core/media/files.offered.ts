import { withReason } from '#core/sync/requests/askedByUser';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/layers/message';
import { folders } from '#device/folders';
import { current } from '#session/current';
import { bytesOf } from '#values/text/base64';
import { cleaned, type FilePlace, pathOf, tellFailure } from './filePlaces';
import { showPdf, tellUnreadable } from './viewer/pdfWindow';

/** Offered by name; the app itself has no caller. */
export const offered = {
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
