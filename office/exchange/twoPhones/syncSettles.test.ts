import { expect, test, vi } from 'vitest';
import { database } from '#database/database';
import type { DiaryEntry, JobLine } from '#database/rows';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from './bothPhones';

/*
 * After two phones have merged their changes, both must have the same. And they must stop sending: if each phone
 * "corrected" what the other one has merged, they would send the same row for ever.
 */

const ITEM_KEY = '50065';
const readItem = async (): Promise<JobLine> =>
  (await remcost.get({ reminvent: 'Y' })).find(({ riid }) => riid === ITEM_KEY)!;
const readEntry = async (): Promise<DiaryEntry> => (await diary.getByMid('3001'))[0]!;

/** Ticks the item, or takes the tick back. */
async function tapItem(): Promise<void> {
  const { tableID, rcmarkoff1, rcmarktypeall } = await readItem();
  await remcost.checked(
    { id: tableID, checked: rcmarkoff1 === 'Y' ? 'Y' : 'N' },
    { num: 1, typeAll: rcmarktypeall || 'Loading' },
  );
}

async function beginUnticked(): Promise<void> {
  await switchToPhoneOf('JS');
  if ((await readItem()).rcmarkoff1 === 'Y') await tapItem();
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    await syncJob();
  }
}

/** "S" means that the work at the diary entry was started, and "Y" that it is completed. */
const setStatus = async (ddcompleted: string) =>
  database.save('Diary', { tableID: (await readEntry()).tableID, ddcompleted });
const setRoom = async (rcroom: string) => remcost.save({ tableID: (await readItem()).tableID, rcroom });

type Work = () => Promise<unknown>;

interface Situation {
  JS: Work;
  KB: Work;
  /** Left out if the result depends on who sends last. */
  expectedValues?: object;
}

const situations: [description: string, Situation][] = [
  [
    'JS ticks an item and takes the tick back at once, and KB ticks it',
    { JS: () => tapItem().then(tapItem), KB: tapItem, expectedValues: { rcmarkoff1: 'Y', rcmarkby1: 'KB' } },
  ],
  ['both tick the same item', { JS: tapItem, KB: tapItem }],
  [
    'JS starts a diary entry, and KB completes it and clears its status again',
    { JS: () => setStatus('S'), KB: () => setStatus('Y').then(() => setStatus('')) },
  ],
  [
    'JS voids an item, and KB gives it another name and volume',
    {
      JS: async () => {
        const { tableID, rcdesc: rcvoiddesc, rccube: rcvoidvol } = await readItem();
        await remcost.save({ tableID, rcdesc: 'Item Voided', rcvoiddesc, rcvoidvol, rccube: '', rccubetot: '' });
      },
      KB: async () =>
        remcost.save({ tableID: (await readItem()).tableID, rcdesc: 'Daybed', rccube: '2', rccubetot: '2' }),
      expectedValues: { rcdesc: 'Item Voided', rccube: '', rccubetot: '' },
    },
  ],
  [
    'JS gives an item another name, and KB voids it and restores it again',
    {
      JS: async () => remcost.save({ tableID: (await readItem()).tableID, rcdesc: 'Daybed' }),
      KB: async () => {
        const { tableID, rcdesc: originalName } = await readItem();
        for (const name of ['Item Voided', originalName]) await remcost.save({ tableID, rcdesc: name });
      },
      expectedValues: { rcdesc: 'Daybed' },
    },
  ],
  [
    'JS clears the room of an item, and KB changes it and changes it back',
    { JS: () => setRoom(''), KB: () => setRoom('Hall').then(() => setRoom('Living room')) },
  ],
];

const readStoredValues = async () => {
  const { rcdesc, rccube, rccubetot, rcmarkoff1, rcmarkby1, rcroom } = await readItem();
  return { rcdesc, rccube, rccubetot, rcmarkoff1, rcmarkby1, rcroom, status: (await readEntry()).ddcompleted };
};

test.each(
  situations.flatMap(([description, situation]) =>
    sendingOrders.map((order) => [description, order, situation] as const),
  ),
)(
  'both phones have the same afterwards and send nothing more if %s: sending order %s',
  async (_, order, { JS, KB, expectedValues = {} }) => {
    await beginUnticked();
    await workOnBothPhones(order, (name) => (name === 'JS' ? JS() : KB()));
    const fetchSpy = vi.spyOn(globalThis, 'fetch');
    const storedValues = [];
    for (const name of order) {
      await switchToPhoneOf(name);
      await syncJob();
      storedValues.push(await readStoredValues());
    }
    const bodies = await Promise.all(fetchSpy.mock.calls.map(([, init]) => new Response(init?.body).text()));
    fetchSpy.mockRestore();
    // A request with rows says how many there are, for example `<size>2`.
    expect(bodies.filter((body) => /<size>[1-9]/.test(body))).toEqual([]);
    expect(storedValues[0]).toEqual(storedValues[1]);
    expect(storedValues[0]).toMatchObject(expectedValues);
  },
);

test('an item that one user has found stays found, even if a colleague reports it as missing later', async () => {
  await beginUnticked();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  await switchToPhoneOf('JS');
  await tapItem();
  vi.setSystemTime(Date.now() + 60_000);
  await switchToPhoneOf('KB');
  await remcost.checked({ id: (await readItem()).tableID, missing: 'Y' }, { num: 1, typeAll: 'Loading' });
  for (const name of ['KB', 'JS', 'KB']) {
    await switchToPhoneOf(name);
    await syncJob();
  }
  expect(await readItem()).toMatchObject({ rcmarkoff1: 'Y', rcmissing: '' });
});
