/*
 * Has two users each add an address under the same name to one job before either hears of the
 * other, in both orders of sending. The listener gathers the notices from both phones in one list,
 * so the single entry expected at the end shows that only one was given.
 */
import { expect, test } from 'vitest';
import { custcon } from '#records/jobs/custcon';
import { events } from '#session/events';
import { bothWork, orders } from './bothPhones';
import { JOB } from './testDevice';

const streets: Record<string, string> = { KB: '1 Red Lane', JS: '9 Blue Road' };

test.each(orders)(
  'of two addresses that %s and %s add under one name, both stay, and one of them reads of it',
  async (...order) => {
    const told: unknown[] = [];
    const stop = events.on('notice', ({ params }) => told.push(params));
    await bothWork(order, async (name) => {
      const about = { rpidnumber: JOB, cctype: 'Storage 2', cctype1: 'Addresses', ccisdsp: 'N' };
      await custcon.save([{ ...about, ccadd1: streets[name], ccsuburb: 'Westerby' }]);
    });
    stop();
    const added = (await custcon.get({ rp: JOB })).filter(({ ccadd1 }) => Object.values(streets).includes(ccadd1));
    expect([added.length, told]).toEqual([2, [`${JOB}: Storage 2`]]);
  },
);
