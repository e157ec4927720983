import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a search among many jobs', async ({ phone }) => {
  await phone.startWork();
  await phone.tap('Jobs');
  await phone.button('Sort').waitFor();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, database, removal }) => {
    const job = (_: unknown, place: number) => ({
      rnumber: `B${place}`,
      rname: `Customer ${place}`,
      rbrch: 'HAL',
      rtype: 'DOM',
      rstatus: 'W',
      rfsub: 'Hallbrook',
      rtsub: 'Westerby',
      rmeters: '21.5',
      rsminspectioniso: '2024-03-05',
    });
    await removal.save(Array.from({ length: 5000 }, job), { bypass: true });
    const [all, , tomorrow] = document.querySelectorAll<HTMLElement>('#searchGroup button');
    const isWhole = () => /of 5\d{3} /.test(document.querySelector('#jobsView > p')?.textContent ?? '');
    const press = async (button: HTMLElement | undefined, wanted: boolean) => {
      // A button that is still at work ignores a tap.
      while (isWhole() !== wanted) {
        button?.click();
        await new Promise((next) => setTimeout(next));
      }
      return document.body.offsetHeight;
    };
    const query = `SELECT tableID, rnumber, rname, rbrch, rtype, rfsub, rtsub, rsminspection, rtitle, rfirst, rlast,
      rstatus, rmeters, rlbs, rkgs, rsynctoken, rsminspectioniso, rsmtime FROM Removal`;
    const place = document.body.appendChild(document.createElement('div'));
    const bare = async () => {
      const rows = (await database.qp({ query })).slice(0, 20);
      place.replaceChildren(
        ...rows.map((row) => Object.assign(document.createElement('p'), { textContent: row.rname })),
      );
      return document.body.offsetHeight;
    };
    return bench.compare(9, {
      ours: () => press(tomorrow, false).then(() => bench.measureTime(() => press(all, true))),
      bare: () => bench.measureTime(bare),
    });
  });
  reportRatio('All of 5,000 jobs searched, and the bare statement with its rows', times, 2);
});

test('the summary of a large job', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, database, navigate, removal, setCurrentRemoval }) => {
    const make = async (rnumber: string, length: number) => {
      await removal.save({ rnumber, rlast: rnumber }, { bypass: true });
      const lines = Array.from({ length }, (_, place) => ({ ...bench.createItem(place + 1, rnumber), rcinvent: 'Y' }));
      await database.save('Remcost', lines, { bypass: true });
      return async () => {
        await navigate.toPage('about.html');
        await setCurrentRemoval(rnumber);
        const until = async (isThere: () => unknown) => {
          while (!isThere()) await new Promise((next) => setTimeout(next));
        };
        const time = await bench.measureTime(async () => {
          await navigate.toPage('jobSummary.html');
          await until(() => document.querySelector('#jobSummaryDiv') && !document.querySelector('.busy'));
          return document.body.offsetHeight;
        });
        await until(() => document.querySelector('#jobSummaryInventoryAct .item'));
        return time;
      };
    };
    return bench.compare(9, { '5,000': await make('B1', 5000), '50 only': await make('B2', 50) });
  });
  reportRatio('First screen of the summary of 5,000 lines, and of 50', times, 2);
});
