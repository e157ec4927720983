import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { OfficeRow } from '../../company/createRows';
import { startTestOffice } from '../../testOffice';
import { createDice } from '../dice';
import { type App, startApp } from '../simulation';
import { dayWork } from './dayWork'; // only for the names of the actions, because each start of the app loads its own
import { type RandomTest, runRandomTest, seeds } from './randomTest';
import { SMALL_JOB } from './smallJob';

/*
 * A day's work must leave the same at the office, whenever the phone sends, and whenever it ends the app between two
 * actions. So one person does the same work several times. The first time, the phone only sends in the evening, and the
 * app is never ended.
 */

vi.mock('#core/view/shell/shellStyle', () => ({ applyStyle: () => {} }));

const office = await startTestOffice();
afterAll(office.close);

let app: App;
let phone: typeof import('./onePhone');

type StoredTexts = [key: string, text: string][];
const readStoredTexts = (): StoredTexts => app.storage.keys().map((key) => [key, app.storage.get(key)!]);

async function startPhone(storedTexts: StoredTexts): Promise<void> {
  app = await startApp(createDice(1), storedTexts);
  phone = await import('./onePhone');
  await phone.start(office.baseUrl);
}

async function restartApp(): Promise<void> {
  const storedTexts = readStoredTexts();
  app.crash.stepsLeft = 0;
  await startPhone(storedTexts);
}

interface Step {
  action: string;
  seed: number;
}

/** What happens after an action. The app isn't ended each time, because `vi.spyOn` keeps all ended apps in memory. */
const interruptions: Record<string, (step: Step) => unknown> = {
  'the phone sends after each action': () => phone.send(),
  'the phone ends the app after some actions': ({ seed }) => seed % 10 === 0 && restartApp(),
};

let morning = 0;
let textsInTheMorning: StoredTexts = [];

beforeAll(async () => {
  vi.stubGlobal('location', new URL(office.baseUrl));
  vi.useFakeTimers({ toFake: ['Date'] });
  // 8 o'clock on the next day.
  morning = new Date().setHours(32, 0, 0, 0);
  vi.setSystemTime(morning);
  await startPhone([]);
  await phone.signIn();
  textsInTheMorning = readStoredTexts();
});

async function beginDay(): Promise<void> {
  vi.setSystemTime(morning);
  await office.post('reset');
  const item = { rpidnumber: SMALL_JOB, rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'A', rcest: '1', rccube: '0.5' };
  await office.post('Reminvent.json', [
    { ...item, riid: '90001', rcno: '1', rcdesc: 'Desk' },
    { ...item, riid: '90002', rcno: '2', rcdesc: 'Bed' },
  ]);
  await startPhone(textsInTheMorning);
  await phone.receiveJob();
}

const officeTables = ['Removal', 'Diary', 'Remcost', 'Reminvent', 'Custinvh', 'Custinvd', 'Custcon'];
/** The office gives each new row a key when it arrives. */
const keyOrTime = /^((cc|cid|dd|rc|ri)id|ciinv|guid|rcunique|lastupdated)$/;

const isOfJob = ({ rnumber, rpidnumber }: OfficeRow) => rnumber === SMALL_JOB || rpidnumber === SMALL_JOB;
/** If the office has a calculated material that no item needs any more, the phone can't delete it, but sets it to 0. */
const isUnneededMaterial = ({ rcautocreate, rcest, rcact }: OfficeRow) =>
  rcautocreate === 'Y' && !Number(rcest) && !Number(rcact);

/** Without what is empty or 0. */
async function readOfficeRows(): Promise<string[]> {
  const rows = (await Promise.all(officeTables.map((table) => office.officeRows(table)))).flat();
  return rows
    .filter((row) => isOfJob(row) && !isUnneededMaterial(row))
    .map((row) => Object.entries(row).filter(([column, value]) => Number(value) !== 0 && !keyOrTime.test(column)))
    .map((values) => JSON.stringify(Object.fromEntries(values.sort()), null, 1))
    .sort();
}

/** In the second exchange, the phone sends what it has changed while merging. */
async function endDay(): Promise<string[]> {
  for (const _ of [1, 2]) {
    vi.setSystemTime(Date.now() + 60_000);
    await phone.refreshJob();
  }
  return readOfficeRows();
}

function doStep({ action, seed }: Step): Promise<string | undefined> {
  vi.setSystemTime(Date.now() + 60_000);
  return phone.dayWork[action]!(createDice(seed));
}

const steps: Step[] = [];

const randomTest = {
  async begin() {
    steps.length = 0;
    await beginDay();
  },
  actions: {
    Karim: Object.fromEntries(
      Object.keys(dayWork).map((action) => [
        action,
        (dice) => {
          const step = { action, seed: dice(1_000_000) };
          steps.push(step);
          return doStep(step);
        },
      ]),
    ),
  },
  async end() {
    const expectedRows = await endDay();
    for (const [interruption, interrupt] of Object.entries(interruptions)) {
      await beginDay();
      for (const step of steps) {
        await doStep(step);
        await interrupt(step);
      }
      expect(await endDay(), interruption).toEqual(expectedRows);
    }
  },
} satisfies RandomTest;

test.each(seeds)(
  'a day’s work leaves the same at the office, whenever the phone sends or ends the app: seed %i',
  { timeout: 300_000 },
  (seed) => runRandomTest(randomTest, seed, 60),
);
