import { test } from '../onDisk';
import { reportRatio } from '../report';

test('the diary opens fast for a week with 200 entries', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, database, diary, navigate, remcost, removal }) => {
    await database.qp({ query: 'DELETE FROM Diary' });
    const today = diary.wrapper('today').start;
    const nextWeek = diary.wrapper('next week').start;
    const entries = Array.from({ length: 205 }, (_, index) => ({
      ddid: String(9000 + index),
      rpidnumber: `B${index}`,
      dddateiso: String(index < 5 ? today : nextWeek),
      dddesc: 'Uplift',
      ddtime: '08:00',
      dddiary: 'O',
      ddassigned: 'JS',
      ddlabact: 'JS,KB,AB',
    }));
    const crewLines = entries.flatMap(({ ddid, rpidnumber }) =>
      ['501', '502', '503'].map((inid) => ({ ddid, rpidnumber, inid, rctype: 'Labour', rcconfirmed: 'Unconfirmed' })),
    );
    const jobs = entries.map(({ rpidnumber }) => ({ rnumber: rpidnumber, rlast: 'Hartmann', rfadd1: '12 Mill Lane' }));
    await diary.save(entries, { bypass: true });
    await remcost.save(crewLines, { bypass: true });
    await removal.save(jobs, { bypass: true });
    const measureOpening = (range: string) => async () => {
      await navigate.toPage('about.html');
      return bench.measureTime(async () => {
        await navigate.toPage(`diarySearch.html?call=daily&search=${range}`);
        while (!document.querySelector('#diarySearchList .item')) await new Promise((resolve) => setTimeout(resolve));
        // To read a size makes the browser lay out the page, which belongs to the time of the opening.
        return document.body.offsetHeight;
      });
    };
    return bench.compare(9, { '200 entries': measureOpening('nextweek'), '5 only': measureOpening('today') });
  });
  reportRatio('A week of 200 diary entries with their crews, and a day of 5', times, 3);
});
