const files = import.meta.glob<Record<string, unknown>>(
  [
    '../../scripts/{core,database,forms,libs,session,values}/**/*.ts',
    '!../../scripts/**/*.{test,fixture}.ts',
    '!../../scripts/core/sync/wire/worker.ts',
    '!../../scripts/core/pdf/engine/**',
  ],
  { eager: true },
);

/** For example "sync" for "scripts/core/sync/sync.ts". */
const moduleName = (path: string): string => path.slice(path.lastIndexOf('/') + 1, -'.ts'.length);

/**
 * The main object of each of the app's modules, by its name: `modules.sync` is what `sync.ts` exports as `sync`. There
 * are two modules `diary`. The list is reversed so that the one for the table wins, not the section of a report.
 */
export const modules = Object.fromEntries(
  Object.entries(files)
    .reverse()
    .map(([path, exported]) => [moduleName(path), exported[moduleName(path)]])
    .filter(([, module]) => module),
);
