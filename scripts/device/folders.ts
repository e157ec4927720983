import { type FilePath, fileAt, folderAt, ROOT_FOLDER } from './fileAt';

export type { FilePath } from './fileAt';

/** Safari before version 26 doesn't allow writing in the page itself. */
function writeInWorker(path: FilePath, content: Blob): Promise<void> {
  const worker = new Worker(new URL('./fileWriter.ts', import.meta.url), { type: 'module', name: 'files' });
  const writing = new Promise<void>((resolve, reject) => {
    worker.onmessage = ({ data: { failure } }: MessageEvent<{ failure?: { name: string; message: string } }>) => {
      if (failure) reject(Object.assign(new Error(failure.message), failure));
      else resolve();
    };
    worker.onerror = ({ message }) => reject(new Error(message));
  });
  worker.postMessage({ path, content });
  return writing.finally(() => worker.terminate());
}

/** An app on the home screen of an iPhone can't download files, so it has to share them. */
const hasDownloads = (): boolean => !(navigator as Navigator & { standalone?: boolean }).standalone;

async function share(file: File): Promise<boolean> {
  try {
    await navigator.share({ files: [file] });
    return true;
  } catch (error) {
    const isCancelled = (error as Error).name === 'AbortError';
    if (isCancelled) return false;
    throw error;
  }
}

/** The app's own folders on the device, which the user can't open. `downloadOrShare` gives a file to the user. */
export const folders = {
  /** If possible, the old content stays until the new one is complete. */
  async write(path: FilePath, content: Blob): Promise<void> {
    const file = await fileAt(path, true);
    if (!('createWritable' in file)) return writeInWorker(path, content);
    await content.stream().pipeTo(await file.createWritable());
  },

  read: async (path: FilePath): Promise<Blob> => (await fileAt(path, false)).getFile(),

  async remove(path: FilePath, shouldRemove: (file: File) => boolean): Promise<void> {
    const folder = await folderAt(path);
    for await (const entry of folder.values()) {
      if (entry.kind === 'file' && shouldRemove(await entry.getFile())) await folder.removeEntry(entry.name);
    }
  },

  /** Deletes all files of the app, but not its databases. */
  async clear(): Promise<void> {
    const privateFileSystem = await globalThis.navigator?.storage?.getDirectory();
    // Ignore the error if no file was ever written, because the folder doesn't exist then.
    await privateFileSystem?.removeEntry(ROOT_FOLDER, { recursive: true }).catch(() => {});
  },

  /**
   * Returns false if the user closes the share sheet of the phone. Rejects with a `NotAllowedError` if the phone needs
   * another tap before it opens the sheet.
   *
   * The type of the file is always "octet-stream". Otherwise a browser could run a file with HTML as a page of the app.
   */
  async downloadOrShare(name: string, content: Blob): Promise<boolean> {
    const file = new File([content], name, { type: 'application/octet-stream' });
    if (!hasDownloads()) return share(file);
    const href = URL.createObjectURL(file);
    Object.assign(document.createElement('a'), { href, download: name }).click();
    setTimeout(() => URL.revokeObjectURL(href), 60_000);
    return true;
  },
};
