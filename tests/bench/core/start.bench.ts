import { gzipSync } from 'node:zlib';
import type { Device } from '../../support/device';
import { Phone } from '../../support/phone';
import { compare } from '../compare';
import { test } from '../onDisk';
import { reportRatio, reportValue } from '../report';

const LOGIN = 'form.login';
const HOME = '#homeDiary .row';

/** Starts a device, and answers after how many milliseconds the app's first page is there. */
async function start(device: Device, firstPage: string): Promise<number> {
  const page = await device.start();
  const shown = await page.waitForFunction(
    (selector) => document.querySelector(selector)?.checkVisibility() && performance.now(),
    firstPage,
    { polling: 'raf' },
  );
  const time = await shown.jsonValue();
  await device.stop();
  return Number(time);
}

async function signIn(device: Device): Promise<void> {
  await new Phone(await device.start()).startWork('JS', { remember: true });
  await device.stop();
}

test('a device with 20,000 codes and 100,000 rows', async ({ device, secondDevice }) => {
  const phone = new Phone(await device.start());
  await phone.startWork();
  await (await phone.appModules()).evaluate(async ({ bench, database }) => {
    const [codes, items] = [bench.fillCatalogueStatement(20_000), bench.fillJobsStatement(20, 5000)];
    await database.qp({ query: codes.sql, values: codes.values, db: database.getDb('code') });
    await database.qp({ query: items.sql, values: items.values });
  });
  await phone.signOut();
  await device.stop();

  const starts = (firstPage: string) =>
    compare(7, { full: () => start(device, firstPage), empty: () => start(secondDevice, firstPage) });
  reportRatio('Start with 20,000 codes and 100,000 rows: login', await starts(LOGIN), 2);
  for (const each of [device, secondDevice]) await signIn(each);
  reportRatio('The same for a remembered user: home', await starts(HOME), 2);
});

test('a remembered user opens the app', async ({ device, secondDevice }) => {
  await signIn(device);
  // The login page stands before any data has been read.
  const times = await compare(11, { home: () => start(device, HOME), login: () => start(secondDevice, LOGIN) });
  reportRatio('Home of a remembered user, and the login page', times, 2.5);
});

test('the first visit', async ({ context, address }) => {
  const page = await context.newPage();
  const scripts: Promise<Buffer>[] = [];
  page.on('response', (response) => {
    if (response.request().resourceType() === 'script') scripts.push(response.body());
  });
  await page.goto(address);
  await page.locator(LOGIN).waitFor();
  const own = (await Promise.all(scripts)).filter((script) => !script.includes('sqlite3_'));
  const size = own.reduce((sum, script) => sum + gzipSync(script).length, 0);
  reportValue('Script of the first visit, database engine aside', size / 1000, 250, 'kB');
});
