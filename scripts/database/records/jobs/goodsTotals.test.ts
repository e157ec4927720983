import { expect, test } from 'vitest';
import { database } from '#database/database';
import { remcost } from '../items/remcost';
import { configureOffice, prepareTestDevice } from '../items/remcost.fixture';
import { updateJobTotals } from './jobTotals';
import { removal } from './removal';

const line = (rcest: string, rccubetot: string, more = {}) => ({
  rpidnumber: '1234',
  rctype: 'Furniture',
  rcinvent: 'Y',
  rcactuals: 'E',
  rcdesc: 'Chair',
  rcest,
  rccubetot,
  rckgstotal: '5.5',
  rclbstotal: 'heavy',
  ...more,
});

const estimate = [
  line('1', '0.1'),
  line('2', '0.2', { rctype: 'Packing' }),
  line('4', '9', { rcto: 'Not Going' }),
  line('7', '9', { rcdesc: 'Item Voided' }),
];
const otherLines = [line('1', '12', { rctype: 'Vehicle' }), line('1', '12', { rcinvent: '' })];
const unknownItem = line('1', '0', { rcactuals: 'A', rcdesc: 'Unknown Item', rckgstotal: '0' });

test.each([
  ['of the estimated items', [...estimate, ...otherLines], ['3', '0.3', '11', '24.26']],
  [
    'of the actual items, as soon as there are any',
    [...estimate, line('10', '20', { rcactuals: 'A', rclbstotal: '12' })],
    ['10', '20', '5.5', '12'],
  ],
  [
    'of all weights, in whichever unit they were entered',
    [line('1', '0.1'), line('1', '0.2', { rckgstotal: '', rclbstotal: '22.05' })],
    ['2', '0.3', '15.5', '34.18'],
  ],
  [
    'of the estimated items, if the actual ones have the quantity 0',
    [...estimate, line('0', '2', { rcactuals: 'A' })],
    ['3', '0.3', '11', '24.26'],
  ],
  ['of the estimated items, beside an unknown label', [...estimate, unknownItem], ['3', '0.3', '11', '24.26']],
  ['from the server, with nothing but an unknown label', [unknownItem], ['2', '21.00', '800', '1764']],
  [
    'of the actual items, also beside an unknown label',
    [...estimate, line('1', '0.2', { rcactuals: 'A' }), unknownItem],
    ['2', '0.2', '5.5', '12.13'],
  ],
  [
    'of the actual items, even if these have no volume and weight',
    [...estimate, line('40', '0', { rcactuals: 'A', rckgstotal: '0' })],
    ['40', '0', '0', '0'],
  ],
  ['of 0 if all items are voided', estimate.slice(3), ['0', '0', '0', '0']],
  ['from the server, if there are no items', otherLines, ['2', '21.00', '800', '1764']],
])('a job gets the totals %s', async (_, lines, totals) => {
  await prepareTestDevice();
  const serverTotals = { rixpackages: '2', rmeters: '21.00', rkgs: '800', rlbs: '1764' };
  const jobs = ['1234', '1235'].map((rnumber) => ({ rnumber, ...serverTotals }));
  const [job = 0, other = 0] = await removal.save(jobs, { bypass: true });
  await remcost.save(lines);
  await updateJobTotals(job);
  const readTotals = async (id: number) => {
    const [row] = await removal.getByTid(id);
    return [row?.rixpackages, row?.rmeters, row?.rkgs, row?.rlbs];
  };
  // The weights are only calculated if the company wants it.
  expect(await readTotals(job)).toEqual([...totals.slice(0, 2), '800', '1764']);
  configureOffice({}, { CalcWeightFromInventory: 'Y' });
  await updateJobTotals(job);
  expect(await readTotals(job)).toEqual(totals);
  expect(await readTotals(other)).toEqual(Object.values(serverTotals));
});

test('calculated totals are never sent, and those of the server return when the last item is deleted', async () => {
  await prepareTestDevice();
  const [job = 0] = await removal.save({ rnumber: '1234', rmeters: '35', rixpackages: '' }, { bypass: true });
  const ids = await remcost.save([line('1', '0.8'), line('1', '0.4')]);
  const volumes: (string | undefined)[] = [];
  const recalculate = async () => {
    await updateJobTotals(job);
    volumes.push((await removal.getByTid(job))[0]?.rmeters);
  };
  await recalculate();
  await removal.save({ tableID: job, rmeters: '40' }, { bypass: true });
  await recalculate();
  for (const id of ids) {
    await remcost.del(id);
    await recalculate();
  }
  expect(volumes).toEqual(['1.2', '1.2', '0.4', '40']);
  expect(await removal.getByTid(job)).toMatchObject([{ rixpackages: '' }]);
  expect(await database.q({ table: 'Sync', conditions: [{ name: 'stable', op: 'eq', val: 'Removal' }] })).toEqual([]);
});

test('a volume that the user has entered stays until it is sent', async () => {
  await prepareTestDevice();
  const [job = 0] = await removal.save({ rnumber: '1234', rmeters: '35' }, { bypass: true });
  await remcost.save(line('1', '0.8'));
  await updateJobTotals(job);
  await removal.save({ tableID: job, rmeters: '30' });
  await updateJobTotals(job);
  expect(await removal.getByTid(job)).toMatchObject([{ rmeters: '30', rixpackages: '1' }]);
  await database.clearSyncTable();
  await updateJobTotals(job);
  expect(await removal.getByTid(job)).toMatchObject([{ rmeters: '0.8' }]);
});
