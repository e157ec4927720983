import { addReason } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { folders } from '#device/folders';
import { current } from '#session/current';
import { base64ToBytes } from '#values/text/base64';
import { type FileLocation, pathOf, sanitizeFileName, showFileError } from './filePlaces';
import { showPdf, showUnreadablePdf } from './viewer/pdfDialog';

/** The app doesn't use these functions yet. Keep them and their names. */
export const externalApi = {
  /** Returns the new name of the file, or undefined if there is no data or writing has failed. */
  async saveB64File(name: string, data: string, location: FileLocation = {}): Promise<string | undefined> {
    if (!data) return undefined;
    const path = pathOf(name, location);
    try {
      await folders.write(path, new Blob([base64ToBytes(data)]));
      return path.at(-1);
    } catch (error) {
      return showFileError(error);
    }
  },
  /** Shows a PDF that `saveB64File` has written to the folder for exported files (`isExport`). */
  async openFile(name: string, useDataFolder = false): Promise<void> {
    const content = await folders.read(pathOf(name, { isExport: true, useDataFolder })).catch(showUnreadablePdf);
    if (content) await showPdf(sanitizeFileName(name), content);
  },
  /** Downloads a file from the server into the table `File`. */
  async syncFile(name: string | undefined): Promise<boolean> {
    if (!name) return false;
    const request = { process: 'getsync', type: 'GetFile', file: name, username: current.user.ccode } as const;
    const reply = await sync.sendRequest(request);
    const hasArrived = reply.outcome === 'done';
    if (hasArrived) await message.alert('File: %1 downloaded', { params: name });
    else await message.alert(addReason('Error Downloading File. Please Try Again Later.', reply));
    return hasArrived;
  },
};
