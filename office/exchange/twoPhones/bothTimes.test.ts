import { beforeEach, expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import * as actionSheet from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { Remcost } from '#database/rows';
import { copySelect, editTimes } from '#forms/timesheet/editing';
import { loadTimesheet, timesheetRows, timesheetState } from '#forms/timesheet/timesheetList';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from './bothPhones';

const VISIT = '3001';

beforeEach(() => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
  vi.spyOn(actionSheet, 'choose').mockResolvedValue('Copy to All Records');
  timesheetState.isJob = true;
});

async function sheet(name: string) {
  await setCurrentRemoval(JOB);
  await loadTimesheet();
  return timesheetRows.rows.find((row) => (name ? row.remcost?.rcno === name : !row.remcost));
}

async function enter(name: string, typed: Record<string, string>): Promise<void> {
  fillInNextForm(typed);
  await editTimes(await sheet(name));
}

const karim = async () => {
  const [line] = (await remcost.get({ ddid: VISIT })).filter(({ rcno }) => rcno === 'Karim Bell');
  return [line?.rcstart, Number(line?.rcbreaks), line?.rcfinish, Number(line?.rcact)];
};

const copyToAll = async () => {
  await enter('Jo Smith', { rcfinish: '16:30', rcbreaks: '0.30' });
  await copySelect(await sheet('Jo Smith'));
};
const enterOnAction = () => enter('', { ddfinish: '16:30', ddbreak: '0.30' });

test.each(
  [copyToAll, enterOnAction].flatMap((fillIn) =>
    ['', '0'].flatMap((noBreak) => sendingOrders.map((order) => [fillIn.name, noBreak, order, fillIn] as const)),
  ),
)('who left at noon keeps his hours, whatever a colleague fills in for all: %s, break "%s", %s', async (...given) => {
  const [, rcbreaks, order, fillIn] = given;
  const [line] = await device.officeRows('Remcost', { ddid: VISIT, rcno: 'Karim Bell' });
  await device.editOfficeRows('Remcost', { rcid: line!.rcid!, rcbreaks, rcact: rcbreaks });
  await workOnBothPhones(order, async () => {});
  await workOnBothPhones(order, (name) => (name === 'JS' ? fillIn() : enter('Karim Bell', { rcfinish: '12:00' })));
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    expect(await karim()).toEqual(['08:00', 0, '12:00', 4]);
    expect(await device.pendingChanges()).toEqual([]);
  }
  expect(await device.officeRows('Remcost', { rcid: line!.rcid! })).toMatchObject([{ rcfinish: '12:00', rcact: '4' }]);
});

test.each(sendingOrders)(
  'who left at noon keeps his finish, also when a colleague replaces the start of all: %s sends first',
  async (...order) => {
    vi.mocked(message.askYesNo).mockResolvedValue(true);
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      if (name === 'KB') return enter('Karim Bell', { rcfinish: '12:00' });
      await enter('Jo Smith', { rcstart: '07:45', rcfinish: '16:30' });
      await copySelect(await sheet('Jo Smith'));
    });
    for (const name of order) {
      await switchToPhoneOf(name);
      expect(await karim()).toEqual(['07:45', 0, '12:00', 4.25]);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

test.each(
  [copyToAll, enterOnAction].flatMap((fillIn) =>
    [
      { rcstart: '08:00', rcfinish: '16:00', rcact: '' },
      { rcstart: '', rcfinish: '', rcact: '4' },
    ].map((planned) => [fillIn.name, planned, fillIn] as const),
  ),
)(
  'hours that take the place of planned ones reach the office as they were given: %s, %o',
  async (_, planned, fillIn) => {
    vi.mocked(message.askYesNo).mockResolvedValue(true);
    const [{ rcid = '' } = {}] = await device.officeRows('Remcost', { ddid: VISIT, rcno: 'Karim Bell' });
    await device.editOfficeRows('Remcost', { rcid, ...planned });
    await syncJob();
    await fillIn();
    await syncJob();
    expect(await device.officeRows('Remcost', { rcid })).toMatchObject([
      { rcstart: '08:00', rcfinish: '16:30', rcact: '8' },
    ]);
  },
);

test.each(sendingOrders)('of two who enter the hours of one man, one is believed: %s sends first', async (...order) => {
  const typed = { JS: { rcfinish: '16:30', rcbreaks: '0.30' }, KB: { rcfinish: '12:00' } };
  const hours = { JS: ['08:00', 0.5, '16:30', 8], KB: ['08:00', 0, '12:00', 4] };
  await workOnBothPhones(order, async () => {});
  await workOnBothPhones(order, (name) => enter('Karim Bell', typed[name as 'JS']));
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    expect(await karim()).toEqual(hours[order[1] as 'JS']);
  }
});

test.each([
  ['Karim Bell', 'rcbreaks', 'rcfinish'],
  ['', 'ddbreak', 'ddfinish'],
])("a break doesn't take the place of a colleague's finish: %s %s", async (name, breaks, finish) => {
  const hours = async () => {
    const [entry] = await diary.getByMid(VISIT);
    return name ? karim() : [entry?.ddtime, Number(entry?.ddbreak), entry?.ddfinish, Number(entry?.ddhoursact)];
  };
  const order = ['KB', 'JS'];
  await workOnBothPhones(order, async () => {});
  await workOnBothPhones(order, (user) => enter(name, user === 'JS' ? { [breaks]: '0.30' } : { [finish]: '17:00' }));
  for (const user of order) {
    await switchToPhoneOf(user);
    expect(await hours()).toEqual(['08:00', 0.5, '17:00', 8.5]);
  }
});

test.each(
  sendingOrders.flatMap((order) => [
    ['Karim Bell', 'rcfinish', order, order[1] === 'JS' ? '16:45' : '16:30'] as const,
    ['', 'ddfinish', order, '16:30'] as const,
  ]),
)('the visit takes over the last times of its crew, unless its own were entered: "%s" %s, %s', async (...given) => {
  const [name, column, order, finish] = given;
  await workOnBothPhones(order, async () => {});
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  await workOnBothPhones(order, async (user) => {
    if (user === 'KB') return enter(name, { [column]: '16:30' });
    await enter('T7', { rcfinish: '16:15' });
    await enter('Jo Smith', { rcfinish: '16:45' });
  });
  const expected = { ddfinish: finish, ddhoursact: finish === '16:30' ? '8.5' : '8.75' };
  expect(await device.officeRows('Diary', { ddid: VISIT })).toMatchObject([expected]);
  for (const user of order) {
    await switchToPhoneOf(user);
    expect(await diary.getByMid(VISIT)).toMatchObject([expected]);
    expect(await device.pendingChanges()).toEqual([]);
  }
});

test.each<[string, boolean, string[]]>([
  ['', false, ['-', '08:00-12:00']],
  ['', true, ['-', '08:00-16:30']],
  ['13:00', false, ['08:00-12:00', '13:00-16:30']],
])('a second trip, begun at "%s", stays when the finish of its visit is typed: %s', async (...given) => {
  const [rcstart, isOverwritten, expected] = given;
  const trips = (lines: readonly object[]) =>
    (lines as Remcost[]).map((line) => `${line.rcstart ?? ''}-${line.rcfinish ?? ''}`).sort();
  await enter('T7', { rcfinish: '12:00' });
  const [first] = await remcost.get({ ddid: VISIT, type: 'Vehicle' });
  const { rpidnumber, ddid, rctype, inid, rcno, rcdateiso } = first!;
  await remcost.save({ rpidnumber, ddid, rctype, inid, rcno, rcdateiso, rcstart, rcunique: 'again' });
  await syncJob();
  vi.spyOn(message, 'askYesNo').mockResolvedValue(isOverwritten);
  await enterOnAction();
  await syncJob();
  expect(trips(await remcost.get({ ddid: VISIT, type: 'Vehicle' }))).toEqual(expected);
  expect(trips(await device.officeRows('Remcost', { ddid: VISIT, rctype: 'Vehicle' }))).toEqual(expected);
});
