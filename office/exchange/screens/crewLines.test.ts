import { describe, expect, test } from 'vitest';
import { database } from '#database/database';
import type { JobLine } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { workedHours } from '#values/time/hours';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, workOnBothPhones } from '../twoPhones/bothPhones';

/*
 * A line says when a person or vehicle has worked at an appointment. The office plans lines while the crew enters some
 * without a network. Two lines for the same shift are merged, but somebody may also work twice on one day.
 *
 * In these tests, the times of a line are written as "08:00-16:30". A time that isn't known yet is left out, as in
 * "08:00-".
 */

const APPOINTMENT = '90004';
const DAY = '2026-05-12';

function createLine(rctype: string, times: string) {
  const [rcstart = '', rcfinish = ''] = times.split('-');
  const rcact = rcfinish && String(workedHours(rcstart, rcfinish, 0));
  return { rpidnumber: JOB, ddid: APPOINTMENT, rctype, inid: '777', rcdateiso: DAY, rcstart, rcfinish, rcact };
}

const timesOf = (lines: readonly object[]) =>
  (lines as JobLine[]).map(({ rcstart = '', rcfinish = '' }) => `${rcstart}-${rcfinish}`).sort();

describe.each(sendingOrders)('while the office plans the crew, and %s sends before %s', (...order) => {
  test.each<[string, string, plannedTimes: string[], enteredTimes: Record<string, string>, expectedTimes: string[]]>([
    ['a second trip of a truck', 'Vehicle', ['08:00'], { JS: '13:00-17:00' }, ['08:00-', '13:00-17:00']],
    ['a second trip without times', 'Vehicle', ['08:00'], { JS: '' }, ['-', '08:00-']],
    ['a second trip that both enter', 'Vehicle', ['08:00'], { JS: '13:00', KB: '13:00' }, ['08:00-', '13:00-']],
    ['a second shift of a person', 'Labour', ['08:00'], { KB: '13:00-17:00' }, ['08:00-', '13:00-17:00']],
    ['the shift of a person who was planned without times', 'Labour', [''], { JS: '08:00-12:00' }, ['08:00-12:00']],
    [
      'two shifts of a person who was planned without times',
      'Labour',
      [''],
      { JS: '08:00-12:00', KB: '13:00-17:00' },
      ['08:00-12:00', '13:00-17:00'],
    ],
    [
      'the shift of one of three hired people who share a code',
      'Labour',
      ['08:00', '08:00', '08:00'],
      { JS: '08:00-16:30' },
      ['08:00-', '08:00-', '08:00-16:30'],
    ],
  ])('%s: every trip or shift has exactly one line', async (_, rctype, plannedTimes, enteredTimes, expectedTimes) => {
    await device.editOfficeRows('Diary', {
      ddid: APPOINTMENT,
      rpidnumber: JOB,
      ddtype: 'O',
      dddateiso: DAY,
      ddtime: '08:00',
    });
    await workOnBothPhones(order, async () => {});
    await device.editOfficeRows(
      'Remcost',
      plannedTimes.map((times, index) => ({ ...createLine(rctype, times), rcid: `9000${index}` })),
    );
    await workOnBothPhones(order, async (name) => {
      const times = enteredTimes[name];
      if (times !== undefined)
        await database.save('Remcost', { ...createLine(rctype, times), rcunique: crypto.randomUUID() });
    });
    expect(timesOf(await device.officeRows('Remcost', { ddid: APPOINTMENT }))).toEqual(expectedTimes);
    for (const name of order) {
      await switchToPhoneOf(name);
      expect(timesOf(await remcost.get({ ddid: APPOINTMENT }))).toEqual(expectedTimes);
      expect(await device.pendingChanges()).toEqual([]);
    }
  });
});
