import { test } from '../onDisk';
import { report, reportSingle } from '../report';

test('a long list', async ({ phone }) => {
  await phone.startWork();
  const tavu = await phone.tavu();
  const { times, late } = await tavu.evaluate(async ({ bench, navigate }) => {
    await navigate.toPage('test.html');
    const show = await bench.showRows();
    const times = await bench.compare(9, show);
    await show.list();
    return { times, late: await bench.lateFrames(300) };
  });
  report('5,000 list rows, and the same as bare elements', times, 1.5);
  reportSingle('Late frames, of 300, while scrolling through them', late, 15, 'frames');
});
