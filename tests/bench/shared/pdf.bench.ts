import { compare, median } from '../compare';
import { test } from '../onDisk';
import { reportRatio, reportValue } from '../report';

test('a long report as a PDF', async ({ phone, page }) => {
  test.setTimeout(300_000);
  await phone.startWork();
  await phone.open('menu.html', { job: 'R10234' });
  const appModules = await phone.appModules();
  const waits: number[] = [];
  let bytes = 0;

  const ours = (rows: number) => async () => {
    const run = await appModules.evaluate(async ({ bench, sampleReport }, rows) => {
      let [time, size] = [0, 0];
      const wait = await bench.measureLongestBlock(async () => {
        time = await bench.measureTime(async () => {
          size = String((await sampleReport.saveAsPdf(sampleReport.report(rows, true)))!.fidata).length * 0.75;
        });
      });
      return { time, wait, size };
    }, rows);
    if (rows === 5000) waits.push(run.wait);
    bytes = Math.max(bytes, run.size);
    return run.time;
  };

  const markup = await appModules.evaluate(({ sampleReport }) => {
    const element = sampleReport.renderOnScreen(5000, true);
    element.remove();
    return `<!doctype html><style>body { font-family: "DejaVu Sans" } ${sampleReport.style}</style>${element.outerHTML}`;
  });
  async function chromium(): Promise<number> {
    const bare = await page.context().newPage();
    await bare.setContent(markup);
    const start = performance.now();
    await bare.pdf({
      format: 'A4',
      scale: 0.8,
      printBackground: true,
      margin: { top: '2cm', right: '2cm', bottom: '2cm', left: '2cm' },
    });
    const time = performance.now() - start;
    await bare.close();
    return time;
  }

  const { short, long, browser } = await compare(3, { short: ours(500), long: ours(5000), browser: chromium });
  reportRatio('A PDF of 5,000 rows, and one of 500', { long, short }, 10);
  reportRatio('The same, and printed by the browser', { long, browser }, 2.5);
  reportValue('Longest wait of a tap meanwhile', median(waits), 200, 'ms');
  reportValue('Its size', bytes / 1000, 1000, 'kB');
});
