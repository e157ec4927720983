import { expect, test, vi } from 'vitest';
import type { TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { databaseChannel } from '../../../tests/support/setup';
import {
  type App,
  advanceTimeUntilDone,
  createDice,
  openUnreliableOffice,
  startApp,
  waitForTurns,
} from '../simulation';

/*
 * Whatever crews, the office and bad luck do, and in whatever order: each word that somebody has written stands in the
 * office, and the device holds what the office holds. A row with a mark of its own is there once; of rows that look alike,
 * none is missing. SEEDS=1000 lives more days than usual, from SEED=17 on.
 */

type Row = Record<string, string>;

/** Of each table the text by which a row is known everywhere, and a column for each writer: none may undo another. */
const tables: Record<string, string[]> = {
  Removal: ['rlast', 'rfadd2', 'rtadd2', 'rsmcomments'],
  Remcost: ['rcunique', 'rcdesc', 'rcsparec', 'rcto'],
  Custcon: ['ccmobile', 'ccname', 'ccadd1', 'ccemail'],
  Costs: ['cpdid', 'costsdesc', 'costsrate', 'gstcode'],
};
const names = Object.keys(tables) as TableName[];
const writers = ['', 'JS', 'KB', 'OFFICE'];

/** Rows with this name are equal, or one says less than another. Nobody touches them again. */
const ALIKE = '#alike';
const textOf = (table: string, row: Row) => tables[table]!.map((column) => row[column] ?? '').join(' | ');
const toWorkOn = (rows: Row[]) => rows.filter((row) => !Object.values(row).includes(ALIKE));

const nameOf = (table: string, row: Row) => `${table} ${row[tables[table]![0]!]}`;
const jobColumn = (table: string) => (table === 'Removal' ? 'rnumber' : 'rpidnumber');
const officeName = (table: string) => (table === 'Remcost' ? 'Reminvent' : table);
const known = (table: string, rows: Row[]) =>
  rows.filter((row) => table === 'Removal' || row[tables[table]![0]!]?.startsWith('#'));

vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date('2026-05-12T08:00:00Z') });
// Takes a time of its own otherwise, and no seed would show the same twice.
vi.spyOn(crypto.subtle, 'digest').mockResolvedValue(new ArrayBuffer(4));

async function live(seed: number) {
  const dice = createDice(seed);
  const pick = <T>(list: readonly T[]): T | undefined => list[dice(list.length)];
  const weather = { luck: 100 };
  const office = openUnreliableOffice(dice, weather);
  for (const file of await databaseChannel('names')) await databaseChannel('remove', file);

  let app!: App;
  let user = 'JS';
  let password = '';
  let count = 0;
  const words = new Map<string, { row: string; word: string }>();
  const deleted = new Set<string>();
  let alikes: { table: string; text: string; id: string }[] = [];
  const requests = new Set<Promise<unknown>>();

  const login = async (name: string) => {
    app.setCurrentDefaults();
    user = name;
    await app.database.openUser(name);
    app.current.user = { ...app.current.user, ccode: name };
    app.current.sync = { username: name, password, salt: app.passphrase() };
  };
  const start = async (kept: Iterable<[string, string]>) => {
    app = await startApp(dice, kept);
    requests.clear();
    await app.installation.setUp('lantern');
    password ||= app.cipher.enc('practice');
    await advanceTimeUntilDone(app.database.open());
    await advanceTimeUntilDone(login(user));
  };
  const here = async (table: string) => {
    const columns = ['tableID', jobColumn(table), ...tables[table]!];
    return known(table, await app.database.qp<Row>({ query: `SELECT ${columns} FROM ${table} ORDER BY tableID` }));
  };
  const there = async (table: string) => known(table, await office.rows(officeName(table)));
  const pickJob = async () => pick(await here('Removal'))?.rnumber ?? '';
  const jobFor = async (table: string) =>
    table === 'Removal' ? String(Number((await app.removal.getNewJobs()).at(-1)?.rnum ?? 1_000_000) - 1) : pickJob();

  /** Should the app die meanwhile, the new word may be there or the old one. */
  const write = async (writer: string, table: string, row: Row, save: (cells: Row) => Promise<unknown>) => {
    const column = tables[table]![writers.indexOf(writer)]!;
    const word = `${writer} ${++count}`;
    words.delete(`${nameOf(table, row)} ${column}`);
    await save({ [column]: word });
    words.set(`${nameOf(table, row)} ${column}`, { row: nameOf(table, row), word });
  };
  const edit = (table: TableName, row: Row) =>
    write(user, table, row, (cells) => app.database.save(table, { tableID: row.tableID, ...cells }));
  const editThere = (table: string, row: Row, cells: Row) => {
    const key = syncTables[officeName(table)]!.pk.split(',')[0]!;
    return office.edit(officeName(table), { [key]: row[key], ...cells });
  };
  const ask = (request: Promise<unknown>) => void requests.add(request.catch(() => {}));
  const send = (more = {}) => app.sync.sendRequest({ silent: true, userDriven: true, ...more }, 'withChanges');

  const deeds: Record<string, () => unknown> = {
    async edit(table = pick(names)!) {
      const row = pick(toWorkOn(await here(table)).slice(-3));
      // Where the office has deleted the row a moment ago, its user is told that it can't be saved.
      if (row) await edit(table, row).catch(({ message }) => expect(message).toContain('failed: Sync.sid'));
    },
    async add(table = pick(names)!) {
      const job = await jobFor(table);
      const row = { [tables[table]![0]!]: `#${++count}`, [jobColumn(table)]: job, rnum: job, rcinvent: 'Y' };
      if (job) await write(user, table, row, (cells) => app.database.save(table, { ...row, ...cells }));
    },
    async addAlike(table = pick(['Removal', 'Custcon', 'Custcon', 'Costs', 'Costs'] as const)!) {
      const job = dice(2) || table === 'Removal' ? await jobFor(table) : (await here('Removal'))[0]?.rnumber;
      if (!job) return;
      const [name, , , more] = tables[table]!;
      const row = { [name!]: ALIKE, [more!]: pick(['', 'more'])!, [jobColumn(table)]: job, rnum: job };
      const [id] = await app.database.save(table as TableName, row as Row);
      alikes.push({ table, text: textOf(table, row), id: `${user} ${table} ${id}` });
    },
    async remove(table = pick(names.slice(1))!) {
      const row = pick(toWorkOn(await here(table)));
      if (row) deleted.add(nameOf(table, row));
      await app.database.del(table, row?.tableID);
    },
    async takeOff() {
      const job = pick((await here('Removal')).filter(({ rnumber }) => rnumber!.startsWith('R')))?.rnumber ?? '';
      for (const table of names) {
        for (const row of (await here(table)).filter((one) => one[jobColumn(table)] === job)) {
          deleted.add(nameOf(table, row));
          alikes = alikes.filter(({ id }) => id !== `${user} ${table} ${row.tableID}`);
        }
      }
      await app.removal.deleteJob(job);
    },
    async editThere(table = pick(names)!) {
      // Between the updates of a job and the whole rows that follow them lies a moment in which two people write at once.
      if (app.sync.runningKind.value && !syncTables[officeName(table)]!.partial) return;
      const row = pick(toWorkOn(await there(table)).slice(-3));
      if (row) await write('OFFICE', table, row, (cells) => editThere(table, row, cells));
    },
    async removeThere(table = pick(names.slice(1))!) {
      const row = pick(toWorkOn(await there(table)));
      // What the office has not heard yet is sent all the same.
      for (const [cell, { word }] of words) if (Object.values(row ?? {}).includes(word)) words.delete(cell);
      if (row) await editThere(table, row, { deleted: 'Y' });
    },
    send: () => ask(send()),
    receive: async () => ask(send({ rpidnumber: await pickJob(), receiveOnly: true })),
    sendOneJob: async () => ask(app.sync.sendOneJob(await pickJob())),
    background: () => ask(app.syncWorker('BackgroundSync', 'now')),
    cancel: () => app.sync.syncCancel(),
    later: () => void vi.advanceTimersByTime(dice(600_000)),
    change: () => login(user === 'JS' ? 'KB' : 'JS'),
    die: () => {
      app.crash.stepsLeft = dice(40);
    },
  };
  const often = ['edit', 'edit', 'edit', 'add', 'add', 'addAlike', 'addAlike', 'editThere', 'send', 'background'];
  const habits = [...often, ...often, ...Object.keys(deeds)];

  await start([]);
  await advanceTimeUntilDone(send({ start: '2026-05-11', end: '2026-05-15' }));
  weather.luck = pick([30, 60, 90])!;
  for (let step = 0; step < 80; step++) {
    const left = await advanceTimeUntilDone(Promise.race([deeds[pick(habits)!]!(), app.storageAfterCrash]));
    if (Array.isArray(left)) await start(left);
    await advanceTimeUntilDone(waitForTurns(dice(20)));
  }
  weather.luck = 100;
  app.crash.stepsLeft = Number.POSITIVE_INFINITY;
  const left = await advanceTimeUntilDone(
    Promise.race([Promise.all(requests).then(() => false), app.storageAfterCrash]),
  );
  if (Array.isArray(left)) await start(left);

  const waiting = () => app.database.recordCount('Sync');
  for (const name of ['JS', 'KB', 'JS', 'KB']) {
    await advanceTimeUntilDone(login(name));
    // The updates of a job come with the answer to a change.
    for (const job of await advanceTimeUntilDone(here('Removal'))) {
      const touch = () => app.database.save('Removal', { tableID: job.tableID, rfadd1: name });
      await advanceTimeUntilDone<unknown>(toWorkOn([job]).length ? edit('Removal', job) : touch());
    }
    for (let i = 0; i < 9 && (await advanceTimeUntilDone(waiting())); i++) {
      await advanceTimeUntilDone(app.syncWorker('BackgroundSync', 'now'));
      await advanceTimeUntilDone(send());
    }
    expect(await advanceTimeUntilDone(waiting())).toBe(0);
    // A row that was taken for another comes back as news, but no longer under its own id.
    for (const table of ['Custcon', 'Costs']) {
      const ids = (await advanceTimeUntilDone(here(table))).map(({ tableID }) => `${name} ${table} ${tableID}`);
      expect(alikes.filter(({ id }) => id.startsWith(`${name} ${table}`) && !ids.includes(id))).toEqual([]);
    }
  }
  for (const table of names) {
    const mine = await advanceTimeUntilDone(here(table));
    const all = await there(table);
    const jobs = new Set((await advanceTimeUntilDone(here('Removal'))).map(({ rnumber }) => rnumber));
    const textsOf = (rows: Row[]) => rows.map((row) => textOf(table, row)).sort();
    const ofJobs = all.filter((row) => jobs.has(row[jobColumn(table)]!));
    expect(textsOf(mine)).toEqual(textsOf(ofJobs));
    const texts = all.flatMap((row) => Object.values(row));
    const own = [...words.values()].filter(({ row }) => row.startsWith(table) && !deleted.has(row));
    const most = table === 'Remcost' ? 1 : Number.POSITIVE_INFINITY;
    const times = (list: string[], text: string) => list.filter((one) => one === text).length;
    expect(own.filter(({ word }) => !times(texts, word) || times(texts, word) > most)).toEqual([]);
    const added = alikes.filter((alike) => alike.table === table).map(({ text }) => text);
    expect(added.filter((text) => times(textsOf(all), text) < times(added, text))).toEqual([]);
  }
}

const first = Number(process.env.SEED ?? 1);
const seeds = Array.from({ length: Number(process.env.SEEDS ?? 6) }, (_, place) => first + place);
test.each(seeds)('day %i', live);
