import { test } from '../onDisk';
import { report } from '../report';

test('a long form', async ({ phone }) => {
  await phone.startWork();
  const tavu = await phone.tavu();
  const times = await tavu.evaluate(async ({ bench }) => bench.compare(15, await bench.showForm()));
  report('A form of 60 fields, and the same as bare inputs', times, 1.5);
});
