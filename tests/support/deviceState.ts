import { statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { appModulesOf } from './appModules';

/*
 * Signing in takes longer than many journeys. It is done once for each user; from then on a journey begins on a new
 * device that holds what that one held, as after a restart in the middle of the day.
 */

/** Stands beside the app, which is served with it; `number` names one of the device's own files. */
const nameOf = (user: string, number: number | string = 'all'): string => `device-${user}-${number}.json`;
const fileOf = (name: string): string => join(process.env.TAVU_BUILD ?? '', name);

interface Kept {
  texts: [string, string][];
  files: { path: string[]; name: string }[];
}

/** Belongs to the app's origin, but doesn't start the app. */
export const PAGE_WITHOUT_APP = '/config.json';

/** Keeps what the device of a signed-in user holds, but for the installation's settings: a journey may have its own. It leaves the app. */
export async function saveDeviceState(page: Page, user: string): Promise<void> {
  const tavu = await appModulesOf(page);
  const texts = await tavu.evaluate(({ storage }) =>
    storage.keys().flatMap((key): [string, string][] => (key === 'config' ? [] : [[key, storage.get(key) ?? '']])),
  );
  // Else each journey would begin by reading through the databases' logs.
  await tavu.evaluate(async ({ sql }) => {
    for (const name of await sql.listFiles()) await (await sql.open(name)).close();
  });
  await page.goto(PAGE_WITHOUT_APP);
  const files = await page.evaluate(async () => {
    const found: { path: string[]; data: string }[] = [];
    const encode = (blob: Blob) =>
      new Promise<string>((resolve) => {
        const reader = new FileReader();
        reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '');
        reader.readAsDataURL(blob);
      });
    async function walk(folder: FileSystemDirectoryHandle, path: string[]): Promise<void> {
      for await (const entry of folder.values()) {
        const own = [...path, entry.name];
        // Only takes up room.
        if (entry.name === 'reserve') continue;
        if (entry.kind === 'directory') await walk(entry, own);
        else found.push({ path: own, data: await encode(await entry.getFile()) });
      }
    }
    await walk(await navigator.storage.getDirectory(), []);
    return found;
  });
  const kept = files.map(({ path, data }, number) => {
    const name = nameOf(user, number);
    writeFileSync(fileOf(name), data, 'base64');
    return { path, name };
  });
  writeFileSync(fileOf(nameOf(user)), JSON.stringify({ texts, files: kept } satisfies Kept));
}

/** Fills a new device, before the app starts on it. Answers whether there was anything to fill it with. */
export async function restoreDeviceState(page: Page, user: string): Promise<boolean> {
  // A new day asks for a new login.
  const device = nameOf(user);
  const made = statSync(fileOf(device), { throwIfNoEntry: false })?.mtime;
  if (made?.toDateString() !== new Date().toDateString()) return false;
  await page.goto(PAGE_WITHOUT_APP);
  await page.evaluate(async (device) => {
    const { texts, files }: Kept = await (await fetch(`/${device}`)).json();
    const request = indexedDB.open('tavu');
    request.onupgradeneeded = () => {
      for (const name of ['texts', 'seal']) request.result.createObjectStore(name);
    };
    await new Promise((resolve) => {
      request.onsuccess = resolve;
    });
    const change = request.result.transaction('texts', 'readwrite');
    for (const [key, text] of texts) change.objectStore('texts').put(text, key);
    const write = async ({ path, name }: Kept['files'][number]) => {
      let folder = await navigator.storage.getDirectory();
      for (const name of path.slice(0, -1)) folder = await folder.getDirectoryHandle(name, { create: true });
      const file = await (await folder.getFileHandle(path.at(-1)!, { create: true })).createWritable();
      await file.write(await (await fetch(`/${name}`)).blob());
      await file.close();
    };
    const stored = new Promise((resolve) => {
      change.oncomplete = resolve;
    });
    await Promise.all([stored, ...files.map(write)]);
    request.result.close();
  }, device);
  return true;
}
