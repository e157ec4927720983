import { test } from '../onDisk';
import { reportRatio } from '../report';

test('checking off a job of 5,000 items', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const { tick, open } = await appModules.evaluate(async ({ bench, database, navigate, current }) => {
    const fill = bench.fillJobsStatement(2, 5000);
    await database.qp({ query: fill.sql, values: fill.values });
    await database.qp({ query: "DELETE FROM Remcost WHERE rpidnumber = '2' AND cast(rcno AS integer) > 50" });
    await database.qp({
      query: "UPDATE Remcost SET rcinvent = 'Y', rcmarktypeall = 'In,Out' WHERE rpidnumber IN ('1', '2')",
    });

    const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    const firstTile = () => document.querySelector<HTMLElement>('#checkList .row');
    async function leave(rnumber: string): Promise<void> {
      await navigate.toPage('about.html');
      current.removal = { ...current.removal, rnumber };
      await painted();
    }
    async function enter(): Promise<void> {
      await navigate.toPage('checkList.html');
      while (!firstTile()) await new Promise(requestAnimationFrame);
      await painted();
    }
    const ticks = (job: string) => async () => {
      await leave(job);
      await enter();
      const times: number[] = [];
      for (let round = 0; round < 15; round++) {
        await database.qp({ query: 'SELECT 1' });
        await painted();
        times.push(await bench.measureTime(() => Promise.all([firstTile()?.click(), painted()])));
      }
      return bench.median(times);
    };
    // The fastest plain way: what tiles and counts need as one text, and an element for each of the first two screens.
    async function bare(): Promise<void> {
      const marks = [1, 2].flatMap((n) => ['off', 'by', 'location', 'date'].map((name) => `rcmark${name}${n}`));
      const [found] = await database.qp<{ text: string }>({
        query: `SELECT json_group_array(json_array(rcno, tableID, rcdesc, rcbarcode, rcto, rclocation, ${marks})) AS text
          FROM (SELECT * FROM Remcost WHERE rpidnumber = '1' AND rcactuals = 'A' ORDER BY cast(rcno AS integer))`,
      });
      const lines: string[][] = JSON.parse(found?.text ?? '[]');
      const tiles = document.createElement('div');
      for (const [textContent] of lines.slice(0, 120))
        tiles.append(Object.assign(document.createElement('button'), { textContent }));
      document.querySelector('.page:not([hidden])')?.prepend(tiles);
      await painted();
      tiles.remove();
    }
    const opening = (way: () => Promise<void>) => () => leave('1').then(() => bench.measureTime(way));
    return {
      tick: await bench.compare(3, { '5,000': ticks('1'), '50 items': ticks('2') }),
      open: await bench.compare(7, { ours: opening(enter), bare: opening(bare) }),
    };
  });
  reportRatio('A tick, to the painted tile and its counts', tick, 1.5);
  reportRatio('Check Off opens on 5,000 items', open, 2);
});
