import { test } from '../onDisk';
import { reportRatio } from '../report';

test('the inventory screen with a job of 5,000 lines', async ({ phone }) => {
  await phone.page.setViewportSize({ width: 1024, height: 768 });
  await phone.startWork();
  const appModules = await phone.appModules();
  const { opened, usual, added, raised, keyed, searched } = await appModules.evaluate(({ bench }) =>
    bench.measureInventory(),
  );
  reportRatio('5,000 lines opened, and bare statement and rows', opened, 2);
  reportRatio('190 lines opened, and 50', usual, 1.5);
  reportRatio('A tap adds a line to 5,000, and to 50', added, 2);
  reportRatio('A tap raises a quantity among 5,000, and 50', raised, 2);
  reportRatio('A quantity by keypad among 5,000, and 50', keyed, 2);
  reportRatio('A letter in a catalogue of 3,000, and of 100', searched, 2);
});
