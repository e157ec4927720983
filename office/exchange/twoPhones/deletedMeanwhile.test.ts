import { expect, test } from 'vitest';
import { sync, syncWorker } from '#core/sync/sync';
import { syncTables } from '#database/map/syncTables';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { JOB, withSetting } from '../testDevice';
import { device, switchToPhoneOf, syncJob } from './bothPhones';

const SIDEBOARD = { riid: '50094' };
const piece = async () => (await remcost.get({ reminvent: 'Y' })).find(({ riid }) => riid === SIDEBOARD.riid);
const note = async (rccondition: string) => remcost.save({ tableID: (await piece())!.tableID, rccondition });
const remove = async () => remcost.del((await piece())!.tableID);
const send = () => sync.sendRequest({ silent: true, userDriven: true, rpidnumber: JOB }, 'withChanges');

/** What its user does after "Dent" has gone to the office. */
const cases: [string, () => Promise<unknown>][] = [
  [
    'while its correction is on its way',
    async () => {
      await note('Dent, corner burst');
      device.beforeNextReply(remove);
      await send();
    },
  ],
  [
    'and a message ends between its corrections and that',
    () =>
      withSetting('SyncBurstCount', '3', async () => {
        for (const text of ['Dent, corner', 'Dent, corner burst', 'Scratched']) await note(text);
        await remove();
        await send();
      }),
  ],
  [
    'after an answer was lost',
    async () => {
      await note('Dent, corner burst');
      await device.simulateFault({ lose: true, about: 'corner burst' });
      await send();
      await remove();
    },
  ],
];

test.each(cases)('a piece that its user corrects and deletes %s stays deleted', async (_, work) => {
  await switchToPhoneOf('JS');
  await note('Dent');
  await syncJob();
  await work();
  for (let round = 0; round < 2; round++) await syncJob();
  expect([await piece(), await device.officeRows('Reminvent', SIDEBOARD), await device.pendingChanges()]).toEqual([
    undefined,
    [],
    [],
  ]);
});

test('what a colleague has noted outlasts who deletes its piece or visit', async () => {
  const visit = async () => (await diary.get({ mid: '3001' }))[0]!;
  await switchToPhoneOf('KB');
  await note('Leg broken');
  await diary.save({ tableID: (await visit()).tableID, ddcomment: 'Customer was not in' });
  await switchToPhoneOf('JS');
  await remove();
  await diary.del((await visit()).tableID);
  for (const name of ['KB', 'JS', 'KB', 'JS']) {
    await switchToPhoneOf(name);
    await device.send();
  }
  expect(await device.officeRows('Reminvent', SIDEBOARD)).toMatchObject([{ rccondition: 'Leg broken' }]);
  expect(await device.officeRows('Diary', { ddid: '3001' })).toMatchObject([{ ddcomment: 'Customer was not in' }]);
});

test.each([
  ['says no more than that', []],
  ['tells of its goods too', [{ ...SIDEBOARD, rcsyncstatus: 'D' }]],
])(
  'what was noted goes along to the new number of a job, where the office deletes the old one and %s',
  async (_, gone) => {
    await switchToPhoneOf('JS');
    await note('Leg loose');
    const pieces = (await device.officeRows('Reminvent', { rpidnumber: JOB })).length;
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
    await device.simulateFault({
      error: JSON.stringify({ Removal: [{ rnumber: JOB, rsyncstatus: 'D' }], Reminvent: gone }),
    });
    await syncWorker('ChatSync', 'now');
    expect(await device.officeRows('Reminvent', SIDEBOARD)).toMatchObject([
      { rpidnumber: 'R90001', rccondition: 'Leg loose' },
    ]);
    expect(await device.officeRows('Reminvent', { rpidnumber: 'R90001' })).toHaveLength(pieces);
    expect(await remcost.get({ rp: 'R90001', reminvent: 'Y' })).toHaveLength(pieces);
    expect([await remcost.get({ rp: JOB }), await device.pendingChanges()]).toEqual([[], []]);
  },
);
