/*
 * Tests the time fields through a real form: stored times are opened, edited by typing or
 * stepping, and saved. The first table covers how start, break, finish and worked hours follow
 * from each other, and which entries are refused. The second runs the same path in several time
 * zones and also checks which day the timesheet and the date format take as today. Dialogs are
 * answered by mocks, and the clock and the zone are restored after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Fields, Form, RowValues } from '#core/toolkit/editor/field';
import { fieldActions } from '#core/toolkit/editor/fieldActions';
import { OpenForm } from '#core/toolkit/editor/openForm';
import { saveForm } from '#core/toolkit/editor/saving';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { formatItemDate } from '#records/items/itemDates';
import { remcost } from '#records/items/remcost';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import { readTimesheetLines } from './lines';
import { createTimeFields, lineTimeColumns } from './timeFields';
import type { TimeField } from './times';

vi.spyOn(message, 'alert').mockResolvedValue(true);
// Serves as a yes to the question about continuing overnight. From 22:00 to 23:30, three steps of
// 30 minutes move the finish to 01:00, and with a break of 30 minutes the result is 150.
vi.spyOn(message, 'confirm').mockResolvedValue(1);

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

/**
 * The order of the keys matters: the parts of `storedTimes` are matched to these columns by
 * position.
 */
const columns = Object.values(lineTimeColumns);

/**
 * Opens a form with stored times, edits them and returns what is saved. `storedTimes` are "start|break|finish|worked
 * hours". The result has minutes in place of hours. It is undefined if the form doesn't accept the times.
 *
 * `edits` are separated by spaces: "finish=17:00" types a time, and "breaks++" taps twice on the plus button.
 */
async function saveEditedTimes(storedTimes: string, edits: string, interval = '15'): Promise<string | undefined> {
  await database.open();
  fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'TimesheetInterval', ckeyaction: interval })]);
  const item = { tableID: 1, ...Object.fromEntries(storedTimes.split('|').map((value, n) => [columns[n], value])) };
  const { fields, onOpen } = createTimeFields<RowValues>(lineTimeColumns);
  const form = new OpenForm(fields as Fields<RowValues>, item);
  // Has to run before the edits, because it calculates worked hours that are missing:
  // "08:00||17:00|0" is saved with 540 minutes without any edit.
  await onOpen(form as Form<RowValues>);
  // Each edit has either a typed text or a run of signs. The signs are carried out one by one from
  // left to right, so "breaks+--" is one step up and two down.
  for (const [, name, typedText, taps = ''] of edits.matchAll(/(\w+)(?:=(\S+)|([+-]+))/g)) {
    const field = form.entries.find(({ column }) => column === lineTimeColumns[name as TimeField])!;
    if (typedText) await form.enter(field, typedText);
    for (const tap of taps) await fieldActions.stepField(form, field, tap === '+' ? 1 : -1);
  }
  // There is no row if the validation fails, and then the whole result is undefined.
  // `mergeStoredTimes` isn't passed here, so the table covers only the calculation inside the
  // form.
  const row = (await saveForm(form, { title: '', item, values: [] }, Promise.resolve({})))?.row;
  // Stored hours can be endless fractions: 517 minutes are 8.61666... hours. Rounding to
  // hundredths of a minute removes the error but would still reveal a wrong fraction.
  const toMinutes = (hours: unknown) => Math.round(Number(hours) * 6000) / 100;
  return row && [row.rcstart, toMinutes(row.rcbreaks), row.rcfinish, toMinutes(row.rcact)].join('|');
}

// Entered hours survive opening: 5 hours stay 300 minutes, although 08:00 to 17:00 less half an
// hour would be 510. Steps go to the next multiple of the interval, so with 5 minutes 08:02
// becomes 08:05 and 17:02 becomes 17:00. More worked time first shortens a break: from 20 minutes
// of break and 40 of work, one step of 10 gives 10 and 50. Without a break, it moves the finish
// instead.
test.each<[string, string, string, string | undefined]>([
  ['08:00|0.5|17:00|5', '', '15', '08:00|30|17:00|300'],
  ['08:00||17:00|0', '', '15', '08:00|0|17:00|540'],
  ['|||8', '', '15', '|0||480'],
  ['|||', '', '15', '|0||0'],
  ['13:30|||', '', '15', '13:30|0||0'],
  ['08:00|||', 'start-', '15', '07:45|0||0'],
  ['08:00|||', 'breaks++', '15', '08:00|30||0'],
  ['|||', 'finish=17:00', '15', undefined],
  ['|||', 'finish=17:00 start=08:00 breaks++', '15', '08:00|30|17:00|510'],
  ['22:00|0.5|02:00|3.5', '', '15', '22:00|30|02:00|210'],
  ['22:00||02:00|', '', '15', '22:00|0|02:00|240'],
  ['08:00|0|00:00|0', '', '15', '08:00|0|00:00|0'],
  ['08:02|0|17:02|9', 'start+ finish- breaks+++++++++++++', '5', '08:05|65|17:00|470'],
  ['08:00|0|09:00|1', 'breaks++ actual+', '10', '08:00|10|09:00|50'],
  ['08:00|1|17:00|8', 'breaks- start-- finish+', '15', '07:30|45|17:15|540'],
  ['08:00|||', 'actual++++ breaks+', '20', '08:00|20|09:20|60'],
  ['08:10|0|12:00|0', 'start- breaks+-- actual+', '30', '08:00|0|12:30|270'],
  ['08:00|0|12:00|4', 'breaks+ finish+', '60', '08:00|60|13:00|240'],
  ['22:00|0|23:30|1.5', 'finish+++ breaks+', '30', '22:00|30|01:00|150'],
  ['08:00|||', 'start=730 finish=16.07', '15', '07:30|0|16:07|517'],
  ['12:15 AM||12:30 pm|', '', '15', '12:15 AM|0|12:30 pm|735'],
  ['9:30 am|||', 'finish=5pm', '15', '9:30 am|0|17:00|450'],
  ['08:00|||', 'finish=12:30pm', '15', '08:00|0|12:30|270'],
  ['08:00|||', 'finish=1790', '15', undefined],
  ['08:00|||', 'start=8:7', '15', undefined],
  ['08:00|||', 'finish=1790 finish=1709', '15', '08:00|0|17:09|549'],
])('the times %s, edited with "%s" in steps of %s minutes, are saved as %s', async (stored, edits, interval, saved) => {
  expect(await saveEditedTimes(stored, edits, interval)).toBe(saved);
});

// At each of these moments the local day is close to its start or end. In Auckland it is already
// half past midnight on the 31st while UTC still has the 30th. The days in Berlin, New York and
// Santiago are also those on which the clocks change.
test.each([
  ['Pacific/Auckland', '2024-01-30T11:30Z', '2024-01-31', '31/01/24'],
  ['America/Los_Angeles', '2024-02-04T07:30Z', '2024-02-03', '03/02/24'],
  ['Europe/Berlin', '2024-03-30T23:30Z', '2024-03-31', '31/03/24'],
  ['America/New_York', '2024-11-04T04:30Z', '2024-11-03', '03/11/24'],
  ['America/Santiago', '2024-09-08T04:30Z', '2024-09-08', '08/09/24'],
])(
  'in %s at %s, the timesheet shows the day %s of the device, and hours are counted by its clock',
  async (...values) => {
    const [timeZone, now, today, formattedDay] = values;
    vi.stubEnv('TZ', timeZone);
    // Only `Date` is replaced. Timers stay real, so that awaited work that depends on them can
    // still finish.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(now) });
    // The difference on the clock counts, which is 210 minutes everywhere. In Berlin the clock
    // skips an hour that night, so only 150 minutes really pass.
    expect(await saveEditedTimes('00:30|||', 'finish=04:00')).toBe('00:30|0|04:00|210');
    // The zone serves as the name on the line, so that each case looks for its own line among any
    // others in the database.
    await remcost.save({ rctype: 'Labour', rcno: timeZone, rcdateiso: today, rcact: '4' });
    expect((await readTimesheetLines({})).map((line) => line.remcost.rcno)).toContain(timeZone);
    // Called without a day, the function has to choose today by the device's zone, and so give the
    // same text as for the explicit day.
    expect([formatItemDate(), formatItemDate(today)]).toEqual([formattedDay, formattedDay]);
  },
);
