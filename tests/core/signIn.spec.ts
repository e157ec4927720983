/*
 * Follows users into the app and out of it: first, refused and remembered logins, phones shared by
 * several users, and restarts on the same or the next day. The tests act on the pages through
 * Phone, look inside the app through its modules, and compare with the rows of the simulated
 * office. Where a test expects the app to recover from a simulated fault, it first clears the
 * fault with an empty simulateFault call. Several tests depend on a reload or a new page that
 * shares the storage of the one before.
 */
import type { Page } from '@playwright/test';
import { keepStorageBusy, limitFreeStorage } from '../support/device';
import { expect, Phone, test, waitForServiceWorker } from '../support/phone';

const HOUR = 3_600_000;

/** Returns everything that the browser stores for the app outside of its databases, by key. */
const readStoredValues = (page: Page): Promise<Record<string, unknown>> =>
  page.evaluate(async () => {
    const resultOf = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    // All sources end up in one flat record, so an entry with the same key replaces an earlier
    // one.
    const storedValues: Record<string, unknown> = { ...localStorage, ...sessionStorage, cookies: document.cookie };
    for (const { name = '' } of await indexedDB.databases()) {
      const database = await resultOf(indexedDB.open(name));
      for (const storeName of database.objectStoreNames) {
        const store = database.transaction(storeName).objectStore(storeName);
        // Both requests start together, because a transaction closes by itself as soon as it has
        // no request left. The browser returns keys and values in the same order, so the index
        // pairs them.
        const [keys, values] = await Promise.all([resultOf(store.getAllKeys()), resultOf(store.getAll())]);
        keys.forEach((key, index) => {
          storedValues[String(key)] = values[index];
        });
      }
      // A connection left open could block the app when it wants to upgrade or delete this
      // database.
      database.close();
    }
    return storedValues;
  });

test('the first login on a new phone shows its progress, receives all data, and stores no readable password', async ({
  page,
  phone,
  office,
}) => {
  // Holds the codes back for up to a minute, so that the progress list can be read while this step
  // is still at "Started".
  await office.simulateFault({ type: 'CodeSync', slow: 60_000 });
  await page.goto('/');
  await phone.signIn('js');
  await expect(page.getByRole('progressbar')).toBeVisible();
  await expect(page.getByRole('listitem').filter({ hasText: 'Receiving the codes' })).toContainText('Started');
  await office.simulateFault({});
  await phone.expectTodaysWork();

  // Without a network, the job can only come from the data that the login has stored on the phone.
  await phone.setOffline(true);
  const [job] = await (await phone.appModules()).evaluate(({ removal }) => removal.getByRp('R10234'));
  expect(job).toMatchObject({ rlast: 'Hartmann' });

  const storedValues = await readStoredValues(page);
  // Shows that the stored values of this user were really read. With an empty record, the search
  // for the password would succeed without proving anything.
  expect(storedValues).toHaveProperty('user-JS');
  expect(JSON.stringify(storedValues)).not.toContain('practice');
  // The key for the encrypted password is an object that can't be read as a text. A copy of all texts is not enough.
  expect(typeof storedValues.installationKey).toBe('object');
});

test('on a slow network, the user can already fill in the login form while the database engine is being loaded', async ({
  page,
  phone,
}) => {
  // The empty function only satisfies the compiler. A Promise runs its callback at once, so the
  // real resolve function is in place before the next statement.
  let finishDownload = () => {};
  const downloadFinished = new Promise<void>((resolve) => {
    finishDownload = resolve;
  });
  // Keeps the database engine waiting until finishDownload is called. The login is tapped before
  // that, and must go through afterwards without a second tap.
  await page.route(/sqlite3.*wasm/, (route) => downloadFinished.then(() => route.continue()));
  await page.goto('/');
  await phone.enterCredentials('js', 'practice');
  await phone.tap('Login');
  await expect(page.locator('.busy')).toBeVisible();
  finishDownload();
  await phone.expectTodaysWork();
});

test('the setup wizard also signs a new user in and receives all data', async ({ page, phone }) => {
  await page.goto('/');
  await phone.tap('Setup Wizard');
  await phone.tap("Let's Go");
  await phone.enterCredentials('KB', 'practice');
  await phone.tap('Start Sync');
  await phone.button('Login').click();
  await phone.button('Start using Tavu').click();
  await phone.expectTodaysWork();
});

test('a refused login says why, creates no database, and leaves the data of other users as it is', async ({
  page,
  phone,
  office,
}) => {
  const listDatabases = async () => (await phone.appModules()).evaluate(({ sql }) => sql.listFiles());
  await phone.startWork();
  const databasesBefore = await listDatabases();
  // With the office down, signing out can't send the note. The database of JS then holds a change
  // that would be lost if one of the refused logins replaced it.
  await office.simulateFault({ down: true, times: 99 });
  await phone.saveJobNote('R10234', 'Mind the cat');
  await phone.signOut();
  await office.simulateFault({});

  // Each entry has the user, the password, the fault and the expected message. KB has not worked
  // on this phone yet, so that login depends on the office and reports its faults. JS has, so a
  // wrong password is called incorrect even while the office is down.
  const refusals = [
    ['JS', 'wrong', {}, 'The username or password is incorrect.'],
    ['ZZ', 'practice', {}, 'The username or password is incorrect.'],
    ['KB', 'practice', { down: true }, 'Your database is not responding.'],
    ['KB', 'practice', { page: true }, 'If this Wi-Fi has a login page'],
    ['JS', 'wrong', { down: true }, 'The username or password is incorrect.'],
  ] as const;
  for (const [user, password, fault, expectedMessage] of refusals) {
    // Several requests must fail, because the browser repeats a request by itself when the connection breaks.
    await office.simulateFault({ ...fault, type: 'validateuser', times: 9 });
    await phone.signIn(user, password);
    await expect(page.getByRole('alert')).toContainText(expectedMessage);
    await office.simulateFault({});
  }
  // KB still has no data here after the refused tries, so without a network there is nothing to
  // check the password against.
  await phone.setOffline(true);
  await phone.signIn('KB');
  await expect(page.getByRole('alert')).toContainText(
    "You must connect to the internet to perform a user's first login.",
  );
  // Neither the unknown ZZ nor the refused KB may have left a database behind.
  expect(await listDatabases()).toEqual(databasesBefore);

  await phone.signIn('JS');
  await phone.expectTodaysWork();
  const [job] = await (await phone.appModules()).evaluate(({ removal }) => removal.getByRp('R10234'));
  expect(job).toMatchObject({ rsmspecial: 'Mind the cat' });
});

test('on a shared phone, changes are sent when their user signs out, or later as soon as there is a network', async ({
  phone,
  page,
  office,
}) => {
  const readNotes = async () => (await office.readRows('Removal')).map(({ rsmspecial = '' }) => rsmspecial);
  await phone.startWork('JS');
  await phone.setOffline(true);
  await phone.saveJobNote('R10251', 'From Jo');
  await phone.signOut();
  // The login page names the user and the number of unsent changes, here the one note that JS
  // saved offline.
  await expect(page.getByText('Not sent to the office yet: JS: 1')).toBeVisible();

  await phone.setOffline(false);
  // Nobody is signed in at this point, so the login page itself must send the note once the
  // network is back.
  await expect.poll(readNotes).toContain('From Jo');
  await expect(page.getByText('Not sent to the office yet')).toBeHidden();
  await phone.signIn('KB');
  await phone.expectTodaysWork();
  await phone.expectAllSent();
  await phone.saveJobNote('R10234', 'From Karim');
  await phone.signOut();
  // Read once, without polling: the note has to be in the office by the time signOut is done.
  expect(await readNotes()).toContain('From Karim');
});

test('a user with unsent changes can sign in on a full phone, even after an update of the app, and send them', async ({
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
    // Without this entry, the app changes the tables of the database, as after an update.
    storage.remove('JSdbSchema');
    return storage.setSecret('next', '');
  });
  await page.reload();
  await expect(phone.button('Login')).toBeVisible();
  // Set only after the login page has loaded, so that the lack of space hits the sign-in, which
  // has to change the tables of a database with an unsent note.
  await limitFreeStorage(page, 0);
  await phone.signIn('JS');
  await phone.expectTodaysWork();
  await expect
    .poll(async () => (await office.readRows('Removal')).map(({ rsmspecial = '' }) => rsmspecial))
    .toContain('Mind the cat');
});

test('a colleague whom the office has added after the phone was set up can sign in and work', async ({
  phone,
  office,
}) => {
  await phone.startWork('JS');
  const codes = await office.readRows('Code');
  // The row of an existing user supplies the columns that don't matter here. The new row then gets
  // its own code, name and ids, so that it doesn't count as a change of KB.
  const existingUser = codes.find(({ ctype, ccode }) => ctype === 'Payemp' && ccode === 'KB')!;
  const newUser = {
    ...existingUser,
    ccode: 'GH',
    cdesc: 'Gil Hart',
    cnumber: '',
    cemail: 'gh@example.com',
    rowid: '990001',
    payid: '9901',
  };
  await office.editRow('Code', newUser);
  // Gives the new user an assignment. Without it, GH would have no work for expectTodaysWork to
  // find.
  const diaryEntry = (await office.readRows('Diary')).find(({ ddid }) => ddid === '3001')!;
  await office.editRow('Diary', { ...diaryEntry, ddassigned: 'JS,KB,GH' });
  await phone.signOut();
  await phone.signIn('GH');
  await phone.expectTodaysWork();
  const user = await (await phone.appModules()).evaluate(({ current }) => current.user);
  expect(user).toMatchObject({ ccode: 'GH', payid: '9901' });
});

test('the app refuses to open inside a page of another website', async ({ page, address }) => {
  const headers: (string | undefined)[] = [];
  await page.route(`${address}/`, async (route) => {
    const response = await route.fetch();
    // Kept before the reply is replaced, because the page in the frame gets a reply with no header
    // except the content type.
    headers.push(response.headers()['content-security-policy']);
    // The header alone would stop the browser. Remove it, to see that the app itself refuses, too.
    await route.fulfill({ response, headers: { 'content-type': 'text/html' } });
  });
  await page.setContent(`<iframe src="${address}/"></iframe>`);
  await expect(page.frameLocator('iframe').getByText('Tavu does not open inside another page.')).toBeVisible();
  // Exactly one entry: the start page was requested once, and its reply carried the header that
  // forbids framing.
  expect(headers).toEqual(["frame-ancestors 'none'"]);
});

test('if the browser is too old, the user reads which version they need', async ({ page }) => {
  // An init script runs before the scripts of the page, so the start page already finds the
  // functions missing.
  await page.addInitScript(() => {
    // By this function, the start page recognises an old browser.
    Reflect.deleteProperty(String.prototype, 'isWellFormed');
    // Without this one, the app doesn't start. Otherwise it would replace the message.
    Reflect.deleteProperty(Array.prototype, 'toSorted');
  });
  await page.goto('/');
  await expect(page.getByRole('status')).toContainText('It needs iOS 16.4, or Android 7 with an up-to-date Chrome.');
});

test('a remembered password signs its user in, but is never shown, and opens neither a backup nor another account', async ({
  page,
  phone,
}) => {
  await phone.startWork('JS', { remember: true });
  await phone.signOut();
  await page.reload();
  // A locator looks its element up anew at each use, so this one also serves for the password
  // field after the wizard further down.
  const password = page.getByLabel('Password', { exact: true });
  await expect(password).toHaveValue('');
  await page.locator('#btnLoginRefresh').click();
  await phone.tap('Export Backup');
  await expect(page.getByRole('alert')).toContainText('Please type your password here');
  // The password field is still empty. Only the remembered password can make this login succeed,
  // although the backup has just refused to use it.
  await phone.tap('Login');
  await phone.expectTodaysWork();

  await phone.open('wizard.html');
  // JS is the user whose password is remembered. After the wizard has run for KB, the login page
  // must show KB with an empty password, not offer the one of JS.
  await phone.enterCredentials('KB', 'practice');
  await phone.tap('Start Sync');
  await expect(phone.button('Login')).toBeVisible();
  await expect(page.getByLabel('Username')).toHaveValue('KB');
  await expect(password).toHaveValue('');
});

// Makes one test for each way to end the work. The first value completes the title, the second one
// is the action.
for (const [situation, endWork] of [
  ['a user has signed out', (phone: Phone) => phone.signOut()],
  ['a customer has been given the phone', (phone: Phone) => phone.open('reports.html?isJob=true&lock=true')],
] as const) {
  test(`after ${situation}, a restart of the app asks for the password, even right away on a slow device`, async ({
    page,
    phone,
  }) => {
    await phone.startWork('JS', { remember: true });
    // Storing takes three seconds longer than usual. If the app hid its busy sign before the end
    // of the work was stored, the reload would still find the remembered login and open the jobs.
    await keepStorageBusy(page, 3000);
    await endWork(phone);
    await expect(page.locator('.busy')).toBeHidden();
    await page.reload();
    await expect(phone.button('Login')).toBeVisible();
  });
}

test('users can sign out and in even if the device can’t store any settings', async ({ page, phone }) => {
  await phone.startWork('JS', { remember: true });
  // Ten minutes are far more than a user would wait, so signing out and in must go on without the
  // storage having finished.
  await keepStorageBusy(page, 600_000);
  await phone.signOut();
  await phone.signIn('KB');
  await phone.expectTodaysWork();
});

test('if a refresh of the codes fails, the next login receives them, and the user can go on working', async ({
  page,
  phone,
  office,
}) => {
  await phone.startWork('JS', { remember: true });
  await office.simulateFault({ type: 'CodeSync', down: true, times: 9 });
  // `void` keeps the test from waiting for the refresh. The dialogs that appear during it are
  // answered by the next taps, so waiting here could block both.
  await (await phone.appModules()).evaluate(({ sync }) => void sync.getCodes());
  await phone.tap('OK');
  await expect(page.getByText('The Codes refresh failed to complete.')).toBeVisible();
  await phone.tap('OK');
  await office.simulateFault({});
  // No password is typed, so this login relies on the remembered one. It has to fetch the codes
  // that the failed refresh didn't deliver.
  await phone.tap('Login');
  await phone.expectTodaysWork();
  // After the repair, a restart must go straight to the work again, without another login.
  await page.reload();
  await phone.expectTodaysWork();
});

test('when the app is opened again on the same day, the user is still signed in, but not on the next day', async ({
  context,
}) => {
  // Remove the time of the server from its replies. The test only moves the clock of the phone.
  await context.route(/vantrelle/, async (route) => {
    const response = await route.fetch();
    // The test may close the page while a reply is on its way.
    await route.fulfill({ response, headers: { ...response.headers(), date: '' } }).catch(() => undefined);
  });
  // Hour 24 rolls over to the next day: called at 15:30 on the 1st, this gives 00:00 on the 2nd,
  // as a number of milliseconds.
  const midnight = new Date().setHours(24, 0, 0, 0);
  // Opens a new page in the same context, so it finds what the earlier pages have stored. The
  // clock is set before the app loads, because the app may read the time as soon as it starts.
  const openAppAt = async (time: number) => {
    const page = await context.newPage();
    await page.clock.setSystemTime(time);
    await page.goto('/');
    return new Phone(page);
  };

  const now = await openAppAt(Date.now());
  await now.startWork('JS', { remember: true });
  await now.page.close();

  // One hour before midnight is 23:00 of the same day, so the user must still be signed in.
  const lateEvening = await openAppAt(midnight - HOUR);
  await lateEvening.expectTodaysWork();
  await lateEvening.page.close();

  // The working day doesn't end at midnight, because a night shift goes on. It ends while nobody uses the phone.
  const nextDay = await openAppAt(midnight + 7 * HOUR);
  // Now it is 07:00 on the next day. The app asks for a login but knows the user, and a tap is
  // enough, because the password is still remembered.
  await expect(nextDay.page.getByLabel('Username')).toHaveValue('JS');
  await nextDay.tap('Login');
  await expect(nextDay.page.getByText('Delivery').first()).toBeVisible();
});

test('when the app was closed, it receives the changes of the office as soon as there is a network', async ({
  device,
  office,
}) => {
  // The app receives the jobs of its user even if the office has switched off the regular syncs.
  await office.editCode('BackgroundSyncMode', { cvalue: 'Disabled' });
  const evening = new Phone(await device.start());
  await evening.startWork('JS', { remember: true });
  await waitForServiceWorker(evening.page);
  await (await evening.appModules()).evaluate(({ user }) => user.setUser('JS', { daysCame: 0 }));
  await device.stop();
  // The job changes only while the app is closed, so the new name can't have reached the phone
  // before the second start.
  const job = (await office.readRows('Removal')).find(({ rnumber }) => rnumber === 'R10251');
  await office.editRow('Removal', { ...job, rlast: 'Adeyemi' });

  const morning = new Phone(await device.start({ offline: true }));
  await morning.expectTodaysWork();
  // Nothing is tapped after this. The app has to notice the network and fetch the changed job by
  // itself.
  await morning.setOffline(false);
  await expect(morning.page.getByText('Adeyemi')).toBeVisible();
});
