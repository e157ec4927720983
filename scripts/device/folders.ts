/** Beside the databases in the app's private file system, and never among them. */
const ROOT = 'files';

/** Folder names, and last the file's. The file system itself refuses ".." and names with a slash. */
export type Path = readonly string[];

async function folderAt(names: Path): Promise<FileSystemDirectoryHandle> {
  let folder = await navigator.storage.getDirectory();
  for (const name of [ROOT, ...names]) folder = await folder.getDirectoryHandle(name, { create: true });
  return folder;
}

const fileAt = async (path: Path, create: boolean): Promise<FileSystemFileHandle> =>
  (await folderAt(path.slice(0, -1))).getFileHandle(path.at(-1) ?? '', { create });

/** The app's own folders on the device, and the way out of them to the user's. */
export const folders = {
  /** The file holds its old content until all of the new one is written. */
  async write(path: Path, content: Blob): Promise<void> {
    await content.stream().pipeTo(await (await fileAt(path, true)).createWritable());
  },

  read: async (path: Path, { create = false } = {}): Promise<Blob> => (await fileAt(path, create)).getFile(),

  /** Nobody else can tidy up here: the user has no way into these folders. */
  async removeOlder(path: Path, than: Date): Promise<void> {
    const folder = await folderAt(path);
    for await (const entry of folder.values()) {
      if (entry.kind === 'file' && (await entry.getFile()).lastModified < +than) await folder.removeEntry(entry.name);
    }
  },

  async clear(): Promise<void> {
    const top = await globalThis.navigator?.storage?.getDirectory();
    // There is no such folder before the first file.
    await top?.removeEntry(ROOT, { recursive: true }).catch(() => {});
  },

  /** Puts a file among the user's downloads. As mere bytes: whatever it holds, no browser runs it as our page. */
  handOver(name: string, content: Blob): void {
    const href = URL.createObjectURL(new Blob([content], { type: 'application/octet-stream' }));
    Object.assign(document.createElement('a'), { href, download: name }).click();
    setTimeout(() => URL.revokeObjectURL(href), 60_000);
  },
};
