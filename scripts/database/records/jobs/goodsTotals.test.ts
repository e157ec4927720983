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
const others = [line('1', '12', { rctype: 'Vehicle' }), line('1', '12', { rcinvent: '' })];
const unknown = line('1', '0', { rcactuals: 'A', rcdesc: 'Unknown Item', rckgstotal: '0' });

test.each([
  ['the estimate', [...estimate, ...others], ['3', '0.3', '11', '24.26']],
  [
    'the actual goods, once there are any',
    [...estimate, line('10', '20', { rcactuals: 'A', rclbstotal: '12' })],
    ['10', '20', '5.5', '12'],
  ],
  [
    'all that was weighed, in whichever unit',
    [line('1', '0.1'), line('1', '0.2', { rckgstotal: '', rclbstotal: '22.05' })],
    ['2', '0.3', '15.5', '34.18'],
  ],
  [
    'the estimate beside actual lines of no pieces',
    [...estimate, line('0', '2', { rcactuals: 'A' })],
    ['3', '0.3', '11', '24.26'],
  ],
  ['the estimate beside a label that nobody knows', [...estimate, unknown], ['3', '0.3', '11', '24.26']],
  ['what the office has said, with nothing but such a label', [unknown], ['2', '21.00', '800', '1764']],
  [
    'the goods that were packed, beside such a label too',
    [...estimate, line('1', '0.2', { rcactuals: 'A' }), unknown],
    ['2', '0.2', '5.5', '12.13'],
  ],
  [
    'nothing more than its actual goods say, beside an estimate',
    [...estimate, line('40', '0', { rcactuals: 'A', rckgstotal: '0' })],
    ['40', '0', '0', '0'],
  ],
  ['nothing when all is voided', estimate.slice(3), ['0', '0', '0', '0']],
  ['what the office has said, without goods', others, ['2', '21.00', '800', '1764']],
])('a job amounts to %s', async (_, lines, totals) => {
  await prepareTestDevice();
  const office21 = { rixpackages: '2', rmeters: '21.00', rkgs: '800', rlbs: '1764' };
  const jobs = ['1234', '1235'].map((rnumber) => ({ rnumber, ...office21 }));
  const [job = 0, other = 0] = await removal.save(jobs, { bypass: true });
  await remcost.save(lines);
  await updateJobTotals(job);
  const figures = async (id: number) => {
    const [row] = await removal.getByTid(id);
    return [row?.rixpackages, row?.rmeters, row?.rkgs, row?.rlbs];
  };
  // Without the company's word, the weights are the office's.
  expect(await figures(job)).toEqual([...totals.slice(0, 2), '800', '1764']);
  configureOffice({}, { CalcWeightFromInventory: 'Y' });
  await updateJobTotals(job);
  expect(await figures(job)).toEqual(totals);
  expect(await figures(other)).toEqual(Object.values(office21));
});

test('the office never hears of a count, and its latest figures stand there again once the last of the goods is gone', async () => {
  await prepareTestDevice();
  const [job = 0] = await removal.save({ rnumber: '1234', rmeters: '35', rixpackages: '' }, { bypass: true });
  const ids = await remcost.save([line('1', '0.8'), line('1', '0.4')]);
  const volumes: (string | undefined)[] = [];
  const count = async () => {
    await updateJobTotals(job);
    volumes.push((await removal.getByTid(job))[0]?.rmeters);
  };
  await count();
  await removal.save({ tableID: job, rmeters: '40' }, { bypass: true });
  await count();
  for (const id of ids) {
    await remcost.del(id);
    await count();
  }
  expect(volumes).toEqual(['1.2', '1.2', '0.4', '40']);
  expect(await removal.getByTid(job)).toMatchObject([{ rixpackages: '' }]);
  expect(await database.q({ table: 'Sync', conditions: [{ name: 'stable', op: 'eq', val: 'Removal' }] })).toEqual([]);
});

test('a volume that was typed stands until the office has it', async () => {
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
