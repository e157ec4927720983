import { describe, expect, test } from 'vitest';
import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { workedHours } from '#values/time/hours';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, workOnBothPhones } from '../twoPhones/bothPhones';

const VISIT = '90004';
const day = '2026-05-12';

/** "08:00-16:30"; what is not known yet is left out. */
function line(rctype: string, times: string) {
  const [rcstart = '', rcfinish = ''] = times.split('-');
  const rcact = rcfinish && String(workedHours(rcstart, rcfinish, 0));
  return { rpidnumber: JOB, ddid: VISIT, rctype, inid: '777', rcdateiso: day, rcstart, rcfinish, rcact };
}

const said = (lines: readonly object[]) =>
  (lines as Remcost[]).map(({ rcstart = '', rcfinish = '' }) => `${rcstart}-${rcfinish}`).sort();

describe.each(sendingOrders)('beside what the office has planned meanwhile, %s before %s', (...order) => {
  test.each<[string, string, planned: string[], entered: Record<string, string>, string[]]>([
    ['a truck drives twice', 'Vehicle', ['08:00'], { JS: '13:00-17:00' }, ['08:00-', '13:00-17:00']],
    ['the second trip of a truck has no times yet', 'Vehicle', ['08:00'], { JS: '' }, ['-', '08:00-']],
    ['both enter one second trip', 'Vehicle', ['08:00'], { JS: '13:00', KB: '13:00' }, ['08:00-', '13:00-']],
    ['a man works in the afternoon too', 'Labour', ['08:00'], { KB: '13:00-17:00' }, ['08:00-', '13:00-17:00']],
    ['a man was planned without times', 'Labour', [''], { JS: '08:00-12:00' }, ['08:00-12:00']],
    [
      'a man who was planned without times works twice',
      'Labour',
      [''],
      { JS: '08:00-12:00', KB: '13:00-17:00' },
      ['08:00-12:00', '13:00-17:00'],
    ],
    [
      'one of three hired men under one code is booked again',
      'Labour',
      ['08:00', '08:00', '08:00'],
      { JS: '08:00-16:30' },
      ['08:00-', '08:00-', '08:00-16:30'],
    ],
  ])('%s', async (_, rctype, planned, entered, expected) => {
    await device.editOfficeRows('Diary', {
      ddid: VISIT,
      rpidnumber: JOB,
      ddtype: 'O',
      dddateiso: day,
      ddtime: '08:00',
    });
    await workOnBothPhones(order, async () => {});
    await device.editOfficeRows(
      'Remcost',
      planned.map((times, n) => ({ ...line(rctype, times), rcid: `9000${n}` })),
    );
    await workOnBothPhones(order, async (name) => {
      const times = entered[name];
      if (times !== undefined)
        await database.save('Remcost', { ...line(rctype, times), rcunique: crypto.randomUUID() });
    });
    expect(said(await device.officeRows('Remcost', { ddid: VISIT }))).toEqual(expected);
    for (const name of order) {
      await switchToPhoneOf(name);
      expect(said(await remcost.get({ ddid: VISIT }))).toEqual(expected);
      expect(await device.pendingChanges()).toEqual([]);
    }
  });
});
