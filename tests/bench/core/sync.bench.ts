/*
 * Measures a synchronisation in the page with a mocked server: first receiving 10,000 new items,
 * then preparing pending changes for sending. Receiving is compared with plain inserts, and the
 * longest pause of the page is recorded along the way. Sending is measured with 2,500 and then
 * 10,000 pending changes, which add up in the same database.
 */
import { test } from '../onDisk';
import { reportRatio, reportValue } from '../report';

test('the app receives and sends 10,000 rows fast, and reacts to taps meanwhile', async ({ phone }) => {
  const appModules = await phone.appModules();
  const { received, block, sent } = await appModules.evaluate(async ({ bench, database, current, sync }) => {
    const runBareSql = await bench.openDatabases();
    current.sync = { username: 'BENCH', password: '', salt: '' };
    const syncJob = () => sync.sendRequest({ rpidnumber: '100201', silent: true }, 'withChanges');

    const blocks: number[] = [];
    // Both timers draw from this counter, so no number occurs twice. Five rounds of 2 × 10,000
    // items bring it to 100,000, of which the app has to hold 50,000.
    let lastNumber = 0;
    // Each item gets its own barcode. The app would compare items with the same one, to find duplicates.
    const createItems = () =>
      Array.from({ length: 10_000 }, () => {
        const label = String(++lastNumber);
        return { ...bench.createItem(lastNumber), riid: label, rcbarcode: label, rcinvent: 'Y' };
      });
    const receiveItems = async () => {
      bench.mockServerReply(JSON.stringify({ Reminvent: createItems() }));
      // One run gives two results: the whole duration is returned, and the longest pause goes into
      // `blocks`.
      return bench.measureTime(async () => blocks.push(await bench.measureLongestBlock(syncJob)));
    };
    const insertItems = () => runBareSql([createItems().map(bench.insertStatement)]);
    const received = await bench.compare(5, { ours: receiveItems, bare: insertItems });
    // The other half of the items is in the plain database.
    if ((await database.recordCount('Remcost')) !== lastNumber / 2) throw new Error('Not all rows were stored.');

    // The server refuses the changes, so that they are still pending in the next round.
    const server = bench.mockServerReply('FALSE');
    const measureSending = async () => {
      const start = performance.now();
      await syncJob();
      // The time ends when `fetch` is called, so handling the reply doesn't count.
      return server.requestedAt - start;
    };
    const addPendingChanges = (count: number) => database.save('Remcost', Array(count).fill(bench.createItem(17)));
    await addPendingChanges(2500);
    // These two can't take turns as other timers do, because the 2,500 changes have to be measured
    // before 7,500 more join them.
    const { few } = await bench.compare(5, { few: measureSending });
    await addPendingChanges(7500);
    const { many } = await bench.compare(5, { many: measureSending });
    return { received, block: bench.median(blocks), sent: { '10,000': many, '4 × 2,500': 4 * few } };
  });
  reportRatio('A reply of 10,000 rows, read and stored', received, 4.5);
  reportValue('The longest that a tap waits meanwhile', block, 50, 'ms');
  reportRatio('Pending changes made into a message', sent, 1.2);
});
