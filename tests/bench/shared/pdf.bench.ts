import { compare, median } from '../compare';
import { test } from '../onDisk';
import { reportRatio, reportValue } from '../report';

test('a report of 5,000 rows is saved as a PDF fast, in a small file, and the app reacts to taps meanwhile', async ({
  phone,
  page,
}) => {
  test.setTimeout(300_000);
  await phone.startWork();
  await phone.open('menu.html', { job: 'R10234' });
  const appModules = await phone.appModules();
  const longestBlocks: number[] = [];
  let largestSize = 0;

  const savePdf = (rowCount: number) => async () => {
    const result = await appModules.evaluate(async ({ bench, sampleReport }, rowCount) => {
      let time = 0;
      let size = 0;
      const longestBlock = await bench.measureLongestBlock(async () => {
        time = await bench.measureTime(async () => {
          const file = await sampleReport.saveAsPdf(sampleReport.report(rowCount, true));
          // The file is stored as base64, which has four characters for three bytes.
          size = String(file!.fidata).length * 0.75;
        });
      });
      return { time, longestBlock, size };
    }, rowCount);
    if (rowCount === 5000) longestBlocks.push(result.longestBlock);
    largestSize = Math.max(largestSize, result.size);
    return result.time;
  };

  const markup = await appModules.evaluate(({ sampleReport }) => {
    const element = sampleReport.renderOnScreen(5000, true);
    element.remove();
    return `<!doctype html><style>body { font-family: "DejaVu Sans" } ${sampleReport.style}</style>${element.outerHTML}`;
  });
  async function printByBrowser(): Promise<number> {
    const reportPage = await page.context().newPage();
    await reportPage.setContent(markup);
    const start = performance.now();
    await reportPage.pdf({
      format: 'A4',
      scale: 0.8,
      printBackground: true,
      margin: { top: '2cm', right: '2cm', bottom: '2cm', left: '2cm' },
    });
    const time = performance.now() - start;
    await reportPage.close();
    return time;
  }

  const { short, long, browser } = await compare(3, {
    short: savePdf(500),
    long: savePdf(5000),
    browser: printByBrowser,
  });
  reportRatio('A PDF of 5,000 rows, and one of 500', { long, short }, 10);
  reportRatio('The same, and printed by the browser', { long, browser }, 2.5);
  reportValue('Longest wait of a tap meanwhile', median(longestBlocks), 200, 'ms');
  reportValue('Its size', largestSize / 1000, 1000, 'kB');
});
