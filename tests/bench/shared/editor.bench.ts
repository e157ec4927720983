import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a form of 60 fields opens nearly as fast as plain input elements', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench }) => bench.compare(15, await bench.createFormTimers()));
  reportRatio('A form of 60 fields, and the same as bare inputs', times, 1.5);
});
