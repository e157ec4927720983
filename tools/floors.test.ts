import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { expect, test } from 'vitest';
import { imports } from '../package.json';

/** From the ground up. A file imports from its own floor or from below; the folders of one line stand side by side. */
const floors = [
  'scripts/device scripts/values',
  'scripts/libs',
  'scripts/session',
  'scripts/database',
  'scripts/database/records',
  'scripts/core/view',
  'scripts/core/sync scripts/core/user',
  'scripts/core/toolkit',
  'scripts/core/navigation',
  'scripts/core',
  'scripts/core/app',
  'scripts/forms templates',
  'views scripts',
].map((line) => line.split(' '));

/** The innermost folder that the table names counts; what it doesn't name (office, tests) stands above the app. */
function floorOf(path: string): number {
  if (/^(styles|xml)\//.test(path)) return 0;
  for (let folder = path; folder !== '.'; folder = posix.dirname(folder)) {
    const floor = floors.findIndex((folders) => folders.includes(folder));
    if (floor >= 0) return floor;
  }
  return floors.length;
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

test('no import runs upward', () => {
  const upward = files.flatMap((file) =>
    [...readFileSync(file, 'utf8').matchAll(/(?:from |import |import\()'([.#][^']*)'/g)]
      .map(([, name]) => resolve(name!, file))
      .filter((target) => floorOf(target) > floorOf(file))
      .map((target) => `${file} -> ${target}`),
  );
  expect(upward).toEqual([]);
});
