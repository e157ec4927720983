import { test } from '../onDisk';
import { reportRatio } from '../report';

test('the job page lists 5,000 jobs nearly as fast as a plain query', async ({ phone }) => {
  await phone.startWork();
  await phone.tap('Jobs');
  await phone.button('Sort').waitFor();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, database, removal }) => {
    const createJob = (_: unknown, index: number) => ({
      rnumber: `B${index}`,
      rname: `Customer ${index}`,
      rbrch: 'HAL',
      rtype: 'DOM',
      rstatus: 'W',
      rfsub: 'Hallbrook',
      rtsub: 'Westerby',
      rmeters: '21.5',
      rsminspectioniso: '2024-03-05',
    });
    await removal.save(Array.from({ length: 5000 }, createJob), { bypass: true });
    const [allButton, , tomorrowButton] = document.querySelectorAll<HTMLElement>('#searchGroup button');
    /** If all jobs are listed, the text is like "Showing 100 of 5012 records". */
    const listsAllJobs = () => /of 5\d{3} /.test(document.querySelector('#jobsView > p')?.textContent ?? '');
    const tapUntil = async (button: HTMLElement | undefined, shouldListAll: boolean) => {
      // Tap repeatedly, because a button ignores taps while its last action is running.
      while (listsAllJobs() !== shouldListAll) {
        button?.click();
        await new Promise((resolve) => setTimeout(resolve));
      }
      return document.body.offsetHeight;
    };
    const query = `SELECT tableID, rnumber, rname, rbrch, rtype, rfsub, rtsub, rsminspection, rtitle, rfirst, rlast,
      rstatus, rmeters, rlbs, rkgs, rsynctoken, rsminspectioniso, rsmtime FROM Removal`;
    const container = document.body.appendChild(document.createElement('div'));
    const showBareRows = async () => {
      const rows = (await database.qp({ query })).slice(0, 20);
      container.replaceChildren(
        ...rows.map((row) => Object.assign(document.createElement('p'), { textContent: row.rname })),
      );
      return document.body.offsetHeight;
    };
    return bench.compare(9, {
      ours: () => tapUntil(tomorrowButton, false).then(() => bench.measureTime(() => tapUntil(allButton, true))),
      bare: () => bench.measureTime(showBareRows),
    });
  });
  reportRatio('All of 5,000 jobs searched, and the bare statement with its rows', times, 2);
});

test('the summary of a job with 5,000 items opens fast', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, database, navigate, removal, setCurrentRemoval }) => {
    const addJob = async (rnumber: string, length: number) => {
      await removal.save({ rnumber, rlast: rnumber }, { bypass: true });
      const items = Array.from({ length }, (_, index) => ({ ...bench.createItem(index + 1, rnumber), rcinvent: 'Y' }));
      await database.save('Remcost', items, { bypass: true });
      return async () => {
        await navigate.toPage('about.html');
        await setCurrentRemoval(rnumber);
        const waitUntil = async (isTrue: () => unknown) => {
          while (!isTrue()) await new Promise((resolve) => setTimeout(resolve));
        };
        const time = await bench.measureTime(async () => {
          await navigate.toPage('jobSummary.html');
          await waitUntil(() => document.querySelector('#jobSummaryDiv') && !document.querySelector('.busy'));
          return document.body.offsetHeight;
        });
        await waitUntil(() => document.querySelector('#jobSummaryInventoryAct .item'));
        return time;
      };
    };
    return bench.compare(9, { '5,000': await addJob('B1', 5000), '50 only': await addJob('B2', 50) });
  });
  reportRatio('First screen of the summary of 5,000 lines, and of 50', times, 2);
});
