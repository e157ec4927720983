import { test } from '../onDisk';
import { reportRatio, reportValue } from '../report';

test('a long list', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const { times, late } = await appModules.evaluate(async ({ bench, navigate }) => {
    await navigate.toPage('test.html');
    const show = await bench.createListTimers();
    const times = await bench.compare(9, show);
    await show.list();
    return { times, late: await bench.countLateFrames(300) };
  });
  reportRatio('5,000 list rows, and the same as bare elements', times, 1.5);
  reportValue('Late frames, of 300, while scrolling through them', late, 15, 'frames');
});
