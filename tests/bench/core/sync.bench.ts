import { test } from '../onDisk';
import { reportRatio, reportValue } from '../report';

test('large messages', async ({ phone }) => {
  const appModules = await phone.appModules();
  const { received, block, sent } = await appModules.evaluate(async ({ bench, database, current, sync }) => {
    const bare = await bench.openDatabases();
    current.sync = { username: 'BENCH', password: '', salt: '' };
    const exchange = () => sync.sendRequest({ rpidnumber: '100201', silent: true }, 'withChanges');

    const blocks: number[] = [];
    let last = 0;
    // No two pieces have one label.
    const pieces = () =>
      Array.from({ length: 10_000 }, () => {
        const label = String(++last);
        return { ...bench.createItem(last), riid: label, rcbarcode: label, rcinvent: 'Y' };
      });
    const receive = async () => {
      bench.mockOfficeReply(JSON.stringify({ Reminvent: pieces() }));
      return bench.measureTime(async () => blocks.push(await bench.measureLongestBlock(exchange)));
    };
    const insert = () => bare([pieces().map(bench.insertStatement)]);
    const received = await bench.compare(5, { ours: receive, bare: insert });
    if ((await database.recordCount('Remcost')) !== last / 2) throw new Error('Not all rows were stored.');

    // The office refuses them, so that they wait for the next round.
    const office = bench.mockOfficeReply('FALSE');
    const send = async () => {
      const start = performance.now();
      await exchange();
      return office.requestedAt - start;
    };
    const change = (count: number) => database.save('Remcost', Array(count).fill(bench.createItem(17)));
    await change(2500);
    const { few } = await bench.compare(5, { few: send });
    await change(7500);
    const { many } = await bench.compare(5, { many: send });
    return { received, block: bench.median(blocks), sent: { '10,000': many, '4 × 2,500': 4 * few } };
  });
  reportRatio('A reply of 10,000 rows, read and stored', received, 4.5);
  reportValue('The longest that a tap waits meanwhile', block, 50, 'ms');
  reportRatio('Pending changes made into a message', sent, 1.2);
});
