import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a busy week', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, database, diary, navigate, remcost, removal }) => {
    await database.qp({ query: 'DELETE FROM Diary' });
    const [today, nextWeek] = [diary.wrapper('today').start, diary.wrapper('next week').start];
    const entries = Array.from({ length: 205 }, (_, place) => ({
      ddid: String(9000 + place),
      rpidnumber: `B${place}`,
      dddateiso: String(place < 5 ? today : nextWeek),
      dddesc: 'Uplift',
      ddtime: '08:00',
      dddiary: 'O',
      ddassigned: 'JS',
      ddlabact: 'JS,KB,AB',
    }));
    const crews = entries.flatMap(({ ddid, rpidnumber }) =>
      ['501', '502', '503'].map((inid) => ({ ddid, rpidnumber, inid, rctype: 'Labour', rcconfirmed: 'Unconfirmed' })),
    );
    const jobs = entries.map(({ rpidnumber }) => ({ rnumber: rpidnumber, rlast: 'Hartmann', rfadd1: '12 Mill Lane' }));
    await diary.save(entries, { bypass: true });
    await remcost.save(crews, { bypass: true });
    await removal.save(jobs, { bypass: true });
    const open = (range: string) => async () => {
      await navigate.toPage('about.html');
      return bench.measureTime(async () => {
        await navigate.toPage(`diarySearch.html?call=daily&search=${range}`);
        while (!document.querySelector('#diarySearchList .item')) await new Promise((next) => setTimeout(next));
        return document.body.offsetHeight;
      });
    };
    return bench.compare(9, { '200 entries': open('nextweek'), '5 only': open('today') });
  });
  reportRatio('A week of 200 diary entries with their crews, and a day of 5', times, 3);
});
