/** The folder for files in the app's private file system. The databases are beside it, and never in it. */
export const ROOT_FOLDER = 'files';

/** The names of the folders, and at the end that of the file. The browser refuses "..", and names with a slash. */
export type FilePath = readonly string[];

/** Creates the folder if it doesn't exist. */
export async function folderAt(names: FilePath): Promise<FileSystemDirectoryHandle> {
  let folder = await navigator.storage.getDirectory();
  for (const name of [ROOT_FOLDER, ...names]) folder = await folder.getDirectoryHandle(name, { create: true });
  return folder;
}

export const fileAt = async (path: FilePath, create: boolean): Promise<FileSystemFileHandle> =>
  (await folderAt(path.slice(0, -1))).getFileHandle(path.at(-1) ?? '', { create });

/** A file that is read and written without promises. Browsers only have this in workers, so its type is missing. */
export interface SyncAccessHandle {
  getSize(): number;
  truncate(size: number): void;
  write(bytes: Uint8Array, place?: { at: number }): number;
  flush(): void;
  close(): void;
}

export const openSyncAccessHandle = (file: FileSystemFileHandle): Promise<SyncAccessHandle> =>
  (file as unknown as { createSyncAccessHandle(): Promise<SyncAccessHandle> }).createSyncAccessHandle();
