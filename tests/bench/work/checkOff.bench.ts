import { test } from '../onDisk';
import { reportRatio } from '../report';

test('Check Off opens fast with 5,000 items, and a tick is as fast as with 50', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const { tick, open } = await appModules.evaluate(async ({ bench, database, navigate, current }) => {
    // Job 1 has 5,000 items, and job 2 keeps 50 of them.
    const addItems = bench.fillJobsStatement(2, 5000);
    await database.qp({ query: addItems.sql, values: addItems.values });
    await database.qp({ query: "DELETE FROM Remcost WHERE rpidnumber = '2' AND cast(rcno AS integer) > 50" });
    await database.qp({
      query: "UPDATE Remcost SET rcinvent = 'Y', rcmarktypeall = 'In,Out' WHERE rpidnumber IN ('1', '2')",
    });

    const waitForPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    const findFirstTile = () => document.querySelector<HTMLElement>('#checkList .row');
    async function leavePageAndSelectJob(rnumber: string): Promise<void> {
      await navigate.toPage('about.html');
      current.removal = { ...current.removal, rnumber };
      await waitForPaint();
    }
    async function openCheckOff(): Promise<void> {
      await navigate.toPage('checkList.html');
      while (!findFirstTile()) await new Promise(requestAnimationFrame);
      await waitForPaint();
    }
    const measureTicks = (job: string) => async () => {
      await leavePageAndSelectJob(job);
      await openCheckOff();
      const times: number[] = [];
      for (let round = 0; round < 15; round++) {
        // Wait until the last tick is stored.
        await database.qp({ query: 'SELECT 1' });
        await waitForPaint();
        times.push(await bench.measureTime(() => Promise.all([findFirstTile()?.click(), waitForPaint()])));
      }
      return bench.median(times);
    };
    /**
     * The fastest plain way to open the page: reads all values that its tiles and counts need as one text, and adds
     * plain elements for the tiles of the first two screens.
     */
    async function openBareTiles(): Promise<void> {
      const resultColumns = [1, 2].flatMap((checkNumber) =>
        ['off', 'by', 'location', 'date'].map((name) => `rcmark${name}${checkNumber}`),
      );
      const [result] = await database.qp<{ text: string }>({
        query: `SELECT json_group_array(json_array(rcno, tableID, rcdesc, rcbarcode, rcto, rclocation, ${resultColumns})) AS text
          FROM (SELECT * FROM Remcost WHERE rpidnumber = '1' AND rcactuals = 'A' ORDER BY cast(rcno AS integer))`,
      });
      const lines: string[][] = JSON.parse(result?.text ?? '[]');
      const tiles = document.createElement('div');
      for (const [textContent] of lines.slice(0, 120))
        tiles.append(Object.assign(document.createElement('button'), { textContent }));
      document.querySelector('.page:not([hidden])')?.prepend(tiles);
      await waitForPaint();
      tiles.remove();
    }
    const measureOpening = (open: () => Promise<void>) => () =>
      leavePageAndSelectJob('1').then(() => bench.measureTime(open));
    return {
      tick: await bench.compare(3, { '5,000': measureTicks('1'), '50 items': measureTicks('2') }),
      open: await bench.compare(7, { ours: measureOpening(openCheckOff), bare: measureOpening(openBareTiles) }),
    };
  });
  reportRatio('A tick, to the painted tile and its counts', tick, 1.5);
  reportRatio('Check Off opens on 5,000 items', open, 2);
});
