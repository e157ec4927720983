import { type FilePath, fileAt, folderAt, ROOT_FOLDER } from './fileAt';

export type { FilePath } from './fileAt';

/** Safari before 26 has no other way. */
function writeInWorker(path: FilePath, content: Blob): Promise<void> {
  const writer = new Worker(new URL('./fileWriter.ts', import.meta.url), { type: 'module', name: 'files' });
  const written = new Promise<void>((resolve, reject) => {
    writer.onmessage = ({ data: { failure } }: MessageEvent<{ failure?: { name: string; message: string } }>) => {
      if (failure) reject(Object.assign(new Error(failure.message), failure));
      else resolve();
    };
    writer.onerror = ({ message }) => reject(new Error(message));
  });
  writer.postMessage({ path, content });
  return written.finally(() => writer.terminate());
}

/** Apps on the home screen of an iPhone have no downloads: there the share sheet is the only way out. */
const hasDownloads = (): boolean => !(navigator as Navigator & { standalone?: boolean }).standalone;

async function share(file: File): Promise<boolean> {
  try {
    await navigator.share({ files: [file] });
    return true;
  } catch (error) {
    // The user has closed the sheet.
    if ((error as Error).name === 'AbortError') return false;
    throw error;
  }
}

/** The app's own folders on the device, and the way out of them to the user's. */
export const folders = {
  /** Where the browser can, the file holds its old content until all of the new one is written. */
  async write(path: FilePath, content: Blob): Promise<void> {
    const file = await fileAt(path, true);
    if (!('createWritable' in file)) return writeInWorker(path, content);
    await content.stream().pipeTo(await file.createWritable());
  },

  read: async (path: FilePath): Promise<Blob> => (await fileAt(path, false)).getFile(),

  /** Nobody else can tidy up here: the user has no way into these folders. */
  async remove(path: FilePath, isDue: (file: File) => boolean): Promise<void> {
    const folder = await folderAt(path);
    for await (const entry of folder.values()) {
      if (entry.kind === 'file' && isDue(await entry.getFile())) await folder.removeEntry(entry.name);
    }
  },

  async clear(): Promise<void> {
    const top = await globalThis.navigator?.storage?.getDirectory();
    // There is no such folder before the first file.
    await top?.removeEntry(ROOT_FOLDER, { recursive: true }).catch(() => {});
  },

  /**
   * Hands a file to the user: among his downloads, or where he sends it. Answers whether it went. As mere bytes: whatever
   * it holds, no browser runs it as our page. Rejects with a `NotAllowedError` when a share sheet needs another tap first.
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
