import type { Phone } from '../../support/phone';
import { median } from '../compare';
import { test } from '../onDisk';
import { reportRatio } from '../report';

/** A slow phone, as against the machine that measures. */
const SLOWER = 6;

/** From the tap on "Menu" to the drawn entries, twice after each start. */
async function openTwice(phone: Phone): Promise<[number, number]> {
  await phone.page.reload();
  await phone.expectTodaysWork();
  await phone.stopTimers();
  const browser = await phone.page.context().newCDPSession(phone.page);
  await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  const times = await (await phone.appModules()).evaluate(async ({ bench }) => {
    const nextPicture = () => new Promise((next) => requestAnimationFrame(() => setTimeout(next)));
    const until = async (isThere: () => unknown) => {
      while (!isThere()) await nextPicture();
    };
    const entries = () => document.querySelector('.drawerList button');
    const open = async () => {
      const time = await bench.measureTime(async () => {
        document.querySelector<HTMLElement>('.mainFooter [aria-label="Menu"]')?.click();
        await until(entries);
        await nextPicture();
      });
      document.querySelector<HTMLElement>('.drawerTitle button')?.click();
      await until(() => !entries());
      return time;
    };
    return [await open(), await open()] as [number, number];
  });
  await browser.detach();
  return times;
}

test('the menu, opened for the first time', async ({ phone }) => {
  await phone.startWork('JS', { remember: true });
  const times: [number, number][] = [];
  for (let round = 0; round < 9; round++) times.push(await openTwice(phone));
  const [first, second] = [median(times.map(([time]) => time)), median(times.map(([, time]) => time))];
  reportRatio('First opening of the menu on a slow phone, and the second', { first, second }, 2);
});

test("the day's menu", async ({ phone }) => {
  await phone.startWork();
  await phone.stopTimers();
  const times = await (await phone.appModules()).evaluate(async ({ bench, database, navigate }) => {
    const open = async () => {
      await navigate.toPage('about.html');
      return bench.measureTime(async () => {
        await navigate.toPage('menu.html?menu=Daily&type=List');
        while (!document.querySelector('#menuMenu .task')) await new Promise((next) => setTimeout(next));
      });
    };
    const rounds = async () => {
      const found: number[] = [];
      for (let round = 0; round < 9; round++) found.push(await open());
      return found.toSorted((a, b) => a - b)[4] ?? 0;
    };
    const few = await rounds();
    const items = bench.fillJobsStatement(16, 5000);
    await database.qp({ query: items.sql, values: items.values });
    return { '80,000': await rounds(), few };
  });
  reportRatio("The day's menu over 80,000 job items, and over few", times, 1.5);
});
