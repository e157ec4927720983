import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { expect, test } from 'vitest';
import { imports } from '../package.json';

/** From the ground up. A file imports from its own floor or from below; the folders of one line stand side by side. */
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

/** The innermost folder that the table names counts; what it doesn't name (office, tests) stands above the app. */
function layerOf(path: string): number {
  if (/^(styles|xml)\//.test(path)) return 0;
  for (let folder = path; folder !== '.'; folder = posix.dirname(folder)) {
    const floor = layers.findIndex((folders) => folders.includes(folder));
    if (floor >= 0) return floor;
  }
  return layers.length;
}

function resolve(name: string, from: string): string {
  if (name.startsWith('.')) return posix.join(posix.dirname(from), name);
  const [alias, ...rest] = name.split('/');
  return posix.normalize((imports as Record<string, string>)[`${alias}/*`]!.replace('*', rest.join('/')));
}

const files = ['scripts', 'templates', 'views'].flatMap((root) =>
  readdirSync(root, { recursive: true, encoding: 'utf8' })
    .map((file) => posix.join(root, file.replaceAll('\\', '/')))
    .filter((file) => /(?<!\.test|\.fixture)\.ts$/.test(file)),
);

const importLinks = files.flatMap((file) =>
  [...readFileSync(file, 'utf8').matchAll(/(?:from |import |import\()'([.#][^']*)'/g)].map(([, name]) => ({
    file,
    target: resolve(name!, file).replace(/\.ts$/, ''),
  })),
);

const describeLink = ({ file, target }: (typeof importLinks)[number]): string => `${file} -> ${target}`;

test('no import runs upward', () => {
  expect(importLinks.filter(({ file, target }) => layerOf(target) > layerOf(file)).map(describeLink)).toEqual([]);
});

/** Each circle as the way round it. */
function findImportCycles(): string[] {
  const found: string[] = [];
  const done = new Set<string>();
  const walk = (from: string, way: string[]): void => {
    if (way.includes(from)) found.push([...way.slice(way.indexOf(from)), from].join(' -> '));
    if (way.includes(from) || done.has(from)) return;
    for (const { file, target } of importLinks) if (file === from) walk(`${target}.ts`, [...way, from]);
    done.add(from);
  };
  for (const file of files) walk(file, []);
  return found;
}

test('no import runs in a circle, not even that of a type', () => {
  expect(findImportCycles()).toEqual([]);
});

/** All that a subject offers to the others. What many of them need belongs a floor down instead. */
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

const subjectOf = (path: string) => /^(?:scripts\/forms|templates)\/(\w+)\//.exec(path)?.[1];

test('a subject uses of another only what that one offers, and nothing is offered in vain', () => {
  const across = importLinks.filter(({ file, target }) => {
    const [user, owner] = [subjectOf(file), subjectOf(target)];
    return user && owner && user !== owner;
  });
  expect(across.filter(({ target }) => !sharedFiles.includes(target)).map(describeLink)).toEqual([]);
  expect(sharedFiles.filter((offer) => !across.some(({ target }) => target === offer))).toEqual([]);
});

test('a literal is not spread into another: a reader would look for the override that is not there', () => {
  expect(
    files.filter((file) =>
      /\.\.\.\{ ?\w|\.\.\.\(?\['/.test(readFileSync(file, 'utf8').replace(/\.\.\.\[.*\]\.map/g, '')),
    ),
  ).toEqual([]);
});
