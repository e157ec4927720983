/*
 * Measures how long the app needs from the start of a device until its login or home page is
 * visible, and how much script a first visit loads. Each start is measured on a freshly started
 * device that is stopped again afterwards. The comparisons alternate between two devices, which
 * differ in their data or in whether a user is remembered. What the devices store therefore has to
 * be prepared before `compare` runs.
 */
import { gzipSync } from 'node:zlib';
import type { Device } from '../../support/device';
import { Phone } from '../../support/phone';
import { compare } from '../compare';
import { test } from '../onDisk';
import { reportRatio, reportValue } from '../report';

/** Elements that are visible when the login page or the home page has opened. */
const LOGIN = 'form.login';
const HOME = '#homeDiary .row';

/** Returns how many milliseconds it takes until the first page shows this element. */
async function measureStart(device: Device, selector: string): Promise<number> {
  const page = await device.start();
  // `performance.now()` counts from the beginning of the page's navigation, so no separate start
  // time is needed. While the element is missing or hidden the expression is falsy, and the check
  // is repeated in the next frame.
  const timeOfFirstPage = await page.waitForFunction(
    (selector) => document.querySelector(selector)?.checkVisibility() && performance.now(),
    selector,
    { polling: 'raf' },
  );
  const time = await timeOfFirstPage.jsonValue();
  await device.stop();
  return Number(time);
}

async function signInAndStop(device: Device): Promise<void> {
  await new Phone(await device.start()).startWork('JS', { remember: true });
  await device.stop();
}

test('the app starts nearly as fast with 20,000 codes and 100,000 rows as without data', async ({
  device,
  secondDevice,
}) => {
  const phone = new Phone(await device.start());
  await phone.startWork();
  await (await phone.appModules()).evaluate(async ({ bench, database }) => {
    const addCodes = bench.fillCatalogueStatement(20_000);
    const addItems = bench.fillJobsStatement(20, 5000);
    await database.qp({ query: addCodes.sql, values: addCodes.values, db: database.getDb('code') });
    await database.qp({ query: addItems.sql, values: addItems.values });
  });
  // The next starts have to show the login page, so no user may stay signed in.
  await phone.signOut();
  await device.stop();

  const compareStarts = (selector: string) =>
    compare(7, { full: () => measureStart(device, selector), empty: () => measureStart(secondDevice, selector) });
  reportRatio('Start with 20,000 codes and 100,000 rows: login', await compareStarts(LOGIN), 2);
  // The users sign in only after the login comparison, because a remembered user gets the home
  // page instead.
  for (const deviceToSignIn of [device, secondDevice]) await signInAndStop(deviceToSignIn);
  reportRatio('The same for a remembered user: home', await compareStarts(HOME), 2);
});

test('the home page of a signed-in user opens nearly as fast as the login page', async ({ device, secondDevice }) => {
  // Only the first device gets a remembered user. The second one keeps opening the login page.
  await signInAndStop(device);
  // The login page opens before any data is read, so it is the fastest possible start.
  const times = await compare(11, {
    home: () => measureStart(device, HOME),
    login: () => measureStart(secondDevice, LOGIN),
  });
  reportRatio('Home of a remembered user, and the login page', times, 2.5);
});

test('the first visit loads only a small part of the scripts', async ({ context, address }) => {
  const page = await context.newPage();
  const scripts: Promise<Buffer>[] = [];
  // The listener has to exist before `goto`, or the first scripts would be missed.
  page.on('response', (response) => {
    if (response.request().resourceType() === 'script') scripts.push(response.body());
  });
  await page.goto(address);
  await page.locator(LOGIN).waitFor();
  const appScripts = (await Promise.all(scripts)).filter((script) => !script.includes('sqlite3_'));
  // Each script is compressed by itself, and the sum is in bytes: 180,500 would be reported as
  // 180.5 kB.
  const size = appScripts.reduce((sum, script) => sum + gzipSync(script).length, 0);
  reportValue('Script of the first visit, database engine aside', size / 1000, 250, 'kB');
});
