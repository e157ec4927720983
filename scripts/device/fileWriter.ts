import { type FilePath, fileAt, openSync } from './fileAt';

/** Writes one file, for browsers that let only a worker do that. */
self.onmessage = async ({ data: { path, content } }: MessageEvent<{ path: FilePath; content: Blob }>) => {
  try {
    const bytes = new Uint8Array(await content.arrayBuffer());
    const file = await openSync(await fileAt(path, true));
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
