import { readFile } from 'node:fs/promises';
import { type Plugin, preview } from 'vite';
import { batchedWritesScript } from './batchedWrites';

/** Packing the whole app anew for each journey takes longer than handing it over as it is. */
const unpacked: Plugin = {
  name: 'unpacked',
  configurePreviewServer({ middlewares }) {
    middlewares.use((request, _, next) => {
      delete request.headers['accept-encoding'];
      next();
    });
  },
};

/** At the address `withPlainFiles` they are written as on a phone. */
const quickFiles: Plugin = {
  name: 'quick files',
  configurePreviewServer({ middlewares, config }) {
    middlewares.use(async ({ url = '', headers }, response, next) => {
      if (headers['sec-fetch-dest'] !== 'worker' || !headers.host?.startsWith('localhost')) return next();
      const script = await readFile(config.build.outDir + url, 'utf8');
      response.setHeader('Content-Type', 'text/javascript').end(batchedWritesScript + script);
    });
  },
};

/** Serves the app with a practice office of its own, on a free port. */
export async function serve(): Promise<{ address: string; close(): Promise<void> }> {
  const server = await preview({
    mode: 'test',
    build: { outDir: process.env.TAVU_BUILD },
    plugins: [unpacked, quickFiles],
    preview: { port: 0, host: '127.0.0.1', strictPort: false },
    logLevel: 'error',
  });
  // A busy machine may take up a connection again just as the server ends it for having been idle.
  Object.assign(server.httpServer, { keepAliveTimeout: 0 });
  const { port } = server.httpServer.address() as { port: number };
  return { address: `http://localhost:${port}`, close: () => server.close() };
}
