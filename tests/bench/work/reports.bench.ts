import { test } from '../onDisk';
import { reportRatio } from '../report';

test('the preview of a long inventory', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bb, bench, database, navigate, removal }) => {
    await removal.save({ rnumber: 'B1', rlast: 'Large' }, { bypass: true });
    const line = (_: unknown, place: number) => ({ ...bench.createItem(place + 1, 'B1'), rcinvent: 'Y' });
    await database.save('Remcost', Array.from({ length: 5000 }, line), { bypass: true });
    const until = async (isThere: () => unknown, pause = 0) => {
      while (!(await isThere())) await new Promise((next) => setTimeout(next, pause));
    };

    let round = 0;
    async function ours() {
      const rptitle = `Inventory ${++round}`;
      bb.set('ReportSettings', { rp: 'B1', rpname: 'InventoryListing', rptitle, inventactest: 'Actual' });
      const time = await bench.measureTime(async () => {
        await navigate.toPage('report.html');
        await until(() => document.querySelector('#reportInventory tbody tr') && !document.querySelector('.busy'));
        return document.body.offsetHeight;
      });
      await until(() => document.querySelectorAll('#reportInventory tbody tr:not(.reportGroup)').length === 5000, 200);
      await navigate.toPage('about.html');
      // The PDF in the making would slow the other way down.
      const query = `SELECT tableID FROM File WHERE fidesc = '${rptitle}'`;
      await until(async () => (await database.qp({ query })).length, 200);
      return time;
    }

    async function bare() {
      const table = document.createElement('table');
      const time = await bench.measureTime(async () => {
        const query = `SELECT rcno, rcdesc, rccondition, rcroom, rcest, rccubetot FROM Remcost WHERE rpidnumber = 'B1'`;
        const rows = await database.qp({ query });
        // As many as the preview shows before it draws the others.
        for (const row of rows.slice(0, 250)) {
          const cells = table.appendChild(document.createElement('tr'));
          for (const value of Object.values(row)) cells.insertCell().textContent = String(value);
        }
        return document.body.appendChild(table).offsetHeight;
      });
      table.remove();
      return time;
    }
    return bench.compare(3, { ours, bare });
  });
  reportRatio('Preview of an inventory of 5,000 lines, and its first rows bare', times, 7);
});

test('a paper with twelve photos under the pen', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bb, bench, database, media, navigate, removal }) => {
    await removal.save([{ rnumber: 'B1' }, { rnumber: 'B2' }], { bypass: true });
    const [, fidata] = (await media.resizeImage(1024, bench.createDetailedPicture().toDataURL('image/jpeg'))).split(
      ',',
    );
    await database.save('File', Array(12).fill({ rpidnumber: 'B1', fiencoding: 'image/jpeg', fidata }), {
      bypass: true,
    });
    const until = async (isThere: () => unknown) => {
      while (!(await isThere())) await new Promise(requestAnimationFrame);
    };

    let round = 0;
    const sign = (rp: string) => async () => {
      const rptitle = `Summary ${++round}`;
      bb.set('ReportSettings', { rp, rpname: 'JobSummary', rptitle, signatures: 'client' });
      await navigate.toPage('report.html');
      // The PDF in the making would slow the pad down.
      await until(async () => (await database.qp({ query: `SELECT 1 FROM File WHERE fidesc = '${rptitle}'` })).length);
      const time = await bench.measureTime(() => {
        document.querySelector<HTMLElement>('.reportCanvas button')!.click();
        return until(() => document.querySelector('[role=dialog] canvas'));
      });
      [...document.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === 'Cancel')!.click();
      await navigate.toPage('about.html');
      return time;
    };
    return bench.compare(7, { photos: sign('B1'), none: sign('B2') });
  });
  reportRatio('From a tap on the box to the pad: 12 photos, none', times, 1.5);
});
