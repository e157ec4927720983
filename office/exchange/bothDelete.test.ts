import { beforeEach, expect, test, vi } from 'vitest';
import { fillsIn } from '#core/toolkit/editor/fillsIn.fixture';
import { message } from '#core/view/layers/message';
import { takeOff } from '#forms/timesheet/crewLists';
import { edit } from '#forms/timesheet/editing';
import { load, rows, state } from '#forms/timesheet/sheet';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { remcost } from '#records/items/remcost';
import { bothWork, device, orders, phoneOf } from './bothPhones';
import { JOB } from './testDevice';

const VISIT = '3001';
const SIDEBOARD = '50094';

beforeEach(() => {
  vi.spyOn(message, 'agrees').mockResolvedValue(false);
  state.isJob = true;
});

async function enter(name: string, typed: Record<string, string>): Promise<void> {
  await load();
  fillsIn(typed);
  await edit(rows.rows.find(({ remcost: line }) => (line?.rcno ?? '') === name));
}

async function takeAway(name: string): Promise<void> {
  const [line] = (await remcost.get({ ddid: VISIT, type: 'Labour' })).filter(({ rcno }) => rcno === name);
  await remcost.del(line!.tableID);
  await takeOff(line!);
}

const sideboard = async () => (await remcost.get({ rp: JOB, reminvent: 'Y' })).find(({ riid }) => riid === SIDEBOARD)!;
const deletePiece = async () => remcost.del((await sideboard()).tableID);

const crew = async () =>
  (await remcost.get({ ddid: VISIT, type: 'Labour' })).map(({ rcno, rcfinish }) => `${rcno} ${rcfinish}`.trim()).sort();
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
];

test.each(cases.flatMap((one) => orders.map((order) => [...one, order] as const)))(
  'one deletes what the other works in: %s',
  async (_, work, deletion, found, expected, order) => {
    await bothWork(order, async () => {});
    await bothWork(order, async (name) => {
      await setCurrentRemoval(JOB);
      await (name === 'JS' ? work() : deletion());
    });
    for (const name of ['JS', 'KB']) {
      await phoneOf(name);
      expect(await device.pending()).toEqual([]);
      expect(await found()).toEqual(expected);
    }
  },
);
