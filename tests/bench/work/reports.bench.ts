import { test } from '../onDisk';
import { reportRatio } from '../report';

test('the report of an inventory with 5,000 items shows its first rows fast', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bb, bench, database, navigate, removal }) => {
    await removal.save({ rnumber: 'B1', rlast: 'Large' }, { bypass: true });
    const items = Array.from({ length: 5000 }, (_, index) => ({ ...bench.createItem(index + 1, 'B1'), rcinvent: 'Y' }));
    await database.save('Remcost', items, { bypass: true });
    const waitUntil = async (isTrue: () => unknown, pause = 0) => {
      while (!(await isTrue())) await new Promise((resolve) => setTimeout(resolve, pause));
    };

    let round = 0;
    async function measureReport() {
      const rptitle = `Inventory ${++round}`;
      bb.set('ReportSettings', { rp: 'B1', rpname: 'InventoryListing', rptitle, inventactest: 'Actual' });
      const time = await bench.measureTime(async () => {
        await navigate.toPage('report.html');
        await waitUntil(() => document.querySelector('#reportInventory tbody tr') && !document.querySelector('.busy'));
        return document.body.offsetHeight;
      });
      const countRows = () => document.querySelectorAll('#reportInventory tbody tr:not(.reportGroup)').length;
      await waitUntil(() => countRows() === 5000, 200);
      await navigate.toPage('about.html');
      // Wait until the PDF of the report is stored. Otherwise, writing it would slow down the next measurement.
      const query = `SELECT tableID FROM File WHERE fidesc = '${rptitle}'`;
      await waitUntil(async () => (await database.qp({ query })).length, 200);
      return time;
    }

    async function measureBareTable() {
      const table = document.createElement('table');
      const time = await bench.measureTime(async () => {
        const query = `SELECT rcno, rcdesc, rccondition, rcroom, rcest, rccubetot FROM Remcost WHERE rpidnumber = 'B1'`;
        const rows = await database.qp({ query });
        // The report shows 250 rows first, and adds the others later.
        for (const row of rows.slice(0, 250)) {
          const cells = table.appendChild(document.createElement('tr'));
          for (const value of Object.values(row)) cells.insertCell().textContent = String(value);
        }
        return document.body.appendChild(table).offsetHeight;
      });
      table.remove();
      return time;
    }
    return bench.compare(3, { ours: measureReport, bare: measureBareTable });
  });
  reportRatio('Preview of an inventory of 5,000 lines, and its first rows bare', times, 7);
});

test('the signature pad of a report opens as fast with twelve photos as without any', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bb, bench, database, media, navigate, removal }) => {
    await removal.save([{ rnumber: 'B1' }, { rnumber: 'B2' }], { bypass: true });
    const photoUrl = await media.resizeImage(1024, bench.createDetailedPicture().toDataURL('image/jpeg'));
    const [, fidata] = photoUrl.split(',');
    await database.save('File', Array(12).fill({ rpidnumber: 'B1', fiencoding: 'image/jpeg', fidata }), {
      bypass: true,
    });
    const waitUntil = async (isTrue: () => unknown) => {
      while (!(await isTrue())) await new Promise(requestAnimationFrame);
    };

    let round = 0;
    const measurePadOpening = (rp: string) => async () => {
      const rptitle = `Summary ${++round}`;
      bb.set('ReportSettings', { rp, rpname: 'JobSummary', rptitle, signatures: 'client' });
      await navigate.toPage('report.html');
      // Wait until the PDF of the report is stored. Otherwise, writing it would slow down the pad.
      const query = `SELECT 1 FROM File WHERE fidesc = '${rptitle}'`;
      await waitUntil(async () => (await database.qp({ query })).length);
      const time = await bench.measureTime(() => {
        document.querySelector<HTMLElement>('.reportCanvas button')!.click();
        return waitUntil(() => document.querySelector('[role=dialog] canvas'));
      });
      [...document.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === 'Cancel')!.click();
      await navigate.toPage('about.html');
      return time;
    };
    return bench.compare(7, { photos: measurePadOpening('B1'), none: measurePadOpening('B2') });
  });
  reportRatio('From a tap on the box to the pad: 12 photos, none', times, 1.5);
});
