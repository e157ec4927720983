import { expect, test, vi } from 'vitest';
import { database } from '#database/database';
import type { Diary, Remcost } from '#database/rows';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from './bothPhones';

const riid = '50065';
const piece = async (): Promise<Remcost> => (await remcost.get({ reminvent: 'Y' })).find((line) => line.riid === riid)!;
const visit = async (): Promise<Diary> => (await diary.getByMid('3001'))[0]!;

/** Ticks the piece, or takes the tick back. */
async function tap(): Promise<void> {
  const { tableID, rcmarkoff1, rcmarktypeall } = await piece();
  await remcost.checked(
    { id: tableID, checked: rcmarkoff1 === 'Y' ? 'Y' : 'N' },
    { num: 1, typeAll: rcmarktypeall || 'Loading' },
  );
}
async function beginUnticked(): Promise<void> {
  await switchToPhoneOf('JS');
  if ((await piece()).rcmarkoff1 === 'Y') await tap();
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    await syncJob();
  }
}

const setStatus = async (ddcompleted: string) =>
  database.save('Diary', { tableID: (await visit()).tableID, ddcompleted });
const setRoom = async (rcroom: string) => remcost.save({ tableID: (await piece()).tableID, rcroom });

type Work = () => Promise<unknown>;

/** What both do without a network, and what the piece and the visit say then on both phones; nothing where the last one counts. */
const cases: [string, { JS: Work; KB: Work; said?: object }][] = [
  [
    'a tick, and one that is taken back at once',
    { JS: () => tap().then(tap), KB: tap, said: { rcmarkoff1: 'Y', rcmarkby1: 'KB' } },
  ],
  ['two ticks', { JS: tap, KB: tap }],
  [
    'a start and a status that is cleared',
    { JS: () => setStatus('S'), KB: () => setStatus('Y').then(() => setStatus('')) },
  ],
  [
    'a void, and a new name with a volume',
    {
      JS: async () => {
        const { tableID, rcdesc: rcvoiddesc, rccube: rcvoidvol } = await piece();
        await remcost.save({ tableID, rcdesc: 'Item Voided', rcvoiddesc, rcvoidvol, rccube: '', rccubetot: '' });
      },
      KB: async () => remcost.save({ tableID: (await piece()).tableID, rcdesc: 'Daybed', rccube: '2', rccubetot: '2' }),
      said: { rcdesc: 'Item Voided', rccube: '', rccubetot: '' },
    },
  ],
  [
    'a new name, and a void that is taken back',
    {
      JS: async () => remcost.save({ tableID: (await piece()).tableID, rcdesc: 'Daybed' }),
      KB: async () => {
        const { tableID, rcdesc } = await piece();
        for (const name of ['Item Voided', rcdesc]) await remcost.save({ tableID, rcdesc: name });
      },
      said: { rcdesc: 'Daybed' },
    },
  ],
  [
    'a room that is cleared, and one that is put back',
    { JS: () => setRoom(''), KB: () => setRoom('Hall').then(() => setRoom('Living room')) },
  ],
];

const said = async () => {
  const { rcdesc, rccube, rccubetot, rcmarkoff1, rcmarkby1, rcroom } = await piece();
  return { rcdesc, rccube, rccubetot, rcmarkoff1, rcmarkby1, rcroom, status: (await visit()).ddcompleted };
};

test.each(cases.flatMap(([what, work]) => sendingOrders.map((order) => [what, order.join(), work, order] as const)))(
  'phones agree, and nothing goes any more: %s, sent by %s',
  async (_, __, work, order) => {
    await beginUnticked();
    await workOnBothPhones(order, (name) => work[name as 'JS' | 'KB']());
    const post = vi.spyOn(globalThis, 'fetch');
    const texts = [];
    for (const name of order) {
      await switchToPhoneOf(name);
      await syncJob();
      texts.push(await said());
    }
    const bodies = await Promise.all(post.mock.calls.map(([, init]) => new Response(init?.body).text()));
    post.mockRestore();
    expect(bodies.filter((body) => /<size>[1-9]/.test(body))).toEqual([]);
    expect(texts[0]).toEqual(texts[1]);
    expect(texts[0]).toMatchObject(work.said ?? {});
  },
);

test('a piece that one has found is not missing again, though a colleague has looked for it later', async () => {
  await beginUnticked();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  await switchToPhoneOf('JS');
  await tap();
  vi.setSystemTime(Date.now() + 60_000);
  await switchToPhoneOf('KB');
  await remcost.checked({ id: (await piece()).tableID, missing: 'Y' }, { num: 1, typeAll: 'Loading' });
  for (const name of ['KB', 'JS', 'KB']) {
    await switchToPhoneOf(name);
    await syncJob();
  }
  expect(await piece()).toMatchObject({ rcmarkoff1: 'Y', rcmissing: '' });
});
