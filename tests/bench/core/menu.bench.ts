/*
 * Times how long the menu takes to appear in two situations: right after a start on a slowed-down
 * processor, and with many job items in the database. The first test reloads the app in every
 * round and compares two openings in a row. The second stays in one page and measures before and
 * after it adds the items. Both take the median of nine rounds.
 */
import type { Phone } from '../../support/phone';
import { median } from '../compare';
import { test } from '../onDisk';
import { reportRatio } from '../report';

/** How many times slower than this machine the simulated phone is. */
const CPU_SLOWDOWN = 6;

/** Each time is measured from the tap on "Menu" until its entries are on screen. */
async function measureTwoOpenings(phone: Phone): Promise<[number, number]> {
  // A reload makes the first opening of each round the first since a start. The second opening
  // then profits from whatever the first one has loaded.
  await phone.page.reload();
  await phone.expectTodaysWork();
  await phone.stopTimers();
  const browser = await phone.page.context().newCDPSession(phone.page);
  await browser.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  const times = await (await phone.appModules()).evaluate(async ({ bench }) => {
    // The frame callback runs before the browser paints, and the timeout inside it only after that
    // callback, so waiting for both gives the frame time to be painted.
    const waitForPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    const waitUntil = async (isTrue: () => unknown) => {
      while (!isTrue()) await waitForPaint();
    };
    const findFirstEntry = () => document.querySelector('.drawerList button');
    const openAndClose = async () => {
      const time = await bench.measureTime(async () => {
        document.querySelector<HTMLElement>('.mainFooter [aria-label="Menu"]')?.click();
        await waitUntil(findFirstEntry);
        await waitForPaint();
      });
      document.querySelector<HTMLElement>('.drawerTitle button')?.click();
      // If the old entries were still there, the second opening would find them at once and
      // measure almost nothing.
      await waitUntil(() => !findFirstEntry());
      return time;
    };
    return [await openAndClose(), await openAndClose()] as [number, number];
  });
  await browser.detach();
  return times;
}

test('the menu opens fast, even for the first time after a start of the app', async ({ phone }) => {
  await phone.startWork('JS', { remember: true });
  const times: [number, number][] = [];
  for (let round = 0; round < 9; round++) times.push(await measureTwoOpenings(phone));
  // Each column gets its own median, so the two values may come from different rounds.
  const first = median(times.map(([firstTime]) => firstTime));
  const second = median(times.map(([, secondTime]) => secondTime));
  reportRatio('First opening of the menu on a slow phone, and the second', { first, second }, 2);
});

test('the menu with the tasks of the day opens as fast with 80,000 items on the device as with few', async ({
  phone,
}) => {
  await phone.startWork();
  await phone.stopTimers();
  const times = await (await phone.appModules()).evaluate(async ({ bench, database, navigate }) => {
    const measureOpening = async () => {
      await navigate.toPage('about.html');
      return bench.measureTime(async () => {
        await navigate.toPage('menu.html?menu=Daily&type=List');
        while (!document.querySelector('#menuMenu .task')) await new Promise((resolve) => setTimeout(resolve));
      });
    };
    const measureMedianOfNine = async () => {
      const openingTimes: number[] = [];
      for (let round = 0; round < 9; round++) openingTimes.push(await measureOpening());
      return openingTimes.toSorted((a, b) => a - b)[4] ?? 0;
    };
    // This has to come before the insert, because both measurements use the same database.
    const few = await measureMedianOfNine();
    // 16 jobs with 5,000 items each make the 80,000.
    const addItems = bench.fillJobsStatement(16, 5000);
    await database.qp({ query: addItems.sql, values: addItems.values });
    return { '80,000': await measureMedianOfNine(), few };
  });
  reportRatio("The day's menu over 80,000 job items, and over few", times, 1.5);
});
