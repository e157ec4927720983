import { beforeEach, expect, test } from 'vitest';
import { code } from '../codes/code';
import { removal } from '../jobs/removal';
import { remcost } from './remcost';
import { prepareTestDevice } from './remcost.fixture';

beforeEach(prepareTestDevice);

test('lines can be read with their codes and jobs, which are empty records if they no longer exist', async () => {
  await code.save([
    { ctype: 'Labour', ccode: '5', cdesc: 'Driver' },
    { ctype: 'Object', ccode: '5', cdesc: 'Vase' },
  ]);
  await removal.save({ rnumber: '1', rlast: 'Smith' });
  await remcost.save([
    { rctype: 'Object', inid: '5', rcno: '1', rpidnumber: '1' },
    { rctype: 'Object', inid: '', rcno: '2', rpidnumber: '9' },
  ]);
  expect((await remcost.getCode({ type: 'Object' })).map((pair) => pair.code.cdesc)).toEqual(['Vase', undefined]);
  expect((await remcost.getRemovals()).map((pair) => pair.removal.rlast)).toEqual(['Smith', undefined]);
});

test('getTypeByRp finds lines of the given types, and getResources finds all lines but furniture', async () => {
  const [van, driver] = await remcost.save([
    { rctype: 'Vehicle', rpidnumber: '1', ddid: '5' },
    { rctype: 'Labour', rcno: '45', rpidnumber: '1' },
    { rctype: 'Furniture', rpidnumber: '1' },
  ]);
  expect((await remcost.getTypeByRp('Vehicle,Labour', '1', '5')).map(({ tableID }) => tableID)).toEqual([van]);
  expect((await remcost.getResources({ rp: '1' })).map(({ tableID }) => tableID)).toEqual([van, driver]);
});
