import { fileAt, type Path } from './fileAt';

/** Known to workers only, as is the way to it. */
interface Writer {
  truncate(size: number): void;
  write(bytes: Uint8Array): number;
  flush(): void;
  close(): void;
}

/** Writes one file, for browsers that let only a worker do that. */
self.onmessage = async ({ data: { path, content } }: MessageEvent<{ path: Path; content: Blob }>) => {
  try {
    const bytes = new Uint8Array(await content.arrayBuffer());
    const found = (await fileAt(path, true)) as unknown as { createSyncAccessHandle(): Promise<Writer> };
    const file = await found.createSyncAccessHandle();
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
