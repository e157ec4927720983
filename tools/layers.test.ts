/*
 * Checks the structure of the app by reading its TypeScript sources as text, without compiling
 * them. While the module loads, it lists the files and turns their imports of relative or "#"
 * paths into links from file to target; imports of packages are left out. Most tests filter these
 * shared links: for a higher layer, for cycles, and for targets that an allow list doesn't name.
 * The last one searches the texts themselves. The tests expect empty lists, so that a failure
 * prints the offenders.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { expect, test } from 'vitest';
import { imports } from '../package.json';

/** The layers of the app, from the lowest to the highest. Folders on the same line belong to the same layer. */
const layers = [
  'scripts/device scripts/values',
  'scripts/libs',
  'scripts/session',
  'scripts/database',
  'scripts/database/records',
  'scripts/core/view',
  'scripts/core/sync/wire',
  'scripts/core/sync/run',
  'scripts/core/sync/receiving',
  'scripts/core/sync/merging',
  'scripts/core/sync/sending',
  'scripts/core/sync/engine',
  'scripts/core/sync/requests',
  'scripts/core/sync scripts/core/user',
  'scripts/core/toolkit',
  'scripts/core/navigation',
  'scripts/core',
  'scripts/core/app',
  'scripts/forms templates',
  'views scripts',
].map((line) => line.split(' '));

/** The innermost folder that is listed counts. Folders that aren't listed, such as `office`, are above all layers. */
function layerOf(path: string): number {
  // Style sheets and XML files count as the lowest layer, so that any file may import them.
  if (/^(styles|xml)\//.test(path)) return 0;
  // Walks from the path towards the root, so that the innermost folder wins:
  // "scripts/core/sync/wire/send" stops at "scripts/core/sync/wire" (6) before it reaches
  // "scripts/core/sync" (13). The path must be relative, because only then does `dirname` end at
  // ".".
  for (let folder = path; folder !== '.'; folder = posix.dirname(folder)) {
    const layer = layers.findIndex((folders) => folders.includes(folder));
    if (layer >= 0) return layer;
  }
  // One more than the last index, so that a listed file can't import from an unlisted folder.
  return layers.length;
}

/** `name` is a relative path, or begins with a short name such as "#session". */
function resolveImport(name: string, importingFile: string): string {
  if (name.startsWith('.')) return posix.join(posix.dirname(importingFile), name);
  const [shortName, ...rest] = name.split('/');
  return posix.normalize((imports as Record<string, string>)[`${shortName}/*`]!.replace('*', rest.join('/')));
}

/**
 * The paths are relative to the working directory, which must be the project's root. They get
 * forward slashes on Windows, too, because they are compared with the tables as text.
 */
const files = ['scripts', 'templates', 'views'].flatMap((root) =>
  readdirSync(root, { recursive: true, encoding: 'utf8' })
    .map((file) => posix.join(root, file.replaceAll('\\', '/')))
    .filter((file) => /(?<!\.test|\.fixture)\.ts$/.test(file)),
);

/** `target` is the imported file without its extension. */
const importLinks = files.flatMap((file) =>
  [...readFileSync(file, 'utf8').matchAll(/(?:from |import |import\()'([.#][^']*)'/g)].map(([, name]) => ({
    file,
    target: resolveImport(name!, file).replace(/\.ts$/, ''),
  })),
);

type ImportLink = (typeof importLinks)[number];

const describeLink = ({ file, target }: ImportLink): string => `${file} -> ${target}`;

// Imports within the same layer pass, also between folders that share a line.
test('no file imports from a higher layer', () => {
  expect(importLinks.filter(({ file, target }) => layerOf(target) > layerOf(file)).map(describeLink)).toEqual([]);
});

/** Returns texts such as "a.ts -> b.ts -> a.ts". */
function findImportCycles(): string[] {
  const cycles: string[] = [];
  // Files whose links have all been followed. Entering them again could find no first cycle, so
  // the result may leave out some cycles that share files, but it is empty only if there are none.
  const visitedFiles = new Set<string>();
  const visit = (file: string, importingFiles: string[]): void => {
    // Cuts off the way that led to the cycle: arriving at a.ts through x.ts, a.ts and b.ts gives
    // "a.ts -> b.ts -> a.ts".
    if (importingFiles.includes(file))
      cycles.push([...importingFiles.slice(importingFiles.indexOf(file)), file].join(' -> '));
    // Without the first condition, a cycle would recurse without end.
    if (importingFiles.includes(file) || visitedFiles.has(file)) return;
    // The targets have lost their extension, which is added again to match `file`. A style sheet
    // becomes "reading.css.ts", which has no links, so the search ends there.
    for (const link of importLinks) if (link.file === file) visit(`${link.target}.ts`, [...importingFiles, file]);
    visitedFiles.add(file);
  };
  for (const file of files) visit(file, []);
  return cycles;
}

test('files do not import each other in a cycle, not even for types', () => {
  expect(findImportCycles()).toEqual([]);
});

/** What many subjects need doesn't belong here, but into a lower layer. */
const sharedFiles = [
  'scripts/forms/account/accountRows',
  'scripts/forms/inventory/places/destColour',
  'scripts/forms/inventory/totals/sums',
  'scripts/forms/materials/materialRows',
  'scripts/forms/reports/print/serverReport',
  'scripts/forms/timesheet/lines',
  'scripts/forms/timesheet/timesheetList',
  'scripts/forms/tools/backup/exportBackup',
  'scripts/forms/tools/backup/importBackup',
  'scripts/forms/warehouse/editing/objectFields',
  'scripts/forms/warehouse/records/objectEdits',
  'scripts/forms/warehouse/records/objectRecords',
  'scripts/forms/warehouse/records/objectRequests',
  'templates/diary/addressListLookupTemplate',
  'templates/diary/diaryListTemplate',
  'templates/reports/reportJobTemplate',
  'templates/summary/detailsAddressTemplate',
  'templates/timesheet/timesheetListTemplate',
  'templates/warehouse/objectTemplate',
];

/** Also expects that each allowed file is still needed. */
function expectOnlyAllowedFiles(links: readonly ImportLink[], allowedFiles: readonly string[]): void {
  expect(links.filter(({ target }) => !allowedFiles.includes(target)).map(describeLink)).toEqual([]);
  // An entry that no link uses any more fails here and has to be removed from the list.
  expect(allowedFiles.filter((allowedFile) => !links.some(({ target }) => target === allowedFile))).toEqual([]);
}

/**
 * The same folder name below `scripts/forms` and `templates` is one subject. A file directly in
 * either, or in `views`, has none, and the test below skips its links.
 */
const subjectOf = (path: string) => /^(?:scripts\/forms|templates)\/(\w+)\//.exec(path)?.[1];

test('a subject imports only shared files of other subjects, and each shared file is needed by another subject', () => {
  const linksBetweenSubjects = importLinks.filter(({ file, target }) => {
    const importingSubject = subjectOf(file);
    const importedSubject = subjectOf(target);
    return importingSubject && importedSubject && importingSubject !== importedSubject;
  });
  expectOnlyAllowedFiles(linksBetweenSubjects, sharedFiles);
});

/** Most callers only need `sync`. */
const sharedSyncFiles = [
  'scripts/core/sync/engine/queue',
  'scripts/core/sync/engine/refusals',
  'scripts/core/sync/receiving/deletedJobs',
  'scripts/core/sync/receiving/keys',
  'scripts/core/sync/receiving/syncTokens',
  'scripts/core/sync/requests/oneJob',
  'scripts/core/sync/requests/sendBeforeSignOut',
  'scripts/core/sync/requests/sendDirectly',
  'scripts/core/sync/requests/sendRequest',
  'scripts/core/sync/requests/syncDialogs',
  'scripts/core/sync/requests/timers',
  'scripts/core/sync/run/kinds',
  'scripts/core/sync/run/run',
  'scripts/core/sync/run/syncResult',
  'scripts/core/sync/sending/heldFiles',
  'scripts/core/sync/sending/parts',
  'scripts/core/sync/sending/pausedChanges',
  'scripts/core/sync/sending/runOperations',
  'scripts/core/sync/sending/typedJobs',
  'scripts/core/sync/sync',
  'scripts/core/sync/wire/connection',
  'scripts/core/sync/wire/reply',
  'scripts/core/sync/wire/replyStatus',
  'scripts/core/sync/wire/request',
  'scripts/core/sync/wire/send',
  'scripts/core/sync/wire/web',
];

test('the rest of the app imports only shared files of the synchronisation, and each of them is needed', () => {
  const isSync = (path: string) => path.startsWith('scripts/core/sync/');
  // Files within the synchronisation may import each other freely; for them, only the layers and
  // the ban on cycles count.
  expectOnlyAllowedFiles(
    importLinks.filter(({ file, target }) => isSync(target) && !isSync(file)),
    sharedSyncFiles,
  );
});

test('no object or list literal is spread into another one, because it could be written there directly', () => {
  // Lists that are spread after `.map` are removed from the text first, because their items are
  // computed: `...['a', 'b'].map(f)` passes, but `...['a', 'b']` is reported.
  expect(
    files.filter((file) =>
      /\.\.\.\{ ?\w|\.\.\.\(?\['/.test(readFileSync(file, 'utf8').replace(/\.\.\.\[.*\]\.map/g, '')),
    ),
  ).toEqual([]);
});
