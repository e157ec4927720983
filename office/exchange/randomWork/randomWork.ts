import { expect, test, vi } from 'vitest';
import { sync, syncWorker } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { database, type TableName } from '#database/database';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { current } from '#session/current';
import { pickRandom } from '../dice';
import { device, switchToPhoneOf } from '../twoPhones/bothPhones';
import { type RandomActions, runRandomTest, seeds } from './randomTest';
import { SMALL_JOB } from './smallJob';

/*
 * Tests in which two colleagues and the office work on one job at random. They call the same functions as the screens.
 * Requests fail, or arrive late. Each test notes what was entered, and so knows what must be stored in the end. Then
 * both phones must have the same as the office, and nothing may be sent any more.
 */

const crew = ['JS', 'KB'];

const advanceClock = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000);
/** 8 o'clock on the next day is the hour 32 of today. */
const advanceToNextMorning = () => vi.setSystemTime(new Date().setHours(32, 0, 0, 0));

async function openJobOnPhoneOf(name: string): Promise<void> {
  await switchToPhoneOf(name);
  await setCurrentRemoval(SMALL_JOB);
}

const refreshJob = async () =>
  (await sync.sendPendingChanges({ silent: true, userDriven: true, rpidnumber: SMALL_JOB })).outcome;

/** Also stops the timer of the regular synchronisation, because the test decides when the next one is run. */
async function runRegularSync(): Promise<boolean> {
  const isDone = await syncWorker('ChatSync', 'now');
  await syncWorker('ALL');
  return isDone;
}

/**
 * If a reply hasn't come and both colleagues have counted the same items, one of the two counts may be missing in the
 * end, because the app can't always tell them apart.
 */
export const syncState = { hasUnacknowledgedChanges: false };

/** The office may reply "TRUE" without the keys of new rows, if a request sends rows and asks for nothing else. */
const plainReply = { plain: true, about: 'tableID' };
const faults = [{ lose: true }, { cut: true }, { down: true }, { page: true }, plainReply];

/**
 * Requests with rows are held back, as if they were still on their way, and the app believes that they have failed.
 * Returns the function that delivers them to the office.
 */
export async function sendDelayed(): Promise<() => Promise<unknown>> {
  const deliveries: (() => Promise<unknown>)[] = [];
  const realFetch = globalThis.fetch;
  const delayedFetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const body = init?.body instanceof Blob ? await init.body.text() : '';
    const hasRows = /<size>[1-9]/.test(body);
    if (!hasRows) return realFetch(url, init);
    deliveries.push(() => realFetch(url, { method: 'POST', body }));
    throw new TypeError('On its way');
  });
  await runRegularSync();
  delayedFetch.mockRestore();
  return () => Promise.all(deliveries.map((deliver) => deliver()));
}

const syncActions: RandomActions = {
  async refresh() {
    expect(await refreshJob()).toBe('done');
    return 'refreshes the job';
  },
  async send() {
    expect(await runRegularSync()).toBe(true);
    return 'sends';
  },
  async sendWithFault(dice) {
    const fault = pickRandom(dice, faults)!;
    const isSecondReply = !!dice(2);
    syncState.hasUnacknowledgedChanges ||= (await device.pendingChanges()).length > 0;
    // The first request only asks for updates. A delay of 1 ms lets its reply arrive.
    if (isSecondReply) await device.simulateFault({ slow: 1 });
    await device.simulateFault(fault);
    await (fault !== plainReply && dice(2) ? refreshJob() : runRegularSync());
    await device.simulateFault({});
    return `sends, and the ${isSecondReply ? 'second' : 'first'} reply has the fault "${Object.keys(fault)[0]}"`;
  },
  async sendAtTheSameTime() {
    const { username } = current.sync;
    syncState.hasUnacknowledgedChanges ||= (await device.pendingChanges()).length > 0;
    const deliver = await sendDelayed();
    advanceClock(2);
    await openJobOnPhoneOf(crew.find((name) => name !== username)!);
    await runRegularSync();
    await deliver();
    return 'sends, and the colleague also sends before the request has arrived';
  },
  async sleep() {
    advanceToNextMorning();
    return 'sleeps';
  },
};

/** The office only corrects something if this is true, so that its correction is certainly the last change. */
export async function hasNoPendingChanges(): Promise<boolean> {
  for (const name of crew) {
    await openJobOnPhoneOf(name);
    if ((await device.pendingChanges()).length) return false;
  }
  return true;
}

async function beginWork(prepareOffice?: () => unknown): Promise<void> {
  vi.restoreAllMocks();
  vi.useFakeTimers({ toFake: ['Date'] });
  advanceToNextMorning();
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  vi.spyOn(message, 'alert').mockResolvedValue(true);
  syncState.hasUnacknowledgedChanges = false;
  await device.post('reset');
  await prepareOffice?.();
  for (const name of crew) {
    await switchToPhoneOf(name);
    await database.deleteData(true);
    expect(await refreshJob()).toBe('done');
  }
}

const officeTables = ['Removal', 'Diary', 'Remcost', 'Reminvent', 'Custinvh', 'Custinvd', 'Costs'];
const readOfficeRows = async () =>
  Promise.all(officeTables.map((table) => device.officeRows(table, { rpidnumber: SMALL_JOB })));

/** After two rounds, both phones have each other's changes, and a third one must not change anything at the office. */
async function syncUntilSettled(): Promise<void> {
  const refreshBothPhones = async () => {
    for (const name of crew) {
      advanceClock(20);
      await openJobOnPhoneOf(name);
      expect(await refreshJob()).toBe('done');
    }
  };
  await refreshBothPhones();
  await refreshBothPhones();
  const rowsBefore = await readOfficeRows();
  expect(await hasNoPendingChanges()).toBe(true);
  await refreshBothPhones();
  expect(await readOfficeRows(), 'changes that are still sent').toEqual(rowsBefore);
}

type Rows = readonly Readonly<Record<string, string>>[];

/** The office has the items of the inventory in `Reminvent`. Phones have them in `Remcost`, with all other lines. */
async function readLocalRows(table: string): Promise<Rows> {
  const isTableOfLines = table === 'Reminvent' || table === 'Remcost';
  const conditions = [{ name: 'rpidnumber' as never, op: 'key', val: SMALL_JOB }] as const;
  const rows = await database.q({ table: isTableOfLines ? 'Remcost' : (table as TableName), conditions });
  return (rows as object[] as Rows).filter(
    ({ rcinvent }) => !isTableOfLines || (rcinvent === 'Y') === (table === 'Reminvent'),
  );
}

/** `key` is the column with the office's key. `columns` are separated by spaces. An empty text is the same as 0. */
export async function expectPhonesMatchOffice(table: string, key: string, columns: string): Promise<void> {
  const formatValues = (rows: Rows) =>
    rows.flatMap((row) =>
      columns.split(' ').map((column) => `${row[key]} ${column}: ${Number(row[column] ?? 0) === 0 ? '' : row[column]}`),
    );
  const officeValues = formatValues(await device.officeRows(table, { rpidnumber: SMALL_JOB }));
  const findMissing = (values: string[], otherValues: string[]) =>
    values.filter((value) => !otherValues.includes(value)).sort();
  for (const name of crew) {
    await openJobOnPhoneOf(name);
    const localValues = formatValues(await readLocalRows(table));
    expect(findMissing(localValues, officeValues), `what only ${name} has, and only the office`).toEqual(
      findMissing(officeValues, localValues),
    );
  }
}

export async function forEachPhone(work: (name: string) => Promise<unknown>): Promise<void> {
  for (const name of crew) {
    await openJobOnPhoneOf(name);
    await work(name);
  }
}

interface RandomWork {
  /** Is called after the office has got its original data back, and before the phones receive the job. */
  begin?(): unknown;
  crew: RandomActions;
  office?: RandomActions;
  beforeLastSync?(): Promise<unknown>;
  end(): Promise<unknown>;
}

const withTimeBefore = (actions: RandomActions, name?: string): RandomActions =>
  Object.fromEntries(
    Object.entries(actions).map(([actionName, act]) => [
      actionName,
      async (dice) => {
        advanceClock(5 + dice(600));
        if (name) await openJobOnPhoneOf(name);
        return act(dice);
      },
    ]),
  );

export function testRandomWork(subject: string, work: RandomWork): void {
  // List the work three times, so that it is done more often than synchronising.
  const repeatedWork = [1, 2, 3].flatMap((repetition) =>
    Object.entries(work.crew).map(([actionName, act]) => [`${actionName} ${repetition}`, act]),
  );
  const actionsOfCrew: RandomActions = { ...Object.fromEntries(repeatedWork), ...syncActions };
  const randomTest = {
    begin: () => beginWork(work.begin),
    actions: {
      ...Object.fromEntries(crew.map((name) => [name, withTimeBefore(actionsOfCrew, name)])),
      ...(work.office && { Office: withTimeBefore(work.office) }),
    },
    async end() {
      await work.beforeLastSync?.();
      await syncUntilSettled();
      await work.end();
    },
  };
  test.each(seeds)(
    `after random work on ${subject}, both phones agree with the office, and nothing is lost: seed %i`,
    { timeout: 120_000 },
    (seed) => runRandomTest(randomTest, seed, 14),
  );
}
