import { expect, test } from 'vitest';
import { sync, syncWorker } from '#core/sync/sync';
import { syncTables } from '#database/map/syncTables';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { JOB, withSetting } from '../testDevice';
import { device, switchToPhoneOf, syncJob } from './bothPhones';

const SIDEBOARD = { riid: '50094' };
const readSideboard = async () => (await remcost.get({ reminvent: 'Y' })).find(({ riid }) => riid === SIDEBOARD.riid);
const noteCondition = async (rccondition: string) =>
  remcost.save({ tableID: (await readSideboard())!.tableID, rccondition });
const deleteSideboard = async () => remcost.del((await readSideboard())!.tableID);
const send = () => sync.sendRequest({ silent: true, userDriven: true, rpidnumber: JOB }, 'withChanges');

/** The first note, "Dent", is already at the office. */
const deletions: [situation: string, correctAndDelete: () => Promise<unknown>][] = [
  [
    'while a correction of it is being sent',
    async () => {
      await noteCondition('Dent, corner burst');
      device.beforeNextReply(deleteSideboard);
      await send();
    },
  ],
  [
    'after so many corrections that the deletion needs a second request',
    () =>
      withSetting('SyncBurstCount', '3', async () => {
        for (const text of ['Dent, corner', 'Dent, corner burst', 'Scratched']) await noteCondition(text);
        await deleteSideboard();
        await send();
      }),
  ],
  [
    'after the reply to a correction was lost',
    async () => {
      await noteCondition('Dent, corner burst');
      await device.simulateFault({ lose: true, about: 'corner burst' });
      await send();
      await deleteSideboard();
    },
  ],
];

test.each(deletions)('an item that the user deletes %s stays deleted', async (_, correctAndDelete) => {
  await switchToPhoneOf('JS');
  await noteCondition('Dent');
  await syncJob();
  await correctAndDelete();
  for (let round = 0; round < 2; round++) await syncJob();
  expect([
    await readSideboard(),
    await device.officeRows('Reminvent', SIDEBOARD),
    await device.pendingChanges(),
  ]).toEqual([undefined, [], []]);
});

test('an item or a diary entry that one user deletes comes back if a colleague has written a note on it', async () => {
  const readEntry = async () => (await diary.get({ mid: '3001' }))[0]!;
  await switchToPhoneOf('KB');
  await noteCondition('Leg broken');
  await diary.save({ tableID: (await readEntry()).tableID, ddcomment: 'Customer was not in' });
  await switchToPhoneOf('JS');
  await deleteSideboard();
  await diary.del((await readEntry()).tableID);
  for (const name of ['KB', 'JS', 'KB', 'JS']) {
    await switchToPhoneOf(name);
    await device.send();
  }
  expect(await device.officeRows('Reminvent', SIDEBOARD)).toMatchObject([{ rccondition: 'Leg broken' }]);
  expect(await device.officeRows('Diary', { ddid: '3001' })).toMatchObject([{ ddcomment: 'Customer was not in' }]);
});

test.each([
  ['the old job', []],
  ['the old job and also reports the item as deleted', [{ ...SIDEBOARD, rcsyncstatus: 'D' }]],
])('a pending note follows its item to the new number of a job, if the office deletes %s', async (_, deletedItems) => {
  await switchToPhoneOf('JS');
  await noteCondition('Leg loose');
  const itemCount = (await device.officeRows('Reminvent', { rpidnumber: JOB })).length;
  // The office creates the job under a new number, and moves all its rows there.
  const [job] = await device.officeRows('Removal', { rnumber: JOB });
  await device.editOfficeRows('Removal', { ...job, rnumber: 'R90001', rnum: '90001' });
  for (const table of Object.keys(syncTables).filter((name) => syncTables[name]!.fk === 'rpidnumber')) {
    const rows = await device.officeRows(table, { rpidnumber: JOB });
    await device.editOfficeRows(
      table,
      rows.map((row) => ({ ...row, rpidnumber: 'R90001' })),
    );
  }
  await device.editOfficeRows('Removal', { rnumber: JOB, deleted: 'Y' });
  // The next reply only reports the deletions.
  await device.simulateFault({
    error: JSON.stringify({ Removal: [{ rnumber: JOB, rsyncstatus: 'D' }], Reminvent: deletedItems }),
  });
  await syncWorker('ChatSync', 'now');
  expect(await device.officeRows('Reminvent', SIDEBOARD)).toMatchObject([
    { rpidnumber: 'R90001', rccondition: 'Leg loose' },
  ]);
  expect(await device.officeRows('Reminvent', { rpidnumber: 'R90001' })).toHaveLength(itemCount);
  expect(await remcost.get({ rp: 'R90001', reminvent: 'Y' })).toHaveLength(itemCount);
  expect([await remcost.get({ rp: JOB }), await device.pendingChanges()]).toEqual([[], []]);
});
