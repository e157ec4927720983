import { expect, test } from 'vitest';
import { custcon } from '#records/jobs/custcon';
import { JOB } from '../testDevice';
import { sendingOrders, workOnBothPhones } from './bothPhones';

const streetsByUser: Record<string, string> = { KB: '1 Red Lane', JS: '9 Blue Road' };

test.each(sendingOrders)(
  'if %s and %s add different addresses under the same name, the job has both afterwards',
  async (...order) => {
    await workOnBothPhones(order, async (name) => {
      const addressType = { rpidnumber: JOB, cctype: 'Storage 2', cctype1: 'Addresses', ccisdsp: 'N' };
      await custcon.save([{ ...addressType, ccadd1: streetsByUser[name], ccsuburb: 'Westerby' }]);
    });
    const contacts = await custcon.get({ rp: JOB });
    expect(contacts.filter(({ ccadd1 }) => Object.values(streetsByUser).includes(ccadd1))).toHaveLength(2);
  },
);
