import { fileURLToPath } from 'node:url';
import { type Connect, type Plugin, runnerImport } from 'vite';

const officePath = fileURLToPath(new URL('./office.ts', import.meta.url));

/** Adds the practice office to the server of the app, so that both have the same address. */
export function practiceOffice(): Plugin {
  // The office is only loaded when a server starts, because builds and tests read the same configuration without using
  // it.
  const addOffice = async (middlewares: Connect.Server) => {
    const { module } = await runnerImport<typeof import('./office')>(officePath);
    middlewares.use(module.createOffice());
  };
  return {
    name: 'practice-office',
    configureServer: (server) => addOffice(server.middlewares),
    configurePreviewServer: (server) => addOffice(server.middlewares),
  };
}
