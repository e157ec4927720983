import { expect, test, vi } from 'vitest';
import type { TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { databaseChannel } from '../../../tests/support/setup';
import { createDice } from '../dice';
import { type App, advanceTimeUntilDone, openUnreliableOffice, startApp, waitForTurns } from '../simulation';

/*
 * Simulates whole days on one device: two users in turn and the office change, add and delete rows at random. Meanwhile
 * the network fails and the app crashes. In the end, the office must have every text that somebody has entered, and the
 * device must have the same rows as the office.
 *
 * A row with a client ID must exist only once. Rows without one may be there twice, but none may be missing.
 *
 * Each seed is another day. `SEEDS=1000 SEED=17` simulates 1000 days, beginning with seed 17.
 */

type Row = Record<string, string>;

/**
 * The first column holds the name by which the test recognises a row. Then come the columns of JS, KB and the office.
 * Each of them only writes in their own, so no text may replace another.
 */
const columnsByTable: Record<string, string[]> = {
  Removal: ['rlast', 'rfadd2', 'rtadd2', 'rsmcomments'],
  Remcost: ['rcunique', 'rcdesc', 'rcsparec', 'rcto'],
  Custcon: ['ccmobile', 'ccname', 'ccadd1', 'ccemail'],
  Costs: ['cpdid', 'costsdesc', 'costsrate', 'gstcode'],
};
const tableNames = Object.keys(columnsByTable) as TableName[];
/** In the order of the columns. Nobody writes in the first one. */
const writers = ['', 'JS', 'KB', 'OFFICE'];

/**
 * Rows with this name are equal or have one value more. They test whether the app mistakes a row for another one, so
 * nobody changes them later.
 */
const SIMILAR = '#alike';
const isChangeable = (row: Row) => !Object.values(row).includes(SIMILAR);

const nameColumnOf = (table: string) => columnsByTable[table]![0]!;
const jobColumnOf = (table: string) => (table === 'Removal' ? 'rnumber' : 'rpidnumber');
/** Items of the inventory have a table of their own at the office. */
const officeTableOf = (table: string) => (table === 'Remcost' ? 'Reminvent' : table);

/** For example "Costs #12". */
const rowNameOf = (table: string, row: Row) => `${table} ${row[nameColumnOf(table)]}`;
const textOf = (table: string, row: Row) => columnsByTable[table]!.map((column) => row[column] ?? '').join(' | ');
/** Returns the rows that the test has added, and all jobs. */
const findTestRows = (table: string, rows: Row[]) =>
  rows.filter((row) => table === 'Removal' || row[nameColumnOf(table)]?.startsWith('#'));

vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date('2026-05-12T08:00:00Z') });
// A real digest takes a different time in each run. Then the same seed would not lead to the same events.
vi.spyOn(crypto.subtle, 'digest').mockResolvedValue(new ArrayBuffer(4));

async function simulateDay(seed: number) {
  const dice = createDice(seed);
  const pick = <T>(list: readonly T[]): T | undefined => list[dice(list.length)];
  const network = { reliability: 100 };
  const office = openUnreliableOffice(dice, network);
  for (const file of await databaseChannel('names')) await databaseChannel('remove', file);

  let app!: App;
  let user = 'JS';
  let password = '';
  let count = 0;
  /** By row and column. */
  const enteredTexts = new Map<string, { rowName: string; text: string }>();
  const deletedRows = new Set<string>();
  let similarRows: { table: string; text: string; id: string }[] = [];
  const runningRequests = new Set<Promise<unknown>>();

  const login = async (name: string) => {
    app.setCurrentDefaults();
    user = name;
    await app.database.openUser(name);
    app.current.user = { ...app.current.user, ccode: name };
    app.current.sync = { username: name, password, salt: app.passphrase() };
  };
  const start = async (storedEntries: Iterable<[string, string]>) => {
    app = await startApp(dice, storedEntries);
    runningRequests.clear();
    await app.installation.setUp('lantern');
    password ||= app.cipher.enc('practice');
    await advanceTimeUntilDone(app.database.open());
    await advanceTimeUntilDone(login(user));
  };
  const readLocalRows = async (table: string) => {
    const columns = ['tableID', jobColumnOf(table), ...columnsByTable[table]!];
    const query = `SELECT ${columns} FROM ${table} ORDER BY tableID`;
    return findTestRows(table, await app.database.qp<Row>({ query }));
  };
  const readOfficeRows = async (table: string) => findTestRows(table, await office.readRows(officeTableOf(table)));
  const pickJob = async () => pick(await readLocalRows('Removal'))?.rnumber ?? '';
  /** A new job gets the next lower temporary number. */
  const jobNumberForNewRow = async (table: string) =>
    table === 'Removal' ? String(Number((await app.removal.getNewJobs()).at(-1)?.rnum ?? 1_000_000) - 1) : pickJob();

  /**
   * Nothing is expected of the column until the text is saved: if the app crashes meanwhile, the column may have the
   * old text or the new one.
   */
  const writeText = async (writer: string, table: string, row: Row, save: (values: Row) => Promise<unknown>) => {
    const column = columnsByTable[table]![writers.indexOf(writer)]!;
    const text = `${writer} ${++count}`;
    const rowName = rowNameOf(table, row);
    enteredTexts.delete(`${rowName} ${column}`);
    await save({ [column]: text });
    enteredTexts.set(`${rowName} ${column}`, { rowName, text });
  };
  const editLocalRow = (table: TableName, row: Row) =>
    writeText(user, table, row, (values) => app.database.save(table, { tableID: row.tableID, ...values }));
  const editOfficeRow = (table: string, row: Row, values: Row) => {
    const key = syncTables[officeTableOf(table)]!.pk.split(',')[0]!;
    return office.editRow(officeTableOf(table), { [key]: row[key], ...values });
  };
  const runInBackground = (request: Promise<unknown>) => void runningRequests.add(request.catch(() => {}));
  const send = (options = {}) => app.sync.sendRequest({ silent: true, userDriven: true, ...options }, 'withChanges');

  const actions: Record<string, () => unknown> = {
    async editRow(table = pick(tableNames)!) {
      const row = pick((await readLocalRows(table)).filter(isChangeable).slice(-3));
      // If the office has just deleted the row, the user is told that it can't be saved.
      if (row) await editLocalRow(table, row).catch(({ message }) => expect(message).toContain('failed: Sync.sid'));
    },
    async addRow(table = pick(tableNames)!) {
      const job = await jobNumberForNewRow(table);
      const row = { [nameColumnOf(table)]: `#${++count}`, [jobColumnOf(table)]: job, rnum: job, rcinvent: 'Y' };
      if (job) await writeText(user, table, row, (values) => app.database.save(table, { ...row, ...values }));
    },
    async addSimilarRow(table = pick(['Removal', 'Custcon', 'Custcon', 'Costs', 'Costs'] as const)!) {
      const isForAnyJob = dice(2) || table === 'Removal';
      const job = isForAnyJob ? await jobNumberForNewRow(table) : (await readLocalRows('Removal'))[0]?.rnumber;
      if (!job) return;
      const [nameColumn, , , otherColumn] = columnsByTable[table]!;
      const otherValue = pick(['', 'more'])!;
      const row = { [nameColumn!]: SIMILAR, [otherColumn!]: otherValue, [jobColumnOf(table)]: job, rnum: job };
      const [id] = await app.database.save(table as TableName, row as Row);
      similarRows.push({ table, text: textOf(table, row), id: `${user} ${table} ${id}` });
    },
    async deleteRow(table = pick(tableNames.slice(1))!) {
      const row = pick((await readLocalRows(table)).filter(isChangeable));
      if (row) deletedRows.add(rowNameOf(table, row));
      await app.database.del(table, row?.tableID);
    },
    async deleteJobFromDevice() {
      const jobsOfOffice = (await readLocalRows('Removal')).filter(({ rnumber }) => rnumber!.startsWith('R'));
      const job = pick(jobsOfOffice)?.rnumber ?? '';
      for (const table of tableNames) {
        for (const row of (await readLocalRows(table)).filter((localRow) => localRow[jobColumnOf(table)] === job)) {
          deletedRows.add(rowNameOf(table, row));
          similarRows = similarRows.filter(({ id }) => id !== `${user} ${table} ${row.tableID}`);
        }
      }
      await app.removal.deleteJob(job);
    },
    async editRowAtOffice(table = pick(tableNames)!) {
      // Of most tables, the app sends whole rows. If the office changed such a row after the app has received the
      // updates and before it sends the row, both would write at the same moment. Other tests are about that.
      if (app.sync.currentRunKind.value && !syncTables[officeTableOf(table)]!.partial) return;
      const row = pick((await readOfficeRows(table)).filter(isChangeable).slice(-3));
      if (row) await writeText('OFFICE', table, row, (values) => editOfficeRow(table, row, values));
    },
    async deleteRowAtOffice(table = pick(tableNames.slice(1))!) {
      const row = pick((await readOfficeRows(table)).filter(isChangeable));
      // The texts that the office has are deleted with the row. Those that it doesn't know yet will still be sent.
      const deletedTexts = Object.values(row ?? {});
      for (const [column, { text }] of enteredTexts) if (deletedTexts.includes(text)) enteredTexts.delete(column);
      if (row) await editOfficeRow(table, row, { deleted: 'Y' });
    },
    sendChanges: () => runInBackground(send()),
    receiveUpdates: async () => runInBackground(send({ rpidnumber: await pickJob(), receiveOnly: true })),
    sendOneJob: async () => runInBackground(app.sync.sendOneJob(await pickJob())),
    runRegularSync: () => runInBackground(app.syncWorker('BackgroundSync', 'now')),
    cancelSync: () => app.sync.syncCancel(),
    waitSomeMinutes: () => void vi.advanceTimersByTime(dice(600_000)),
    changeUser: () => login(user === 'JS' ? 'KB' : 'JS'),
    crashSoon: () => {
      app.crash.stepsLeft = dice(40);
    },
  };
  const frequentActions = [
    ...['editRow', 'editRow', 'editRow', 'addRow', 'addRow', 'addSimilarRow', 'addSimilarRow'],
    ...['editRowAtOffice', 'sendChanges', 'runRegularSync'],
  ];
  const actionNames = [...frequentActions, ...frequentActions, ...Object.keys(actions)];

  // The day: 80 random actions. After a crash, the user starts the app again.
  await start([]);
  await advanceTimeUntilDone(send({ start: '2026-05-11', end: '2026-05-15' }));
  network.reliability = pick([30, 60, 90])!;
  for (let step = 0; step < 80; step++) {
    const storage = await advanceTimeUntilDone(Promise.race([actions[pick(actionNames)!]!(), app.storageAfterCrash]));
    if (Array.isArray(storage)) await start(storage);
    await advanceTimeUntilDone(waitForTurns(dice(20)));
  }

  // The evening: the network is reliable, the app no longer crashes, and the last requests end.
  network.reliability = 100;
  app.crash.stepsLeft = Number.POSITIVE_INFINITY;
  const storageAfterLastCrash = await advanceTimeUntilDone(
    Promise.race([Promise.all(runningRequests).then(() => false), app.storageAfterCrash]),
  );
  if (Array.isArray(storageAfterLastCrash)) await start(storageAfterLastCrash);

  // Both users send everything, and receive what the other one has sent.
  const countPendingChanges = () => app.database.recordCount('Sync');
  for (const name of ['JS', 'KB', 'JS', 'KB']) {
    await advanceTimeUntilDone(login(name));
    // A job's updates only come with the reply to a change, so change each job.
    for (const job of await advanceTimeUntilDone(readLocalRows('Removal'))) {
      const changeOtherColumn = () => app.database.save('Removal', { tableID: job.tableID, rfadd1: name });
      await advanceTimeUntilDone<unknown>(isChangeable(job) ? editLocalRow('Removal', job) : changeOtherColumn());
    }
    for (let i = 0; i < 9 && (await advanceTimeUntilDone(countPendingChanges())); i++) {
      await advanceTimeUntilDone(app.syncWorker('BackgroundSync', 'now'));
      await advanceTimeUntilDone(send());
    }
    expect(await advanceTimeUntilDone(countPendingChanges())).toBe(0);
    // If the app had mistaken a similar row for another one, it would have received the row under another row ID.
    for (const table of ['Custcon', 'Costs']) {
      const localRows = await advanceTimeUntilDone(readLocalRows(table));
      const ids = localRows.map(({ tableID }) => `${name} ${table} ${tableID}`);
      expect(similarRows.filter(({ id }) => id.startsWith(`${name} ${table}`) && !ids.includes(id))).toEqual([]);
    }
  }

  for (const table of tableNames) {
    const localRows = await advanceTimeUntilDone(readLocalRows(table));
    const officeRows = await readOfficeRows(table);
    const localJobs = await advanceTimeUntilDone(readLocalRows('Removal'));
    const jobNumbers = new Set(localJobs.map(({ rnumber }) => rnumber));
    const textsOf = (rows: Row[]) => rows.map((row) => textOf(table, row)).sort();
    const officeRowsOfJobs = officeRows.filter((row) => jobNumbers.has(row[jobColumnOf(table)]!));
    expect(textsOf(localRows)).toEqual(textsOf(officeRowsOfJobs));

    const officeTexts = officeRows.flatMap((row) => Object.values(row));
    const expectedTexts = [...enteredTexts.values()].filter(
      ({ rowName }) => rowName.startsWith(table) && !deletedRows.has(rowName),
    );
    // Only items have a client ID, by which the office recognises them if they are sent twice.
    const maximum = table === 'Remcost' ? 1 : Number.POSITIVE_INFINITY;
    const countOf = (texts: string[], text: string) => texts.filter((other) => other === text).length;
    expect(
      expectedTexts.filter(({ text }) => !countOf(officeTexts, text) || countOf(officeTexts, text) > maximum),
    ).toEqual([]);

    const similarTexts = similarRows.filter((row) => row.table === table).map(({ text }) => text);
    const officeRowTexts = textsOf(officeRows);
    expect(similarTexts.filter((text) => countOf(officeRowTexts, text) < countOf(similarTexts, text))).toEqual([]);
  }
}

const firstSeed = Number(process.env.SEED ?? 1);
const seeds = Array.from({ length: Number(process.env.SEEDS ?? 6) }, (_, index) => firstSeed + index);
test.each(seeds)(
  'no entry is lost, whatever users, office and network do, and however often the app crashes: seed %i',
  simulateDay,
);
