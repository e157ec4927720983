import type { Page } from '@playwright/test';
import {
  expect,
  identify,
  modules,
  noteOnJob,
  send,
  signIn,
  signOut,
  startWork,
  test,
  todaysWork,
  unsentMark,
} from './phone';

const HOUR = 3_600_000;

/** Everything in the browser's own stores that can be read as text. */
const keptTexts = (page: Page): Promise<Record<string, unknown>> =>
  page.evaluate(async () => {
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const kept: Record<string, unknown> = { ...localStorage, ...sessionStorage, cookies: document.cookie };
    for (const { name = '' } of await indexedDB.databases()) {
      const database = await answer(indexedDB.open(name));
      for (const table of database.objectStoreNames) {
        const store = database.transaction(table).objectStore(table);
        const [keys, values] = await Promise.all([answer(store.getAllKeys()), answer(store.getAll())]);
        keys.forEach((key, place) => {
          kept[String(key)] = values[place];
        });
      }
      database.close();
    }
    return kept;
  });

test('a new phone comes to its first working day, and shows how far it is', async ({ page, office }) => {
  await office.misbehave({ type: 'CodeSync', slow: 700 });
  await page.goto('/');
  await signIn(page, 'js');
  await expect(page.getByRole('progressbar')).toBeVisible();
  await expect(page.getByRole('listitem').filter({ hasText: 'Receiving the codes' })).toContainText('Started');
  await expect(todaysWork(page)).toBeVisible({ timeout: 30_000 });

  await page.context().setOffline(true);
  const [job] = await page.evaluate((tavu) => tavu.removal.getByRp('R10234'), await modules(page));
  expect(job).toMatchObject({ rlast: 'Hartmann' });

  const kept = await keptTexts(page);
  expect(kept).toHaveProperty('user-JS');
  expect(JSON.stringify(kept)).not.toContain('practice');
  // Whoever copies the texts must not get the key along with the locked password.
  expect(typeof kept.installationKey).toBe('object');
});

test('the setup wizard leads to the first working day too', async ({ page }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Setup Wizard' }).click();
  await page.getByRole('button', { name: "Let's Go" }).click();
  await identify(page, 'KB', 'practice');
  await page.getByRole('button', { name: 'Start Sync' }).click();
  await page.getByRole('button', { name: 'Login' }).click({ timeout: 30_000 });
  await page.getByRole('button', { name: 'Start using Tavu' }).click({ timeout: 30_000 });
  await expect(todaysWork(page)).toBeVisible();
});

test('who may not come in hears why, and nobody else is touched', async ({ page, office }) => {
  const databases = async () => page.evaluate(({ sql }) => sql.names(), await modules(page));
  await startWork(page);
  const before = await databases();
  await office.misbehave({ down: true, times: 99 });
  await noteOnJob(page, 'R10234', 'Mind the cat');
  await signOut(page);
  await office.misbehave({});

  const refusals = [
    ['JS', 'wrong', {}, 'The username or password is incorrect.'],
    ['ZZ', 'practice', {}, 'Your office has nobody called "ZZ".'],
    ['KB', 'practice', { down: true }, 'Your database is not responding.'],
    ['KB', 'practice', { page: true }, 'Your database is not responding.'],
    ['JS', 'wrong', { down: true }, 'The username or password is incorrect.'],
  ] as const;
  for (const [user, password, mischief, words] of refusals) {
    // The browser asks once more by itself when a connection breaks.
    await office.misbehave({ ...mischief, type: 'validateuser', times: 9 });
    await signIn(page, user, password);
    await expect(page.getByRole('alert')).toContainText(words);
    await office.misbehave({});
  }
  await page.context().setOffline(true);
  await signIn(page, 'KB');
  await expect(page.getByRole('alert')).toContainText(
    "You must connect to the internet to perform a user's first login.",
  );
  expect(await databases()).toEqual(before);

  await signIn(page);
  await expect(todaysWork(page)).toBeVisible();
  await expect(unsentMark(page)).toBeVisible();
});

test('two people share one phone, and each finds his own unsent work', async ({ page, office }) => {
  const notes = async () => (await office.rows('Removal')).map(({ rsmspecial = '' }) => rsmspecial);
  await startWork(page, 'JS');
  await page.context().setOffline(true);
  await noteOnJob(page, 'R10251', 'From Jo');
  await signOut(page);

  await page.context().setOffline(false);
  await signIn(page, 'KB');
  await expect(todaysWork(page)).toBeVisible({ timeout: 30_000 });
  await expect(unsentMark(page)).toBeHidden();
  await noteOnJob(page, 'R10234', 'From Karim');
  expect(await send(page)).toBe(true);
  expect(await notes()).toContain('From Karim');
  expect(await notes()).not.toContain('From Jo');
  await signOut(page);

  await signIn(page, 'JS');
  await expect(todaysWork(page)).toBeVisible();
  await expect.poll(notes).toContain('From Jo');
});

test('the app is closed and opened: the same day goes on, the next one begins with the login', async ({ context }) => {
  const morning = new Date();
  morning.setHours(7);
  const open = async (hours: number) => {
    const page = await context.newPage();
    await page.clock.setSystemTime(morning.getTime() + hours * HOUR);
    await page.goto('/');
    return page;
  };

  const first = await open(0);
  await first.getByLabel('Remember details').check();
  await signIn(first);
  await expect(todaysWork(first)).toBeVisible({ timeout: 30_000 });
  await first.close();

  const later = await open(9);
  await expect(todaysWork(later)).toBeVisible();
  await later.close();

  const nextDay = await open(24);
  await expect(nextDay.getByLabel('Username')).toHaveValue('JS');
  await nextDay.getByRole('button', { name: 'Login' }).click();
  await expect(nextDay.getByText('Delivery').first()).toBeVisible({ timeout: 30_000 });
});
