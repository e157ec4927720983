/*
 * Checks what becomes of a record when JS works on it while KB deletes it, neither knowing of the
 * other. A case consists of the work, the deletion, a query and its expected result; each case
 * runs in both orders of sending, and in the end both phones must agree and have nothing pending.
 * Work on the record itself keeps it, whereas a value given to the whole crew or a new check for
 * the job does not.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fillsIn } from '#core/toolkit/editor/fillsIn.fixture';
import { message } from '#core/view/layers/message';
import { takeOff } from '#forms/timesheet/crewLists';
import { edit } from '#forms/timesheet/editing';
import { load, rows, state } from '#forms/timesheet/sheet';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import { bothWork, device, exchange, orders, partsOf, phoneOf } from './bothPhones';
import { JOB } from './testDevice';

const VISIT = '3001';
const SIDEBOARD = '50094';

beforeEach(() => {
  // Answers every such question with no, so that a form never waits for a person.
  vi.spyOn(message, 'agrees').mockResolvedValue(false);
  state.isJob = true;
});

/**
 * Fills in the timesheet the way a user does. The row is found by name, and `''` finds the row
 * without one, whose times go to the whole crew.
 */
async function enter(name: string, typed: Record<string, string>): Promise<void> {
  await load();
  fillsIn(typed);
  await edit(rows.rows.find(({ remcost: line }) => (line?.rcno ?? '') === name));
}

/**
 * The line is read first, because `takeOff` still needs it after it has been deleted.
 */
async function takeAway(name: string): Promise<void> {
  const [line] = (await remcost.get({ ddid: VISIT, type: 'Labour' })).filter(({ rcno }) => rcno === name);
  await remcost.del(line!.tableID);
  await takeOff(line!);
}

/**
 * Looked up anew by the office's key each time, since the check runs on both phones. After a
 * deletion it gives `undefined` despite the `!`, hence the `?.` in the queries below.
 */
const sideboard = async () => (await remcost.get({ rp: JOB, reminvent: 'Y' })).find(({ riid }) => riid === SIDEBOARD)!;
const deletePiece = async () => remcost.del((await sideboard()).tableID);

/**
 * Sorted, so that the order of the rows does not matter. `trim` removes the blank that is left
 * when there is no finish, as in "Karim Bell".
 */
const crew = async () =>
  (await remcost.get({ ddid: VISIT, type: 'Labour' })).map(({ rcno, rcfinish }) => `${rcno} ${rcfinish}`.trim()).sort();
const listed = async () => (await diary.get({ mid: VISIT })).flatMap(({ ddlabact }) => partsOf(ddlabact));
const piece = async () => (await sideboard())?.rccondition;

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
    'a new check brings back no piece',
    async () => remcost.setCheckTypes(`${await remcost.getCheckTypes(JOB)},Delivery`, JOB),
    deletePiece,
    piece,
    undefined,
  ],
  [
    'who has entered his own hours stays in the crew',
    () => enter('Jo Smith', { rcfinish: '12:00' }),
    () => takeAway('Jo Smith'),
    async () => [await crew(), await listed()],
    [
      ['Jo Smith 12:00', 'Karim Bell'],
      ['JS', 'KB'],
    ],
  ],
  [
    'a piece stays with what was noted of it',
    async () => remcost.save({ tableID: (await sideboard()).tableID, rccondition: 'Scratched' }),
    deletePiece,
    piece,
    'Scratched',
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
      // The first changes are sent by the exchange, and the new description stays unsent. Neither
      // may count as a colleague's work that would keep the piece.
      const { tableID } = await sideboard();
      await remcost.save({ tableID, rccondition: 'Scratched', rcest: '2' });
      await exchange();
      await remcost.save({ tableID, rcdesc: 'Cupboard' });
      await deletePiece();
    },
    piece,
    undefined,
  ],
  [
    'a piece that was found stays',
    async () =>
      remcost.checked(
        { id: (await sideboard()).tableID, checked: 'N' },
        { num: 1, typeAll: await remcost.getCheckTypes(JOB) },
      ),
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
];

test.each(cases.flatMap((one) => orders.map((order) => [...one, order] as const)))(
  'one deletes what the other works in: %s',
  async (_, work, deletion, found, expected, order) => {
    // A round without any work, so that both phones have exchanged everything before they begin to
    // differ.
    await bothWork(order, async () => {});
    await bothWork(order, async (name) => {
      // Set on each phone in turn, before the work or the deletion uses the job.
      await setCurrentRemoval(JOB);
      await (name === 'JS' ? work() : deletion());
    });
    for (const name of ['JS', 'KB']) {
      // `found` reads the database of whoever is logged in, so the phone has to be changed first.
      await phoneOf(name);
      expect(await device.pending()).toEqual([]);
      expect(await found()).toEqual(expected);
    }
  },
);

test('who has taken somebody off reads of the hours that a colleague has given to the whole crew', async () => {
  const told: unknown[] = [];
  const stop = events.on('notice', ({ title, params }) => told.push([title, params]));
  await bothWork(['JS', 'KB'], async () => {});
  await bothWork(['JS', 'KB'], async (name) => {
    await setCurrentRemoval(JOB);
    await (name === 'JS' ? enter('', { ddfinish: '16:30' }) : takeAway('Karim Bell'));
  });
  stop();
  // A notice on the other phone would land in the same list as a second entry.
  expect(told).toEqual([['Hours Deleted', `${JOB}, Karim Bell: 8.30`]]);
});
