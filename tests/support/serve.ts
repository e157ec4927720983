import { readFile } from 'node:fs/promises';
import { type Plugin, preview } from 'vite';
import { batchedWritesScript } from './batchedWrites';

/** Sends the files uncompressed, because each journey loads the whole app, and to compress it again takes longer. */
const uncompressedFiles: Plugin = {
  name: 'unpacked',
  configurePreviewServer({ middlewares }) {
    middlewares.use((request, _, next) => {
      delete request.headers['accept-encoding'];
      next();
    });
  },
};

/** At `addressWithRealFiles`, the workers stay as they are. */
const fastDatabaseFiles: Plugin = {
  name: 'quick files',
  configurePreviewServer({ middlewares, config }) {
    middlewares.use(async ({ url = '', headers }, response, next) => {
      if (headers['sec-fetch-dest'] !== 'worker' || !headers.host?.startsWith('localhost')) return next();
      const script = await readFile(config.build.outDir + url, 'utf8');
      response.setHeader('Content-Type', 'text/javascript').end(batchedWritesScript + script);
    });
  },
};

/** Each server has a practice office of its own. */
export async function serve(): Promise<{ address: string; close(): Promise<void> }> {
  const server = await preview({
    mode: 'test',
    build: { outDir: process.env.TAVU_BUILD },
    plugins: [uncompressedFiles, fastDatabaseFiles],
    preview: { port: 0, host: '127.0.0.1', strictPort: false },
    logLevel: 'error',
  });
  // Keep idle connections open. Otherwise, on a busy machine, the browser may use one just when the server closes it.
  Object.assign(server.httpServer, { keepAliveTimeout: 0 });
  const { port } = server.httpServer.address() as { port: number };
  return { address: `http://localhost:${port}`, close: () => server.close() };
}
