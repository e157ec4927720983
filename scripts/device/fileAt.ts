/** Beside the databases in the app's private file system, and never among them. */
export const ROOT_FOLDER = 'files';

/** Folder names, and last the file's. The file system itself refuses ".." and names with a slash. */
export type FilePath = readonly string[];

export async function folderAt(names: FilePath): Promise<FileSystemDirectoryHandle> {
  let folder = await navigator.storage.getDirectory();
  for (const name of [ROOT_FOLDER, ...names]) folder = await folder.getDirectoryHandle(name, { create: true });
  return folder;
}

export const fileAt = async (path: FilePath, create: boolean): Promise<FileSystemFileHandle> =>
  (await folderAt(path.slice(0, -1))).getFileHandle(path.at(-1) ?? '', { create });

/** Known to workers only, as is the way to it. */
export interface SyncFile {
  getSize(): number;
  truncate(size: number): void;
  write(bytes: Uint8Array, place?: { at: number }): number;
  flush(): void;
  close(): void;
}

export const openSync = (file: FileSystemFileHandle): Promise<SyncFile> =>
  (file as unknown as { createSyncAccessHandle(): Promise<SyncFile> }).createSyncAccessHandle();
