import { statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { appModulesOf } from './appModules';

/*
 * To sign in takes longer than many journeys. So before the journeys, each practice user signs in once, and everything
 * on their device is saved. A journey then starts on a new device with a copy of it, as after a restart of the app.
 */

/** `part` is a number for a copy of one of the device's files. */
const savedFileName = (user: string, part: number | string = 'all'): string => `device-${user}-${part}.json`;

/** The saved files are in the folder of the built app, so that the browser can fetch them. */
const savedFilePath = (fileName: string): string => join(process.env.TAVU_BUILD ?? '', fileName);

interface DeviceState {
  /** The keys and values of settings and drafts. */
  texts: [string, string][];
  /** The files of the device, such as its databases. `name` is that of the saved copy. */
  files: { path: string[]; name: string }[];
}

/** A page with the app's address and storage on which the app doesn't run. */
export const PAGE_WITHOUT_APP = '/config.json';

/** Leaves out the settings of the installation, because a journey may have its own. Closes the app. */
export async function saveDeviceState(page: Page, user: string): Promise<void> {
  const appModules = await appModulesOf(page);
  const texts = await appModules.evaluate(({ storage }) =>
    storage.keys().flatMap((key): [string, string][] => (key === 'config' ? [] : [[key, storage.get(key) ?? '']])),
  );
  // Close the databases, because each journey would otherwise have to read their log files first.
  await appModules.evaluate(async ({ sql }) => {
    for (const name of await sql.listFiles()) await (await sql.open(name)).close();
  });
  await page.goto(PAGE_WITHOUT_APP);
  const deviceFiles = await page.evaluate(async () => {
    const files: { path: string[]; data: string }[] = [];
    const toBase64 = (blob: Blob) =>
      new Promise<string>((resolve) => {
        const reader = new FileReader();
        reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '');
        reader.readAsDataURL(blob);
      });
    async function collectFiles(folder: FileSystemDirectoryHandle, folderPath: string[]): Promise<void> {
      for await (const entry of folder.values()) {
        const path = [...folderPath, entry.name];
        // This file only reserves space for times when the device is full.
        if (entry.name === 'reserve') continue;
        if (entry.kind === 'directory') await collectFiles(entry, path);
        else files.push({ path, data: await toBase64(await entry.getFile()) });
      }
    }
    await collectFiles(await navigator.storage.getDirectory(), []);
    return files;
  });
  const files = deviceFiles.map(({ path, data }, index) => {
    const name = savedFileName(user, index);
    writeFileSync(savedFilePath(name), data, 'base64');
    return { path, name };
  });
  writeFileSync(savedFilePath(savedFileName(user)), JSON.stringify({ texts, files } satisfies DeviceState));
}

/** Call this before the app starts. Returns false if no data was saved today. */
export async function restoreDeviceState(page: Page, user: string): Promise<boolean> {
  const stateName = savedFileName(user);
  const savedAt = statSync(savedFilePath(stateName), { throwIfNoEntry: false })?.mtime;
  // On the next day, the app would ask for a new login.
  if (savedAt?.toDateString() !== new Date().toDateString()) return false;
  await page.goto(PAGE_WITHOUT_APP);
  await page.evaluate(async (stateName) => {
    const { texts, files }: DeviceState = await (await fetch(`/${stateName}`)).json();
    const request = indexedDB.open('tavu');
    request.onupgradeneeded = () => {
      for (const storeName of ['texts', 'seal']) request.result.createObjectStore(storeName);
    };
    await new Promise((resolve) => {
      request.onsuccess = resolve;
    });
    const transaction = request.result.transaction('texts', 'readwrite');
    for (const [key, text] of texts) transaction.objectStore('texts').put(text, key);
    const restoreFile = async ({ path, name }: DeviceState['files'][number]) => {
      let folder = await navigator.storage.getDirectory();
      for (const folderName of path.slice(0, -1))
        folder = await folder.getDirectoryHandle(folderName, { create: true });
      const file = await (await folder.getFileHandle(path.at(-1)!, { create: true })).createWritable();
      await file.write(await (await fetch(`/${name}`)).blob());
      await file.close();
    };
    const textsStored = new Promise((resolve) => {
      transaction.oncomplete = resolve;
    });
    await Promise.all([textsStored, ...files.map(restoreFile)]);
    request.result.close();
  }, stateName);
  return true;
}
