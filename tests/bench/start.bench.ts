import type { BrowserContext } from '@playwright/test';
import { test } from '../app';
import { Device } from '../device';
import { modules, startWork } from '../phone';
import { median, report } from './report';

const LOGIN = '#loginUsername';
const HOME = '#homeDiary .row';

async function start(device: BrowserContext, first: string): Promise<number> {
  const page = await device.newPage();
  await page.goto('/', { waitUntil: 'commit' });
  const shown = await page.waitForFunction(
    (selector) => document.querySelector(selector)?.checkVisibility() && performance.now(),
    first,
    { polling: 'raf' },
  );
  const time = Number(await shown.jsonValue());
  await page.waitForTimeout(1500);
  await page.close();
  await new Promise((r) => setTimeout(r, 1000));
  return time;
}

test('start', async ({ address }) => {
  const d = [1, 2, 3].map(() => new Device(address));
  const [fresh, light, full] = (await Promise.all(
    d.map(async (x) => {
      const p = await x.start();
      await p.waitForTimeout(3000);
      await p.close();
      return p.context();
    }),
  )) as [BrowserContext, BrowserContext, BrowserContext];
  for (const device of [light, full]) {
    const page = await device.newPage();
    await page.goto('/');
    await page.getByLabel('Remember details').check();
    await startWork(page);
    if (device === full) {
      await page.evaluate(
        async (tavu) => {
          const { database } = tavu;
          const counts: Record<string, number> = {};
          for (const t of ['Code', 'Language', 'Remcost', 'Removal', 'Diary'] as const)
            counts[t] = await database.recordCount(t);
          const code = (i: number) => ({
            rowid: `bench${i}`,
            ctype: ['Furniture', 'Packing', 'Room', 'Reason'][i % 4],
            ccode: `C${i}`,
            cdesc: `Wardrobe no. ${i}`,
            csort: String(i),
            ccost: '1.25',
            cdomtypes: 'DOM,INT',
          });
          const item = (i: number) => ({
            riid: `bench${i}`,
            rpidnumber: `R${i % 20}`,
            rctype: 'Furniture',
            rcno: String(i),
            rcactuals: 'A',
            rcdesc: 'Sofa, three seats',
            rcroom: 'Living room',
            rcqty: '1',
            rccube: '1.25',
            rcdate: '05/03/24',
            rcdateiso: '2024-03-05',
          });
          await database.saveReceived({
            Code: Array.from({ length: 20000 }, (_, i) => code(i)),
            Remcost: Array.from({ length: 80000 }, (_, i) => item(i)),
          });
          console.log(JSON.stringify(counts));
        },
        await modules(page),
      );
    }
    await page.waitForTimeout(1000);
    await page.close();
  }
  await start(fresh, LOGIN);
  const times: Record<string, number[]> = {};
  const measure = async (name: string, device: BrowserContext, page: string) => {
    (times[name] ??= []).push(await start(device, page));
  };
  for (let i = 0; i < 5; i++) {
    await measure('light home', light, HOME);
    await measure('full home', full, HOME);
  }
  for (const device of [light, full]) {
    const page = await device.newPage();
    await page.goto('/');
    await page.locator(HOME).first().waitFor();
    await page.evaluate(
      async (tavu) => {
        await tavu.global.navToStart;
        await tavu.user.logout();
      },
      await modules(page),
    );
    await page.waitForTimeout(1000);
    await page.close();
  }
  console.log(times);
  for (let i = 0; i < 5; i++) {
    await measure('fresh login', fresh, LOGIN);
    await measure('light login', light, LOGIN);
    await measure('full login', full, LOGIN);
  }
  console.log(times);
  for (const x of d) await x.discard();
  report('home', median(times['full home']!), median(times['light home']!), 2);
  report('login', median(times['full login']!), median(times['fresh login']!), 2);
});
