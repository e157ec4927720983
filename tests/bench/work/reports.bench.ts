import { test } from '../onDisk';
import { report } from '../report';

test('the preview of a long inventory', async ({ phone }) => {
  await phone.startWork();
  const tavu = await phone.tavu();
  const times = await tavu.evaluate(async ({ bb, bench, database, navigate, removal }) => {
    await removal.save({ rnumber: 'B1', rlast: 'Large' }, { bypass: true });
    const line = (_: unknown, place: number) => ({ ...bench.item(place + 1, 'B1'), rcinvent: 'Y' });
    await database.save('Remcost', Array.from({ length: 5000 }, line), { bypass: true });
    const until = async (isThere: () => unknown, pause = 0) => {
      while (!(await isThere())) await new Promise((next) => setTimeout(next, pause));
    };

    let round = 0;
    async function ours() {
      const rptitle = `Inventory ${++round}`;
      bb.set('ReportSettings', { rp: 'B1', rpname: 'InventoryListing', rptitle, inventactest: 'Actual' });
      const time = await bench.timed(async () => {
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
      const time = await bench.timed(async () => {
        const query = `SELECT rcno, rcdesc, rccondition, rcroom, rcest, rccubetot FROM Remcost WHERE rpidnumber = 'B1'`;
        for (const row of await database.qp({ query })) {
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
  report('Preview of an inventory of 5,000 lines, and its bare rows', times, 2);
});
