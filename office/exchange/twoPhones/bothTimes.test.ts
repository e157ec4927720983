/*
 * Checks how hours that two colleagues enter for the same crew are merged. Times typed for one
 * person compete with times that were copied or passed on from the diary entry, and the tests
 * compare start, break, finish and the calculated hours on the phones and at the office. Most
 * tests begin with an empty round of workOnBothPhones, let both users enter times without knowing
 * of each other and then read the result on each phone. Others need only one phone and call
 * syncJob themselves.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import * as actionSheet from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { JobLine } from '#database/rows';
import { copySelect, editTimes } from '#forms/timesheet/editing';
import { loadTimesheet, timesheetRows, timesheetState } from '#forms/timesheet/timesheetList';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from './bothPhones';

/*
 * Two colleagues enter hours in the timesheet of the same diary entry. Its crew are Jo Smith, Karim Bell and the truck
 * T7, who have all started at 08:00. Times can be entered for one of them or for the whole entry, and copied to all.
 */

const ENTRY_KEY = '3001';

// By default, questions are answered with No and the action sheet with copying to everybody. Tests
// that need Yes set it themselves, and this resets it before the next one.
beforeEach(() => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
  vi.spyOn(actionSheet, 'showActionSheet').mockResolvedValue('Copy to All Records');
  timesheetState.isJob = true;
});

/** An empty name finds the row of the diary entry. */
async function findTimesheetRow(name: string) {
  // Selects the job and loads the list on every call, because the phone may have changed or an
  // earlier entry may have altered the rows.
  await setCurrentRemoval(JOB);
  await loadTimesheet();
  return timesheetRows.rows.find((row) => (name ? row.remcost?.rcno === name : !row.remcost));
}

async function enterTimes(name: string, typedTexts: Record<string, string>): Promise<void> {
  // Has to come before editTimes, which opens the form that takes these texts.
  fillInNextForm(typedTexts);
  await editTimes(await findTimesheetRow(name));
}

/**
 * Number turns both '' and '0' into 0, so the tests need not care how a missing break is stored. A
 * missing line would give NaN and fail.
 */
const readKarimsTimes = async () => {
  const [line] = (await remcost.get({ ddid: ENTRY_KEY })).filter(({ rcno }) => rcno === 'Karim Bell');
  return [line?.rcstart, Number(line?.rcbreaks), line?.rcfinish, Number(line?.rcact)];
};

/**
 * A break typed as 0.30 means half an hour and is read back as 0.5. From 08:00 to 16:30, this
 * leaves 8 hours for everybody who gets Jo's times.
 */
const copyJosTimesToAll = async () => {
  await enterTimes('Jo Smith', { rcfinish: '16:30', rcbreaks: '0.30' });
  await copySelect(await findTimesheetRow('Jo Smith'));
};
const enterTimesOfEntry = () => enterTimes('', { ddfinish: '16:30', ddbreak: '0.30' });

/**
 * Both ways would give Karim 16:30 without anybody typing it for him.
 */
const waysToFillIn = [
  ['copied from Jo', copyJosTimesToAll],
  ['entered for the diary entry', enterTimesOfEntry],
] as const;

test.each(
  waysToFillIn.flatMap(([description, fillIn]) =>
    ['', '0'].flatMap((noBreak) => sendingOrders.map((order) => [description, noBreak, order, fillIn] as const)),
  ),
)(
  'a colleague who left at noon keeps their hours if those of the crew are %s: break "%s", sending order %s',
  async (_, rcbreaks, order, fillIn) => {
    // Prepares Karim's line at the office with no break, once as an empty text and once as 0. Both
    // must lead to the same result, as neither is a break that somebody has entered.
    const [line] = await device.officeRows('Remcost', { ddid: ENTRY_KEY, rcno: 'Karim Bell' });
    await device.editOfficeRows('Remcost', { rcid: line!.rcid!, rcbreaks, rcact: rcbreaks });
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, (name) =>
      name === 'JS' ? fillIn() : enterTimes('Karim Bell', { rcfinish: '12:00' }),
    );
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      // Karim's typed 12:00 wins in either order, and the half hour of the others must not reach
      // him: 08:00 to 12:00 is 4 hours.
      expect(await readKarimsTimes()).toEqual(['08:00', 0, '12:00', 4]);
      expect(await device.pendingChanges()).toEqual([]);
    }
    expect(await device.officeRows('Remcost', { rcid: line!.rcid! })).toMatchObject([
      { rcfinish: '12:00', rcact: '4' },
    ]);
  },
);

test.each(sendingOrders)(
  'a colleague who left at noon keeps this finish if the start of the whole crew is corrected: %s sends first',
  async (...order) => {
    vi.mocked(message.askYesNo).mockResolvedValue(true);
    await workOnBothPhones(order, async () => {});
    // The two users change different columns of Karim's line: KB types his finish, and JS's copy
    // brings the corrected start along with a finish of 16:30.
    await workOnBothPhones(order, async (name) => {
      if (name === 'KB') return enterTimes('Karim Bell', { rcfinish: '12:00' });
      await enterTimes('Jo Smith', { rcstart: '07:45', rcfinish: '16:30' });
      await copySelect(await findTimesheetRow('Jo Smith'));
    });
    for (const name of order) {
      await switchToPhoneOf(name);
      // The start comes from JS and the finish from KB, so the hours have to be calculated from
      // the merged times: 07:45 to 12:00 is 4.25.
      expect(await readKarimsTimes()).toEqual(['07:45', 0, '12:00', 4.25]);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

// The office may have planned either a start and a finish or just a number of hours. Both are
// plans and have to give way to real times.
test.each(
  waysToFillIn.flatMap(([description, fillIn]) =>
    [
      { rcstart: '08:00', rcfinish: '16:00', rcact: '' },
      { rcstart: '', rcfinish: '', rcact: '4' },
    ].map((plannedTimes) => [description, plannedTimes, fillIn] as const),
  ),
)('times that are %s replace the planned ones at the office: %o', async (_, plannedTimes, fillIn) => {
  vi.mocked(message.askYesNo).mockResolvedValue(true);
  const [{ rcid = '' } = {}] = await device.officeRows('Remcost', { ddid: ENTRY_KEY, rcno: 'Karim Bell' });
  await device.editOfficeRows('Remcost', { rcid, ...plannedTimes });
  // Brings the plan to the phone before the times are entered. The test stays on one phone, that
  // of JS, who is signed in last during the preparation.
  await syncJob();
  await fillIn();
  await syncJob();
  expect(await device.officeRows('Remcost', { rcid })).toMatchObject([
    { rcstart: '08:00', rcfinish: '16:30', rcact: '8' },
  ]);
});

test.each(sendingOrders)(
  'if two people enter different hours for the same person, those that are sent last count: %s sends first',
  async (...order) => {
    const typedTexts = { JS: { rcfinish: '16:30', rcbreaks: '0.30' }, KB: { rcfinish: '12:00' } };
    // JS's times give 8.5 hours less the break of 0.5, KB's give 4. The break belongs to JS's set,
    // so it must not remain when KB's finish wins.
    const expectedTimes = { JS: ['08:00', 0.5, '16:30', 8], KB: ['08:00', 0, '12:00', 4] };
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, (name) => enterTimes('Karim Bell', typedTexts[name as 'JS']));
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      // The second name in the order is the one who sends last.
      expect(await readKarimsTimes()).toEqual(expectedTimes[order[1] as 'JS']);
    }
  },
);

test.each([
  ['a person', 'Karim Bell', 'rcbreaks', 'rcfinish'],
  ['the diary entry', '', 'ddbreak', 'ddfinish'],
])(
  'if one user enters the break of %s and a colleague enters the finish, both are stored',
  async (_, name, breakColumn, finishColumn) => {
    // Returns start, break, finish and hours in the same sequence for a person and for the entry,
    // so that one expectation fits both.
    const readTimes = async () => {
      const [entry] = await diary.getByMid(ENTRY_KEY);
      const timesOfEntry = [entry?.ddtime, Number(entry?.ddbreak), entry?.ddfinish, Number(entry?.ddhoursact)];
      return name ? readKarimsTimes() : timesOfEntry;
    };
    const order = ['KB', 'JS'];
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, (user) =>
      enterTimes(name, user === 'JS' ? { [breakColumn]: '0.30' } : { [finishColumn]: '17:00' }),
    );
    for (const user of order) {
      await switchToPhoneOf(user);
      // 08:00 to 17:00 is 9 hours, less JS's break of 0.5. Neither phone could calculate 8.5 from
      // its own entry alone.
      expect(await readTimes()).toEqual(['08:00', 0.5, '17:00', 8.5]);
    }
  },
);

// JS enters 16:45 for Jo, from whom the diary entry gets it. KB enters 16:30 for Karim or for the entry itself.
test.each(
  sendingOrders.flatMap((order) => [
    ['a person', order, 'Karim Bell', 'rcfinish', order[1] === 'JS' ? '16:45' : '16:30'] as const,
    ['the diary entry', order, '', 'ddfinish', '16:30'] as const,
  ]),
)(
  'a diary entry gets the last finish of its crew, unless it has its own: KB enters that of %s, sending order %s',
  async (_, order, name, finishColumn, expectedFinish) => {
    await workOnBothPhones(order, async () => {});
    // With Yes, the diary entry takes over a finish that is entered for one of its crew.
    vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
    await workOnBothPhones(order, async (user) => {
      if (user === 'KB') return enterTimes(name, { [finishColumn]: '16:30' });
      await enterTimes('T7', { rcfinish: '16:15' });
      await enterTimes('Jo Smith', { rcfinish: '16:45' });
    });
    // When KB enters Karim's time, the finish that is sent last counts, not the latest one: 16:30
    // replaces 16:45 if KB sends second. A finish typed for the entry itself wins in both orders.
    // Without a break, 16:30 gives 8.5 hours and 16:45 gives 8.75.
    const expectedEntry = { ddfinish: expectedFinish, ddhoursact: expectedFinish === '16:30' ? '8.5' : '8.75' };
    expect(await device.officeRows('Diary', { ddid: ENTRY_KEY })).toMatchObject([expectedEntry]);
    for (const user of order) {
      await switchToPhoneOf(user);
      expect(await diary.getByMid(ENTRY_KEY)).toMatchObject([expectedEntry]);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

// A trip without a start stays empty in both cases, and the answer only decides whether 12:00 on
// the first trip becomes 16:30. A trip that starts at 13:00 has no finish to overwrite, so it gets
// 16:30 even with No.
test.each<[string, boolean, string[]]>([
  ['', false, ['-', '08:00-12:00']],
  ['', true, ['-', '08:00-16:30']],
  ['13:00', false, ['08:00-12:00', '13:00-16:30']],
])(
  'the second trip of a truck, with the start "%s", stays if a finish is entered for the diary entry: overwrite %s',
  async (rcstart, isOverwritten, expectedTrips) => {
    const formatTrips = (lines: readonly object[]) =>
      (lines as JobLine[]).map((line) => `${line.rcstart ?? ''}-${line.rcfinish ?? ''}`).sort();
    await enterTimes('T7', { rcfinish: '12:00' });
    const [firstTrip] = await remcost.get({ ddid: ENTRY_KEY, type: 'Vehicle' });
    const { rpidnumber, ddid, rctype, inid, rcno, rcdateiso } = firstTrip!;
    // The second trip repeats the truck, day and entry of the first but leaves out its finish, and
    // rcunique tells the two lines apart.
    await remcost.save({ rpidnumber, ddid, rctype, inid, rcno, rcdateiso, rcstart, rcunique: 'again' });
    await syncJob();
    // Changed only now, so that the answer applies to the times of the entry and not to the first
    // trip.
    vi.spyOn(message, 'askYesNo').mockResolvedValue(isOverwritten);
    await enterTimesOfEntry();
    await syncJob();
    expect(formatTrips(await remcost.get({ ddid: ENTRY_KEY, type: 'Vehicle' }))).toEqual(expectedTrips);
    expect(formatTrips(await device.officeRows('Remcost', { ddid: ENTRY_KEY, rctype: 'Vehicle' }))).toEqual(
      expectedTrips,
    );
  },
);
