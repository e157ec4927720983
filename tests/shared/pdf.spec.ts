import { expect, test, waitForServiceWorker } from '../support/phone';
import { readPdfPages } from '../support/readPdf';

test('a report can be printed without a network, and has every row once and a header and footer on each page', async ({
  phone,
  page,
}) => {
  await phone.open('menu.html', { job: 'R10234' });
  await waitForServiceWorker(page);
  await phone.setOffline(true);
  const appModules = await phone.appModules();
  const savedFile = await appModules.evaluate(async ({ sampleReport, setCurrentRemoval }) => {
    const printing = sampleReport.saveAsPdf(sampleReport.report(120), { printSignaturesOnEveryPage: true });
    // The PDF belongs to the job for which it was requested, even if the user leaves the job meanwhile.
    await setCurrentRemoval('');
    return printing;
  });
  expect(savedFile).toMatchObject({
    rpidnumber: 'R10234',
    fitable: 'Reports',
    fidesc: 'Inventory- Listing',
    fiencoding: 'application/pdf',
  });

  const pages = await readPdfPages(page, String(savedFile?.fidata));
  const wholeText = pages.map(({ text }) => text).join('\n');
  expect(wholeText.match(/Item\d+/g)).toEqual(Array.from({ length: 120 }, (_, index) => `Item${index + 1}`));
  for (const words of ['Łukasz Żółć', 'Ελένη', 'Дмитрий', '2. Second', 'Packer: Typed by hand ☑ ☐ Chosen'])
    expect(wholeText).toContain(words);
  expect(wholeText).not.toMatch(/Secret|Signed for|Body Signature/);
  expect(wholeText).toMatch(/Terms begin.*Terms end/);
  // Two lines in Arabic and Chinese, which are printed as pictures, two photos, the logo, an empty canvas and two
  // signatures.
  expect(pages[0]).toMatchObject({ width: 595, height: 842, pictures: 8 });
  for (const [index, { text }] of pages.entries()) {
    expect(text.match(/Lantern Removals|Thank you/g)).toHaveLength(2);
    expect(text).toContain(
      `Client Signature Crew Signature Thank you for <moving> Page ${index + 1} of ${pages.length}`,
    );
    expect(text.includes('No. Description')).toBe(text.includes('Item'));
  }
});

test('a part of the page can be printed on another paper size, without changing the page or fetching anything for it', async ({
  phone,
  page,
}) => {
  await phone.open('menu.html', { job: 'R10234' });
  await page.setViewportSize({ width: 844, height: 390 });
  const appModules = await phone.appModules();
  const element = await appModules.evaluateHandle(({ sampleReport }) => sampleReport.renderOnScreen(3, true));
  const markupBefore = await element.evaluate(({ outerHTML }) => outerHTML);
  const fetchedAddresses: string[] = [];
  await page.context().route('http://outside.example/**', (route) => {
    fetchedAddresses.push(route.request().url());
    return route.abort();
  });

  const savedFile = await appModules.evaluate(async ({ sampleReport, setSetting }, element) => {
    await sampleReport.saveAsPdf(sampleReport.report(1));
    await setSetting('ReportPaperSize', 'Letter');
    return sampleReport.saveAsPdf(element, { headerfooter: 'Header', printSignaturesOnEveryPage: true });
  }, element);
  const pages = await readPdfPages(page, String(savedFile?.fidata));
  const wholeText = pages.map(({ text }) => text).join('\n');
  expect(pages[0]).toMatchObject({ width: 792, height: 612 });
  expect(wholeText).toContain('Body Signature');
  expect(wholeText).not.toContain('Page 1');
  expect(await element.evaluate(({ outerHTML }) => outerHTML)).toBe(markupBefore);
  expect(fetchedAddresses).toEqual([]);
});

test('a new PDF replaces the earlier one of the same report, but a failed one leaves it as it is', async ({
  phone,
  page,
}) => {
  await phone.open('menu.html', { job: 'R10234' });
  const appModules = await phone.appModules();
  const printReport = (rows: number, existingID?: number) =>
    appModules.evaluate(
      ({ sampleReport }, { rows, existingID }) =>
        sampleReport.saveAsPdf(sampleReport.report(rows, true), { existingID }),
      {
        rows,
        existingID,
      },
    );
  const readStoredPdfs = () =>
    appModules.evaluate(({ sampleReport }) => sampleReport.file.get({ table: 'Reports', desc: 'Inventory: Listing' }));

  const firstPdf = await printReport(1);
  const secondPdf = await printReport(2, firstPdf?.tableID);
  expect(await readStoredPdfs()).toMatchObject([{ tableID: firstPdf?.tableID, fidata: secondPdf?.fidata }]);

  // Simulate that the browser has no memory for pictures. Returns the function that ends this.
  const restoreCanvas = await page.evaluateHandle(() => {
    const { prototype } = HTMLCanvasElement;
    const { getContext } = prototype;
    prototype.getContext = function (this: HTMLCanvasElement, kind: '2d', options?: object) {
      return options ? null : getContext.call(this, kind);
    } as typeof getContext;
    return () => Object.assign(prototype, { getContext });
  });
  const reportWithPictures = appModules.evaluate(
    ({ sampleReport }, existingID) => sampleReport.saveAsPdf(sampleReport.report(3), { existingID }),
    firstPdf?.tableID,
  );
  expect(await reportWithPictures).toBeUndefined();
  await restoreCanvas.evaluate((restore) => void restore());

  // Send the PDF worker a page that it can't draw.
  await page.evaluate(() => {
    const postMessage = Worker.prototype.postMessage;
    Worker.prototype.postMessage = function (message) {
      postMessage.call(this, message.page ? { page: [{ marks: null }] } : message);
    };
  });
  expect(await printReport(3, firstPdf?.tableID)).toBeUndefined();
  expect(await readStoredPdfs()).toMatchObject([{ fidata: secondPdf?.fidata }]);
  await expect(page.locator('iframe')).toHaveCount(0);
});
