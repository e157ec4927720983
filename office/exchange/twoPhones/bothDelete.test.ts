import { beforeEach, expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import * as actionSheet from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { Code } from '#database/rows';
import { addResources } from '#forms/timesheet/adding';
import { copySelect, editTimes } from '#forms/timesheet/editing';
import { loadTimesheet, timesheetRows, timesheetState } from '#forms/timesheet/timesheetList';
import { costs } from '#records/account/costs';
import { costsh } from '#records/account/costsh';
import { custinvd } from '#records/account/custinvd';
import { custinvh } from '#records/account/custinvh';
import { code } from '#records/codes/code';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { custcon } from '#records/jobs/custcon';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from './bothPhones';

const VISIT = '3001';
const SIDEBOARD = '50094';

beforeEach(() => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
  timesheetState.isJob = true;
});

const lineOf = (name: string) => timesheetRows.rows.find(({ remcost: line }) => (line?.rcno ?? '') === name);

async function enter(name: string, typed: Record<string, string>): Promise<void> {
  await loadTimesheet();
  fillInNextForm(typed);
  await editTimes(lineOf(name));
}

async function takeAway(name: string, type = 'Labour'): Promise<void> {
  const [line] = (await remcost.get({ ddid: VISIT, type })).filter(({ rcno }) => rcno === name);
  await remcost.del(line!.tableID);
}

const sideboard = async () => (await remcost.get({ rp: JOB, reminvent: 'Y' })).find(({ riid }) => riid === SIDEBOARD)!;
const deletePiece = async () => remcost.del((await sideboard()).tableID);

const crew = async () =>
  (await remcost.get({ ddid: VISIT, type: 'Labour' })).map(({ rcno, rcfinish }) => `${rcno} ${rcfinish}`.trim()).sort();
const piece = async () => (await sideboard())?.rccondition;

const sendFiles = () => sync.sendRequest({ fileSync: true, silent: true }, 'withChanges');
const charge = async () => (await custinvd.get({ rp: JOB, mid: '90011' }))[0];
const storage = async () => (await custcon.get({ rp: JOB, mid: '90012' }))[0];

type Case = [
  what: string,
  work: () => Promise<unknown>,
  deletion: () => Promise<unknown>,
  found: () => Promise<unknown>,
  unknown,
];

const cases: Case[] = [
  [
    'the hours that all get are no work of him who was taken off',
    () => enter('', { ddfinish: '16:30' }),
    () => takeAway('Karim Bell'),
    crew,
    ['Jo Smith 16:30'],
  ],
  [
    'nor are those that were copied to all',
    async () => {
      await enter('Jo Smith', { rcfinish: '16:30' });
      vi.spyOn(actionSheet, 'choose').mockResolvedValue('Copy to All Records');
      await copySelect(lineOf('Jo Smith'));
    },
    () => takeAway('Karim Bell'),
    crew,
    ['Jo Smith 16:30'],
  ],
  [
    'who has entered his own hours stays in the crew, also when his visit has taken them over',
    async () => {
      vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
      await enter('Jo Smith', { rcfinish: '16:30' });
    },
    () => takeAway('Jo Smith'),
    crew,
    ['Jo Smith 16:30', 'Karim Bell'],
  ],
  [
    'a new check brings back no piece',
    async () => remcost.saveCheckNames(`${await remcost.getCheckTypes(JOB)},Delivery`, JOB),
    deletePiece,
    piece,
    undefined,
  ],
  [
    'who has entered his own hours stays in the crew',
    () => enter('Jo Smith', { rcfinish: '12:00' }),
    () => takeAway('Jo Smith'),
    crew,
    ['Jo Smith 12:00', 'Karim Bell'],
  ],
  [
    'a piece stays with what was noted of it',
    async () => remcost.save({ tableID: (await sideboard()).tableID, rccondition: 'Scratched' }),
    deletePiece,
    piece,
    'Scratched',
  ],
  [
    'what the office has worked out of a piece meanwhile brings it back to nobody',
    () =>
      device.editOfficeRows('Reminvent', {
        riid: SIDEBOARD,
        rcinstotal: '900.00',
        rckgstotal: '85',
        rclbstotal: '187',
      }),
    deletePiece,
    piece,
    undefined,
  ],
  [
    'a piece stays with the volume that was typed',
    async () => remcost.save({ tableID: (await sideboard()).tableID, rccube: '2.85' }),
    deletePiece,
    async () => (await sideboard())?.rccube,
    '2.85',
  ],
  [
    'what its user has noted himself, sent or not, brings back no piece',
    async () => {},
    async () => {
      const { tableID } = await sideboard();
      await remcost.save({ tableID, rccondition: 'Scratched', rcest: '2' });
      await syncJob();
      await remcost.save({ tableID, rcdesc: 'Cupboard' });
      await deletePiece();
    },
    piece,
    undefined,
  ],
  [
    'a piece that was found stays',
    async () =>
      remcost.checked({ id: (await sideboard()).tableID }, { num: 1, typeAll: await remcost.getCheckTypes(JOB) }),
    deletePiece,
    async () => (await sideboard())?.rcmarkoff1,
    'Y',
  ],
  [
    'an entry of the diary stays with its finish',
    () => enter('', { ddfinish: '16:30' }),
    async () => diary.del((await diary.get({ mid: VISIT }))[0]!.tableID),
    async () => (await diary.get({ mid: VISIT })).map(({ ddfinish }) => ddfinish),
    ['16:30'],
  ],
  [
    'a charge stays with the quantity that was corrected',
    async () => custinvd.save({ tableID: (await charge())!.tableID, cidqty: '3', cidvalue: '360' }),
    async () => custinvd.del((await charge())!.tableID),
    async () => [(await charge())?.ciddesc, (await charge())?.cidqty],
    ['Piano', '3'],
  ],
  [
    'a charge that nobody else has touched is gone',
    async () => {},
    async () => custinvd.del((await charge())!.tableID),
    charge,
    undefined,
  ],
  [
    'an address stays with the phone number that was noted',
    async () => custcon.save({ tableID: (await storage())!.tableID, ccmobile: '555 0199' }),
    async () => custcon.del((await storage())!.tableID),
    async () => [(await storage())?.ccadd1, (await storage())?.ccmobile],
    ['1 Dock Road', '555 0199'],
  ],
];

test.each(cases.flatMap((one) => sendingOrders.map((order) => [...one, order] as const)))(
  'one deletes what the other works in: %s',
  async (_, work, deletion, found, expected, order) => {
    await device.editOfficeRows('Custinvd', {
      cidid: '90011',
      rpidnumber: JOB,
      ciinv: 'INV-1',
      ciddesc: 'Piano',
      cidqty: '1',
    });
    await device.editOfficeRows('Custcon', {
      ccid: '90012',
      rpidnumber: JOB,
      cctype: 'Storage',
      ccadd1: '1 Dock Road',
    });
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      await setCurrentRemoval(JOB);
      await (name === 'JS' ? work() : deletion());
    });
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      await sendFiles();
      expect(await device.pendingChanges()).toEqual([]);
      expect(await found()).toEqual(expected);
    }
  },
);

test.each(sendingOrders)(
  'an entry that the office deletes comes back with the work of both, who have heard of that before: %s sends first',
  async (...order) => {
    await workOnBothPhones(order, async () => {});
    await device.editOfficeRows('Diary', { ddid: VISIT, deleted: 'Y' });
    await workOnBothPhones(order, async (name) => {
      await setCurrentRemoval(JOB);
      const [entry] = await diary.get({ mid: VISIT });
      await (name === 'JS' ? enter('Jo Smith', { rcfinish: '12:00' }) : diary.complete(entry!.tableID, 'Y'));
      await sync.sendRequest({ silent: true, rpidnumber: JOB, receiveOnly: true }, 'alone');
    });
    expect(await device.officeRows('Diary', { ddid: VISIT })).toMatchObject([{ ddcompleted: 'Y' }]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect([await diary.get({ mid: VISIT }), await device.pendingChanges()]).toMatchObject([
        [{ ddcompleted: 'Y' }],
        [],
      ]);
    }
  },
);

test.each([
  [
    'an invoice',
    { Custinvh: { ciinv: 'INV-7', rpidnumber: JOB, cihname: 'Ann Lee' } },
    () => custinvd.addCharges({ rpidnumber: JOB, ciinv: 'INV-7', chargeList: [{ ccode: 'PIANO', cdesc: 'Piano' }] }),
    async () => (await custinvh.get({ mid: 'INV-7' })).map(({ cihname }) => cihname),
    ['Ann Lee'],
  ],
  [
    'a cost option',
    { Costsh: { chid: '90013', rpidnumber: JOB, chdesc: 'By sea' } },
    () =>
      costs.addCosts({ rpidnumber: JOB, chid: '90013', costsList: [{ ccode: 'SEA', cdesc: 'Sea freight' } as Code] }),
    async () => (await costsh.get({ mid: '90013' })).map(({ chdesc }) => chdesc),
    ['By sea'],
  ],
])(
  '%s that the office deletes stays with what was entered on it meanwhile',
  async (_, heads, work, found, expected) => {
    const [[table, head]] = Object.entries(heads) as [[string, Record<string, string>]];
    await device.editOfficeRows(table, head);
    await workOnBothPhones(['JS', 'KB'], async () => {});
    await workOnBothPhones(['JS', 'KB'], async (name) => {
      await (name === 'JS' ? work() : device.editOfficeRows(table, { ...head, deleted: 'Y' }));
    });
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect([await found(), await device.pendingChanges()]).toEqual([expected, []]);
    }
  },
);

test.each(sendingOrders)(
  'who is taken off and booked again while a colleague enters his hours has one line: %s, %s',
  async (...order) => {
    const booked = async () =>
      (await remcost.get({ ddid: VISIT, type: 'Labour' })).flatMap(({ rcno, rcfinish }) =>
        rcno === 'Karim Bell' ? rcfinish : [],
      );
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      await setCurrentRemoval(JOB);
      if (name === 'JS') return enter('Karim Bell', { rcfinish: '12:00' });
      await takeAway('Karim Bell');
      const [action] = await diary.get({ mid: VISIT });
      await addResources(
        (await code.getByType('Labour')).filter(({ cnumber }) => cnumber === 'Karim Bell'),
        action,
      );
    });
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect([await booked(), await device.pendingChanges()]).toEqual([['12:00'], []]);
    }
  },
);
