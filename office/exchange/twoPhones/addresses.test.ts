import { expect, test } from 'vitest';
import { custcon } from '#records/jobs/custcon';
import { JOB } from '../testDevice';
import { sendingOrders, workOnBothPhones } from './bothPhones';

const streets: Record<string, string> = { KB: '1 Red Lane', JS: '9 Blue Road' };

test.each(sendingOrders)('of two addresses that %s and %s add under one name, both stay', async (...order) => {
  await workOnBothPhones(order, async (name) => {
    const about = { rpidnumber: JOB, cctype: 'Storage 2', cctype1: 'Addresses', ccisdsp: 'N' };
    await custcon.save([{ ...about, ccadd1: streets[name], ccsuburb: 'Westerby' }]);
  });
  const added = (await custcon.get({ rp: JOB })).filter(({ ccadd1 }) => Object.values(streets).includes(ccadd1));
  expect(added).toHaveLength(2);
});
