import type { Page } from '@playwright/test';
import { keepStorageBusy, limitFreeStorage } from '../support/device';
import { expect, Phone, test, waitForServiceWorker } from '../support/phone';

const HOUR = 3_600_000;

/** Everything in the browser's own stores, by its key. */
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

test('a new phone comes to its first working day, and shows how far it is', async ({ page, phone, office }) => {
  await office.simulateFault({ type: 'CodeSync', slow: 60_000 });
  await page.goto('/');
  await phone.signIn('js');
  await expect(page.getByRole('progressbar')).toBeVisible();
  await expect(page.getByRole('listitem').filter({ hasText: 'Receiving the codes' })).toContainText('Started');
  await office.simulateFault({});
  await phone.expectTodaysWork();

  await phone.setOffline(true);
  const [job] = await (await phone.appModules()).evaluate(({ removal }) => removal.getByRp('R10234'));
  expect(job).toMatchObject({ rlast: 'Hartmann' });

  const kept = await keptTexts(page);
  expect(kept).toHaveProperty('user-JS');
  expect(JSON.stringify(kept)).not.toContain('practice');
  // Whoever copies the texts must not get the key along with the locked password.
  expect(typeof kept.installationKey).toBe('object');
});

test('on a slow network the login form is typed into while the database is still on its way', async ({
  page,
  phone,
}) => {
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route(/sqlite3.*wasm/, (route) => arrived.then(() => route.continue()));
  await page.goto('/');
  await phone.enterCredentials('js', 'practice');
  await phone.tap('Login');
  await expect(page.locator('.busy')).toBeVisible();
  arrive();
  await phone.expectTodaysWork();
});

test('the setup wizard leads to the first working day too', async ({ page, phone }) => {
  await page.goto('/');
  await phone.tap('Setup Wizard');
  await phone.tap("Let's Go");
  await phone.enterCredentials('KB', 'practice');
  await phone.tap('Start Sync');
  await phone.button('Login').click();
  await phone.button('Start using Tavu').click();
  await phone.expectTodaysWork();
});

test('who may not come in hears why, and nobody else is touched', async ({ page, phone, office }) => {
  const databases = async () => (await phone.appModules()).evaluate(({ sql }) => sql.listFiles());
  await phone.startWork();
  const before = await databases();
  await office.simulateFault({ down: true, times: 99 });
  await phone.saveJobNote('R10234', 'Mind the cat');
  await phone.signOut();
  await office.simulateFault({});

  const refusals = [
    ['JS', 'wrong', {}, 'The username or password is incorrect.'],
    ['ZZ', 'practice', {}, 'The username or password is incorrect.'],
    ['KB', 'practice', { down: true }, 'Your database is not responding.'],
    ['KB', 'practice', { page: true }, 'If this Wi-Fi has a login page'],
    ['JS', 'wrong', { down: true }, 'The username or password is incorrect.'],
  ] as const;
  for (const [user, password, mischief, words] of refusals) {
    // The browser asks once more by itself when a connection breaks.
    await office.simulateFault({ ...mischief, type: 'validateuser', times: 9 });
    await phone.signIn(user, password);
    await expect(page.getByRole('alert')).toContainText(words);
    await office.simulateFault({});
  }
  await phone.setOffline(true);
  await phone.signIn('KB');
  await expect(page.getByRole('alert')).toContainText(
    "You must connect to the internet to perform a user's first login.",
  );
  expect(await databases()).toEqual(before);

  await phone.signIn('JS');
  await phone.expectTodaysWork();
  const [job] = await (await phone.appModules()).evaluate(({ removal }) => removal.getByRp('R10234'));
  expect(job).toMatchObject({ rsmspecial: 'Mind the cat' });
});

test('two people share one phone: who goes sends his work where he can, else it goes as soon as there is a network', async ({
  phone,
  page,
  office,
}) => {
  const notes = async () => (await office.readRows('Removal')).map(({ rsmspecial = '' }) => rsmspecial);
  await phone.startWork('JS');
  await phone.setOffline(true);
  await phone.saveJobNote('R10251', 'From Jo');
  await phone.signOut();
  await expect(page.getByText('Not sent to the office yet: JS: 1')).toBeVisible();

  await phone.setOffline(false);
  await expect.poll(notes).toContain('From Jo');
  await expect(page.getByText('Not sent to the office yet')).toBeHidden();
  await phone.signIn('KB');
  await phone.expectTodaysWork();
  await phone.expectAllSent();
  await phone.saveJobNote('R10234', 'From Karim');
  await phone.signOut();
  expect(await notes()).toContain('From Karim');
});

test('who has unsent work on a full phone comes in after a restart, with a new version too, and sends it', async ({
  phone,
  page,
  office,
}) => {
  await phone.startWork('JS');
  await phone.setOffline(true);
  await phone.saveJobNote('R10234', 'Mind the cat');
  await phone.signOut();
  await phone.setOffline(false);
  const appModules = await phone.appModules();
  await appModules.evaluate(({ storage }) => {
    // What a new version finds whose tables are others.
    storage.remove('JSdbSchema');
    return storage.setSecret('next', '');
  });
  await page.reload();
  await expect(phone.button('Login')).toBeVisible();
  await limitFreeStorage(page, 0);
  await phone.signIn('JS');
  await phone.expectTodaysWork();
  await expect
    .poll(async () => (await office.readRows('Removal')).map(({ rsmspecial = '' }) => rsmspecial))
    .toContain('Mind the cat');
});

test('whom the office has taken on since the phone was set up works and sends under his own name', async ({
  phone,
  office,
}) => {
  await phone.startWork('JS');
  const colleague = (await office.readRows('Code')).find(({ ctype, ccode }) => ctype === 'Payemp' && ccode === 'KB')!;
  const own = { ccode: 'GH', cdesc: 'Gil Hart', cnumber: '', cemail: 'gh@example.com', rowid: '990001', payid: '9901' };
  await office.editRow('Code', { ...colleague, ...own });
  const visit = (await office.readRows('Diary')).find(({ ddid }) => ddid === '3001')!;
  await office.editRow('Diary', { ...visit, ddassigned: 'JS,KB,GH' });
  await phone.signOut();
  await phone.signIn('GH');
  await phone.expectTodaysWork();
  const user = await (await phone.appModules()).evaluate(({ current }) => current.user);
  expect(user).toMatchObject({ ccode: 'GH', payid: '9901' });
});

test('another page can neither show the app inside itself nor start it there', async ({ page, address }) => {
  const headers: (string | undefined)[] = [];
  await page.route(`${address}/`, async (route) => {
    const response = await route.fetch();
    headers.push(response.headers()['content-security-policy']);
    await route.fulfill({ response, headers: { 'content-type': 'text/html' } });
  });
  await page.setContent(`<iframe src="${address}/"></iframe>`);
  await expect(page.frameLocator('iframe').getByText('Tavu does not open inside another page.')).toBeVisible();
  expect(headers).toEqual(["frame-ancestors 'none'"]);
});

test('a browser that is too old for the app says so, and what is needed', async ({ page }) => {
  await page.addInitScript(() => {
    Reflect.deleteProperty(String.prototype, 'isWellFormed');
    // Without this one the app can't start, and the sentence stays.
    Reflect.deleteProperty(Array.prototype, 'toSorted');
  });
  await page.goto('/');
  await expect(page.getByRole('status')).toContainText('It needs iOS 16.4, or Android 7 with an up-to-date Chrome.');
});

test('what the phone keeps for one user opens nothing for the next', async ({ page, phone }) => {
  await phone.startWork('JS', { remember: true });
  await phone.signOut();
  await page.reload();
  const password = page.getByLabel('Password', { exact: true });
  await expect(password).toHaveValue('');
  await page.locator('#btnLoginRefresh').click();
  await phone.tap('Export Backup');
  await expect(page.getByRole('alert')).toContainText('Please type your password here');
  await phone.tap('Login');
  await phone.expectTodaysWork();

  await phone.open('wizard.html');
  await phone.enterCredentials('KB', 'practice');
  await phone.tap('Start Sync');
  await expect(phone.button('Login')).toBeVisible();
  await expect(page.getByLabel('Username')).toHaveValue('KB');
  await expect(password).toHaveValue('');
});

for (const [who, leave] of [
  ['who has signed out', (phone: Phone) => phone.signOut()],
  ['who has given the phone to a customer', (phone: Phone) => phone.open('reports.html?isJob=true&lock=true')],
] as const) {
  test(`${who} is not at work when the app is opened anew at once, on a slow device too`, async ({ page, phone }) => {
    await phone.startWork('JS', { remember: true });
    await keepStorageBusy(page, 3000);
    await leave(phone);
    await expect(page.locator('.busy')).toBeHidden();
    await page.reload();
    await expect(phone.button('Login')).toBeVisible();
  });
}

test('a device that stores nothing any more lets its user out, and the next one in', async ({ page, phone }) => {
  await phone.startWork('JS', { remember: true });
  await keepStorageBusy(page, 600_000);
  await phone.signOut();
  await phone.signIn('KB');
  await phone.expectTodaysWork();
});

test('codes that could not be refreshed come with the next login, and the day goes on', async ({
  page,
  phone,
  office,
}) => {
  await phone.startWork('JS', { remember: true });
  await office.simulateFault({ type: 'CodeSync', down: true, times: 9 });
  await (await phone.appModules()).evaluate(({ sync }) => void sync.getCodes());
  await phone.tap('OK');
  await expect(page.getByText('The Codes refresh failed to complete.')).toBeVisible();
  await phone.tap('OK');
  await office.simulateFault({});
  await phone.tap('Login');
  await phone.expectTodaysWork();
  await page.reload();
  await phone.expectTodaysWork();
});

test('closed and opened: the same day goes straight on, the next one begins with the login', async ({ context }) => {
  // The office keeps its own time to itself, for it is not tomorrow there yet.
  await context.route(/vantrelle/, async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, headers: { ...response.headers(), date: '' } });
  });
  const midnight = new Date().setHours(24, 0, 0, 0);
  const open = async (time: number) => {
    const page = await context.newPage();
    await page.clock.setSystemTime(time);
    await page.goto('/');
    return new Phone(page);
  };

  const first = await open(Date.now());
  await first.startWork('JS', { remember: true });
  await first.page.close();

  const later = await open(midnight - HOUR);
  await later.expectTodaysWork();
  await later.page.close();

  // Who has worked until midnight still goes on with his day: it ends while the phone rests.
  const nextDay = await open(midnight + 7 * HOUR);
  await expect(nextDay.page.getByLabel('Username')).toHaveValue('JS');
  await nextDay.tap('Login');
  await expect(nextDay.page.getByText('Delivery').first()).toBeVisible();
});

test('opened again, the app has what the office changed, as soon as there is a network', async ({ device, office }) => {
  // The user's own work comes also where devices may do nothing by themselves.
  await office.editCode('BackgroundSyncMode', { cvalue: 'Disabled' });
  const evening = new Phone(await device.start());
  await evening.startWork('JS', { remember: true });
  await waitForServiceWorker(evening.page);
  await (await evening.appModules()).evaluate(({ user }) => user.setUser('JS', { daysCame: 0 }));
  await device.stop();
  const job = (await office.readRows('Removal')).find(({ rnumber }) => rnumber === 'R10251');
  await office.editRow('Removal', { ...job, rlast: 'Adeyemi' });

  const morning = new Phone(await device.start({ offline: true }));
  await morning.expectTodaysWork();
  await morning.setOffline(false);
  await expect(morning.page.getByText('Adeyemi')).toBeVisible();
});
