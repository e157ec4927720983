const files = import.meta.glob<Record<string, unknown>>(
  [
    '../../scripts/{core,database,forms,libs,session,values}/**/*.ts',
    '!../../scripts/**/*.{test,fixture}.ts',
    '!../../scripts/core/sync/wire/worker.ts',
    '!../../scripts/core/pdf/engine/**',
  ],
  { eager: true },
);

const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1, -'.ts'.length);

/** The app's modules under the names that the code knows them by; of two with one name, the session's is the whole one. */
export const modules = Object.fromEntries(
  Object.entries(files)
    .reverse()
    .map(([path, exported]) => [nameOf(path), exported[nameOf(path)]])
    .filter(([, module]) => module),
);
