import { test } from '../onDisk';
import { reportRatio } from '../report';

test('items of a job are read and added fast, although the device has 100,000 items', async ({ phone }) => {
  const appModules = await phone.appModules();
  const { read, added } = await appModules.evaluate(async ({ bench, database, loadCodesAll, remcost }) => {
    const runBareSql = await bench.openDatabases();
    const addItems = bench.fillJobsStatement(20, 5000);
    await database.qp({ query: addItems.sql, values: addItems.values });
    await runBareSql([[addItems]]);
    await database.save(
      'Code',
      { ctype: 'Setting', ccode: 'UseAutoInventoryNumbers', cvalue: 'Yes' },
      { bypass: true },
    );
    await loadCodesAll();

    const columns = await database.qp<{ name: string }>({ query: "SELECT name FROM pragma_table_info('Remcost')" });
    const readKitchen = {
      // The fastest way to read whole rows is one text with all of them. Otherwise, each value needs a call to SQLite.
      sql: `SELECT json_group_array(json_array(${columns.map(({ name }) => name)})) FROM (SELECT * FROM Remcost
        WHERE rpidnumber = ? AND rctype IN ('Furniture', 'Object') AND rcactuals = 'A'
        AND rcroom = ? ORDER BY cast(rcno AS integer))`,
      values: ['7', 'Kitchen'],
    };
    const measureAdding = (rp: string) => () =>
      bench.measureTime(() => remcost.add({ items: [{ ctype: 'Furniture', cdesc: 'Chair' }], estAct: 'A', rp }));
    return {
      read: await bench.compare(9, {
        ours: () =>
          bench.measureTime(() => remcost.get({ type: 'Furniture,Object', rp: '7', room: 'Kitchen', estAct: 'A' })),
        bare: () => runBareSql([[readKitchen]]),
      }),
      added: await bench.compare(200, { large: measureAdding('7'), small: measureAdding('100') }),
    };
  });
  reportRatio('The kitchen of a job of 5,000 items', read, 2);
  reportRatio('An item added to a job of 5,000, and to a new one', added, 1.2);
});
