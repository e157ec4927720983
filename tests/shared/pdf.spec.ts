import { expect, test, waitForServiceWorker } from '../support/phone';
import { readPdfPages } from '../support/readPdf';

test('a first report is printed without a network: every row once, in pages with their frame', async ({
  phone,
  page,
}) => {
  await phone.open('menu.html', { job: 'R10234' });
  await waitForServiceWorker(page);
  await phone.setOffline(true);
  const appModules = await phone.appModules();
  const row = await appModules.evaluate(async ({ sampleReport, setCurrentRemoval }) => {
    const printing = sampleReport.saveAsPdf(sampleReport.report(120), { printSignaturesOnEveryPage: true });
    await setCurrentRemoval('');
    return printing;
  });
  expect(row).toMatchObject({
    rpidnumber: 'R10234',
    fitable: 'Reports',
    fidesc: 'Inventory- Listing',
    fiencoding: 'application/pdf',
  });

  const pages = await readPdfPages(page, String(row?.fidata));
  const all = pages.map(({ text }) => text).join('\n');
  expect(all.match(/Item\d+/g)).toEqual(Array.from({ length: 120 }, (_, index) => `Item${index + 1}`));
  for (const words of ['Łukasz Żółć', 'Ελένη', 'Дмитрий', '2. Second', 'Packer: Typed by hand ☑ ☐ Chosen'])
    expect(all).toContain(words);
  expect(all).not.toMatch(/Secret|Signed for|Body Signature/);
  expect(all).toMatch(/Terms begin.*Terms end/);
  // Two lines in scripts that are drawn, two photos, the logo, an empty canvas and two signatures.
  expect(pages[0]).toMatchObject({ width: 595, height: 842, pictures: 8 });
  for (const [index, { text }] of pages.entries()) {
    expect(text.match(/Lantern Removals|Thank you/g)).toHaveLength(2);
    expect(text).toContain(
      `Client Signature Crew Signature Thank you for <moving> Page ${index + 1} of ${pages.length}`,
    );
    expect(text.includes('No. Description')).toBe(text.includes('Item'));
  }
});

test('a part of the screen is printed on the paper asked for, untouched, and nothing is fetched for it', async ({
  phone,
  page,
}) => {
  await phone.open('menu.html', { job: 'R10234' });
  await page.setViewportSize({ width: 844, height: 390 });
  const appModules = await phone.appModules();
  const element = await appModules.evaluateHandle(({ sampleReport }) => sampleReport.renderOnScreen(3, true));
  const before = await element.evaluate(({ outerHTML }) => outerHTML);
  const fetched: string[] = [];
  await page.context().route('http://outside.example/**', (route) => {
    fetched.push(route.request().url());
    return route.abort();
  });

  const row = await appModules.evaluate(async ({ sampleReport, setSetting }, element) => {
    await sampleReport.saveAsPdf(sampleReport.report(1));
    await setSetting('ReportPaperSize', 'Letter');
    return sampleReport.saveAsPdf(element, { headerfooter: 'Header', printSignaturesOnEveryPage: true });
  }, element);
  const pages = await readPdfPages(page, String(row?.fidata));
  const all = pages.map(({ text }) => text).join('\n');
  expect(pages[0]).toMatchObject({ width: 792, height: 612 });
  expect(all).toContain('Body Signature');
  expect(all).not.toContain('Page 1');
  expect(await element.evaluate(({ outerHTML }) => outerHTML)).toBe(before);
  expect(fetched).toEqual([]);
});

test('a report replaces the earlier one, unless a picture or its writer fails', async ({ phone, page }) => {
  await phone.open('menu.html', { job: 'R10234' });
  const appModules = await phone.appModules();
  const print = (rows: number, existingID?: number) =>
    appModules.evaluate(
      ({ sampleReport }, { rows, existingID }) =>
        sampleReport.saveAsPdf(sampleReport.report(rows, true), { existingID }),
      {
        rows,
        existingID,
      },
    );
  const stored = () =>
    appModules.evaluate(({ sampleReport }) => sampleReport.file.get({ table: 'Reports', desc: 'Inventory: Listing' }));

  const first = await print(1);
  const second = await print(2, first?.tableID);
  expect(await stored()).toMatchObject([{ tableID: first?.tableID, fidata: second?.fidata }]);

  const withoutMemory = await page.evaluateHandle(() => {
    const { prototype } = HTMLCanvasElement;
    const { getContext } = prototype;
    prototype.getContext = function (this: HTMLCanvasElement, kind: '2d', options?: object) {
      return options ? null : getContext.call(this, kind);
    } as typeof getContext;
    return () => Object.assign(prototype, { getContext });
  });
  const withPictures = appModules.evaluate(
    ({ sampleReport }, existingID) => sampleReport.saveAsPdf(sampleReport.report(3), { existingID }),
    first?.tableID,
  );
  expect(await withPictures).toBeUndefined();
  await withoutMemory.evaluate((end) => void end());

  await page.evaluate(() => {
    const send = Worker.prototype.postMessage;
    Worker.prototype.postMessage = function (order) {
      send.call(this, order.page ? { page: [{ marks: null }] } : order);
    };
  });
  expect(await print(3, first?.tableID)).toBeUndefined();
  expect(await stored()).toMatchObject([{ fidata: second?.fidata }]);
  await expect(page.locator('iframe')).toHaveCount(0);
});
