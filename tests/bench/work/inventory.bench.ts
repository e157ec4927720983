import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a job of 5,000 items among 100,000', async ({ phone }) => {
  const appModules = await phone.appModules();
  const { read, added } = await appModules.evaluate(async ({ bench, database, loadCodesAll, remcost }) => {
    const bare = await bench.openDatabases();
    const fill = bench.fillJobsStatement(20, 5000);
    await database.qp({ query: fill.sql, values: fill.values });
    await bare([[fill]]);
    await database.save(
      'Code',
      { ctype: 'Setting', ccode: 'UseAutoInventoryNumbers', cvalue: 'Yes' },
      { bypass: true },
    );
    await loadCodesAll();

    const columns = await database.qp<{ name: string }>({ query: "SELECT name FROM pragma_table_info('Remcost')" });
    const kitchen = {
      // The fastest plain way to whole rows is one text for all of them: each cell costs a call into the engine.
      sql: `SELECT json_group_array(json_array(${columns.map(({ name }) => name)})) FROM (SELECT * FROM Remcost
        WHERE rpidnumber = ? AND rctype IN ('Furniture', 'Object') AND rcactuals = 'A'
        AND rcroom = ? ORDER BY cast(rcno AS integer))`,
      values: ['7', 'Kitchen'],
    };
    const add = (rp: string) => () =>
      bench.measureTime(() => remcost.add({ items: [{ ctype: 'Furniture', cdesc: 'Chair' }], estAct: 'A', rp }));
    return {
      read: await bench.compare(9, {
        ours: () =>
          bench.measureTime(() => remcost.get({ type: 'Furniture,Object', rp: '7', room: 'Kitchen', estAct: 'A' })),
        bare: () => bare([[kitchen]]),
      }),
      added: await bench.compare(200, { large: add('7'), small: add('100') }),
    };
  });
  reportRatio('The kitchen of a job of 5,000 items', read, 2);
  reportRatio('An item added to a job of 5,000, and to a new one', added, 1.2);
});
