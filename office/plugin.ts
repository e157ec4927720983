import { fileURLToPath } from 'node:url';
import { type Connect, type Plugin, runnerImport } from 'vite';

const office = fileURLToPath(new URL('./office.ts', import.meta.url));

/** Serves the practice office beside the app, so that both share one address. */
export function practiceOffice(): Plugin {
  // Loaded only where it is served: builds and tests read the same configuration and have no use for it.
  const serve = async (middlewares: Connect.Server) => {
    const { module } = await runnerImport<typeof import('./office')>(office);
    middlewares.use(module.createOffice());
  };
  return {
    name: 'practice-office',
    configureServer: (server) => serve(server.middlewares),
    configurePreviewServer: (server) => serve(server.middlewares),
  };
}
