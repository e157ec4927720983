import { type FilePath, fileAt, openSyncAccessHandle } from './fileAt';

/** This worker writes a single file, for browsers that don't allow it in the page. */
self.onmessage = async ({ data: { path, content } }: MessageEvent<{ path: FilePath; content: Blob }>) => {
  try {
    const bytes = new Uint8Array(await content.arrayBuffer());
    const file = await openSyncAccessHandle(await fileAt(path, true));
    try {
      file.truncate(0);
      file.write(bytes);
      file.flush();
    } finally {
      file.close();
    }
    self.postMessage({});
  } catch (error) {
    const { name, message } = error as Error;
    self.postMessage({ failure: { name, message } });
  }
};
