/*
 * Plays out conflicts between two simulated phones in which one side deletes a row while the other
 * works on it, and checks that both phones end up with the same result and nothing left to send.
 * Most conflicts are entries in a table, which one test runs with both sending orders: JS edits,
 * KB deletes, the phones synchronise and the outcome is read on each. The later tests cover rows
 * that the office deletes and a person who is removed and booked again. Each test first calls
 * workOnBothPhones with empty work, so that both phones hold the rows before the conflict begins.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import * as actionSheet from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { ReferenceData } from '#database/rows';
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

/*
 * One user deletes a row while a colleague works in it, and neither knows of the other. The row comes back if the
 * colleague has entered something themselves, because their work must not be lost. It stays deleted if the app or the
 * office has only calculated or copied something.
 */

const ENTRY_KEY = '3001';
const SIDEBOARD = '50094';

// Questions are answered with No unless a situation changes the answer. As this runs before each
// test, such a change does not reach the next one.
beforeEach(() => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
  timesheetState.isJob = true;
});

/** An empty name finds the row of the diary entry. */
const findTimesheetRow = (name: string) => timesheetRows.rows.find(({ remcost: line }) => (line?.rcno ?? '') === name);

/**
 * The list is loaded first because findTimesheetRow only searches the rows that are in
 * timesheetRows at that moment. The texts have to be ready before editTimes opens the form that
 * takes them. The caller must have set the current job.
 */
async function enterTimes(name: string, typedTexts: Record<string, string>): Promise<void> {
  await loadTimesheet();
  fillInNextForm(typedTexts);
  await editTimes(findTimesheetRow(name));
}

/**
 * Looks the line up on the phone that is signed in, because the deletion needs its tableID. It
 * fails if the person is not in the crew there.
 */
async function removeFromCrew(name: string): Promise<void> {
  const [line] = (await remcost.get({ ddid: ENTRY_KEY, type: 'Labour' })).filter(({ rcno }) => rcno === name);
  await remcost.del(line!.tableID);
}

/**
 * Gives one text per person, such as 'Jo Smith 16:30', or just 'Jo Smith' if the finish is empty,
 * because the trim removes the space. Sorting makes the result independent of the order in which
 * the lines were stored or restored.
 */
const readCrew = async () =>
  (await remcost.get({ ddid: ENTRY_KEY, type: 'Labour' }))
    .map(({ rcno, rcfinish }) => `${rcno} ${rcfinish}`.trim())
    .sort();

/**
 * Despite the assertion, the result is undefined once the sideboard is deleted. Code that reads it
 * after the synchronisation therefore needs `?.`, whereas edits and deletions can rely on the row.
 */
const readSideboard = async () =>
  (await remcost.get({ rp: JOB, reminvent: 'Y' })).find(({ riid }) => riid === SIDEBOARD)!;
const deleteSideboard = async () => remcost.del((await readSideboard()).tableID);
const readCondition = async () => (await readSideboard())?.rccondition;

/**
 * Undefined if the charge is deleted, which is what the situation without an edit expects.
 */
const readCharge = async () => (await custinvd.get({ rp: JOB, mid: '90011' }))[0];
const readAddress = async () => (await custcon.get({ rp: JOB, mid: '90012' }))[0];

/**
 * One conflict about one row. The two actions run one after the other, but on different phones
 * that have not exchanged anything in between, so neither can see the effect of the other.
 */
interface Situation {
  /** What JS does while KB deletes the row. */
  edit(): Promise<unknown>;
  /**
   * What KB does, after `edit` but still with the row as it was at the last synchronisation.
   */
  deleteRow(): Promise<unknown>;
  /**
   * Runs on both phones after they have synchronised, so it has to cope with a row that is gone.
   */
  readResult(): Promise<unknown>;
  /**
   * Where the reader returns a single row or one of its columns, undefined means that the row
   * stayed deleted.
   */
  expectedResult: unknown;
}

const situations: [description: string, Situation][] = [
  [
    'a person stays removed from the crew if their hours were only entered for the whole diary entry',
    {
      // The finish typed for the entry is passed on to the crew, which is why Jo has 16:30 in the
      // result. Karim's line gets it in the same way on JS's phone, but a value that was passed on
      // does not outweigh the deletion.
      edit: () => enterTimes('', { ddfinish: '16:30' }),
      deleteRow: () => removeFromCrew('Karim Bell'),
      readResult: readCrew,
      expectedResult: ['Jo Smith 16:30'],
    },
  ],
  [
    'a person stays removed from the crew if their hours were only copied from another person',
    {
      // Only Jo's 16:30 is typed. The answer of the action sheet is prepared before copySelect
      // asks for it, and the copy then changes Karim's line without anybody having entered hours
      // for him.
      async edit() {
        await enterTimes('Jo Smith', { rcfinish: '16:30' });
        vi.spyOn(actionSheet, 'showActionSheet').mockResolvedValue('Copy to All Records');
        await copySelect(findTimesheetRow('Jo Smith'));
      },
      deleteRow: () => removeFromCrew('Karim Bell'),
      readResult: readCrew,
      expectedResult: ['Jo Smith 16:30'],
    },
  ],
  [
    'a person comes back if hours were entered for them, even if the diary entry has taken over these hours',
    {
      async edit() {
        // Yes lets the diary entry take over Jo's finish. The answer has to be set before the
        // times are entered, because the question comes up during that step. Jo's own 16:30 must
        // still count as typed, although the entry now has the same value.
        vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
        await enterTimes('Jo Smith', { rcfinish: '16:30' });
      },
      deleteRow: () => removeFromCrew('Jo Smith'),
      readResult: readCrew,
      expectedResult: ['Jo Smith 16:30', 'Karim Bell'],
    },
  ],
  [
    'an item stays deleted if a check was added to the job',
    {
      // Appends a name to the list of checks of the whole job. Nobody has entered anything about
      // the sideboard itself, so its deletion stands.
      edit: async () => remcost.saveCheckNames(`${await remcost.getCheckTypes(JOB)},Delivery`, JOB),
      deleteRow: deleteSideboard,
      readResult: readCondition,
      expectedResult: undefined,
    },
  ],
  [
    'a person comes back if hours were entered for them',
    {
      edit: () => enterTimes('Jo Smith', { rcfinish: '12:00' }),
      deleteRow: () => removeFromCrew('Jo Smith'),
      readResult: readCrew,
      expectedResult: ['Jo Smith 12:00', 'Karim Bell'],
    },
  ],
  [
    'an item comes back if its condition was noted',
    {
      edit: async () => remcost.save({ tableID: (await readSideboard()).tableID, rccondition: 'Scratched' }),
      deleteRow: deleteSideboard,
      readResult: readCondition,
      expectedResult: 'Scratched',
    },
  ],
  [
    'an item stays deleted if the office has only calculated its totals',
    {
      // Changes the row at the office directly, so JS's phone has nothing of its own to send. The
      // new totals make the office row differ from the one that KB deletes, but they are not a
      // user's entry.
      edit: () =>
        device.editOfficeRows('Reminvent', {
          riid: SIDEBOARD,
          rcinstotal: '900.00',
          rckgstotal: '85',
          rclbstotal: '187',
        }),
      deleteRow: deleteSideboard,
      readResult: readCondition,
      expectedResult: undefined,
    },
  ],
  [
    'an item comes back if its volume was typed',
    {
      // In contrast to the totals from the office, this measurement is typed by a user on the
      // phone, so it brings the item back.
      edit: async () => remcost.save({ tableID: (await readSideboard()).tableID, rccube: '2.85' }),
      deleteRow: deleteSideboard,
      readResult: async () => (await readSideboard())?.rccube,
      expectedResult: '2.85',
    },
  ],
  [
    'an item stays deleted if only the user who deletes it has edited it before',
    {
      // JS does nothing, so every change to the row comes from KB.
      edit: async () => {},
      async deleteRow() {
        const { tableID } = await readSideboard();
        await remcost.save({ tableID, rccondition: 'Scratched', rcest: '2' });
        // Splits KB's edits into one that the office already has and one that is still waiting
        // when the row is deleted. Neither may be mistaken for the work of a colleague.
        await syncJob();
        await remcost.save({ tableID, rcdesc: 'Cupboard' });
        await deleteSideboard();
      },
      readResult: readCondition,
      expectedResult: undefined,
    },
  ],
  [
    'an item comes back if it was found in a check',
    {
      // Finding the item in check number 1 sets rcmarkoff1 to Y, and this mark alone is enough to
      // bring the item back.
      edit: async () =>
        remcost.checked({ id: (await readSideboard()).tableID }, { num: 1, typeAll: await remcost.getCheckTypes(JOB) }),
      deleteRow: deleteSideboard,
      readResult: async () => (await readSideboard())?.rcmarkoff1,
      expectedResult: 'Y',
    },
  ],
  [
    'a diary entry comes back if its finish was entered',
    {
      edit: () => enterTimes('', { ddfinish: '16:30' }),
      deleteRow: async () => diary.del((await diary.get({ mid: ENTRY_KEY }))[0]!.tableID),
      // Returns a list, so that an entry which stayed deleted would show as [] and one which came
      // back twice as two finishes.
      readResult: async () => (await diary.get({ mid: ENTRY_KEY })).map(({ ddfinish }) => ddfinish),
      expectedResult: ['16:30'],
    },
  ],
  [
    'a charge comes back if its quantity was corrected',
    {
      edit: async () => custinvd.save({ tableID: (await readCharge())!.tableID, cidqty: '3', cidvalue: '360' }),
      deleteRow: async () => custinvd.del((await readCharge())!.tableID),
      // The description was never edited on a phone. Reading it together with the quantity shows
      // that the whole charge comes back and not just the corrected columns.
      readResult: async () => [(await readCharge())?.ciddesc, (await readCharge())?.cidqty],
      expectedResult: ['Piano', '3'],
    },
  ],
  [
    'a charge stays deleted if nobody has edited it',
    {
      // The counterpart to the corrected charge: without an edit by JS, there is nothing to keep
      // and the deletion wins.
      edit: async () => {},
      deleteRow: async () => custinvd.del((await readCharge())!.tableID),
      readResult: readCharge,
      expectedResult: undefined,
    },
  ],
  [
    'an address comes back if a phone number was added',
    {
      edit: async () => custcon.save({ tableID: (await readAddress())!.tableID, ccmobile: '555 0199' }),
      deleteRow: async () => custcon.del((await readAddress())!.tableID),
      // The street comes from the office and the number from JS, so both have to be in the
      // restored row.
      readResult: async () => [(await readAddress())?.ccadd1, (await readAddress())?.ccmobile],
      expectedResult: ['1 Dock Road', '555 0199'],
    },
  ],
];

// Every situation becomes two cases, one per sending order. Description and order come first in
// each case because the two placeholders in the title take them in this sequence.
test.each(
  situations.flatMap(([description, situation]) =>
    sendingOrders.map((order) => [description, order, situation] as const),
  ),
)(
  'one user deletes what a colleague works in: %s, sending order %s',
  async (_, order, { edit, deleteRow, readResult, expectedResult }) => {
    // The charge and the address are added for every case, although only a few situations use
    // them. This has to happen before the empty round, which brings them to both phones.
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
      // Set in each turn because the timesheet is loaded for the current job, and the turn before
      // belonged to another user.
      await setCurrentRemoval(JOB);
      await (name === 'JS' ? edit() : deleteRow());
    });
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      // One more request on each phone after the rounds of workOnBothPhones. The result must hold
      // after it, too, and no change may be waiting, as this could still alter the row elsewhere.
      await sync.sendRequest({ fileSync: true, silent: true }, 'withChanges');
      expect(await device.pendingChanges()).toEqual([]);
      expect(await readResult()).toEqual(expectedResult);
    }
  },
);

// Each order is itself an array, so its two names arrive as separate arguments and are collected
// again by the rest parameter. The title shows the first of them.
test.each(sendingOrders)(
  'a diary entry that the office deletes comes back if colleagues have worked on it before they knew: %s sends first',
  async (...order) => {
    await workOnBothPhones(order, async () => {});
    // Both phones already have the entry by now. They learn of the deletion only from the request
    // at the end of their turn, when their work is done but not yet sent.
    await device.editOfficeRows('Diary', { ddid: ENTRY_KEY, deleted: 'Y' });
    await workOnBothPhones(order, async (name) => {
      await setCurrentRemoval(JOB);
      const [entry] = await diary.get({ mid: ENTRY_KEY });
      await (name === 'JS' ? enterTimes('Jo Smith', { rcfinish: '12:00' }) : diary.complete(entry!.tableID, 'Y'));
      // Both phones receive the deletion before they send.
      await sync.sendRequest({ silent: true, rpidnumber: JOB, receiveOnly: true }, 'alone');
    });
    // The array must match in length, so this also proves that the entry exists once at the office
    // and not as a deleted row beside a new one.
    expect(await device.officeRows('Diary', { ddid: ENTRY_KEY })).toMatchObject([{ ddcompleted: 'Y' }]);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect([await diary.get({ mid: ENTRY_KEY }), await device.pendingChanges()]).toMatchObject([
        [{ ddcompleted: 'Y' }],
        [],
      ]);
    }
  },
);

// Each parent is given as an object with its table as the only key. The added line belongs to the
// parent through ciinv or chid, while the parent row itself is not edited.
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
      costs.addCosts({
        rpidnumber: JOB,
        chid: '90013',
        costsList: [{ ccode: 'SEA', cdesc: 'Sea freight' } as ReferenceData],
      }),
    async () => (await costsh.get({ mid: '90013' })).map(({ chdesc }) => chdesc),
    ['By sea'],
  ],
])(
  '%s that the office deletes comes back if a user has added a line to it before they knew',
  async (_, parentByTable, addLine, readParent, expectedParent) => {
    const [[table, parent]] = Object.entries(parentByTable) as [[string, Record<string, string>]];
    await device.editOfficeRows(table, parent);
    await workOnBothPhones(['JS', 'KB'], async () => {});
    await workOnBothPhones(['JS', 'KB'], async (name) => {
      // KB's turn stands for the office here. It comes after JS has added the line but before any
      // phone synchronises, so JS cannot know of the deletion. The key columns are sent again to
      // identify the row.
      await (name === 'JS' ? addLine() : device.editOfficeRows(table, { ...parent, deleted: 'Y' }));
    });
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect([await readParent(), await device.pendingChanges()]).toEqual([expectedParent, []]);
    }
  },
);

test.each(sendingOrders)(
  'a person who is removed and booked again while a colleague enters their hours has these hours once: %s sends first',
  async (...order) => {
    // Gives one finish for each line that Karim has. If the old line came back beside the new one,
    // the result would be ['12:00', ''] or similar instead of ['12:00'].
    const readKarimsFinishes = async () =>
      (await remcost.get({ ddid: ENTRY_KEY, type: 'Labour' })).flatMap(({ rcno, rcfinish }) =>
        rcno === 'Karim Bell' ? rcfinish : [],
      );
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      await setCurrentRemoval(JOB);
      if (name === 'JS') return enterTimes('Karim Bell', { rcfinish: '12:00' });
      // Booking him again creates another line for the same person, while JS's hours belong to the
      // line that is removed here. The hours have to end up with Karim without giving him two
      // lines.
      await removeFromCrew('Karim Bell');
      const [entry] = await diary.get({ mid: ENTRY_KEY });
      await addResources(
        (await code.getByType('Labour')).filter(({ cnumber }) => cnumber === 'Karim Bell'),
        entry,
      );
    });
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect([await readKarimsFinishes(), await device.pendingChanges()]).toEqual([['12:00'], []]);
    }
  },
);
