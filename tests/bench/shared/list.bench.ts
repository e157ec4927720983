import { test } from '../onDisk';
import { reportRatio, reportValue } from '../report';

test('a list of 5,000 rows opens nearly as fast as plain elements, and scrolls smoothly', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const { times, lateFrames } = await appModules.evaluate(async ({ bench, navigate }) => {
    await navigate.toPage('test.html');
    const timers = await bench.createListTimers();
    const times = await bench.compare(9, timers);
    // Show the list once more, because the last timer has shown the plain elements.
    await timers.list();
    return { times, lateFrames: await bench.countLateFrames(300) };
  });
  reportRatio('5,000 list rows, and the same as bare elements', times, 1.5);
  reportValue('Late frames, of 300, while scrolling through them', lateFrames, 15, 'frames');
});
