import { type Db, database, type TableName } from '#database/database';
import { localTables } from '#database/map/columns';
import { canSync } from '#database/map/syncTables';
import type { Remcost } from '#database/rows';
import { breathe } from '#device/breathe';
import { namesIn } from '#records/items/checks/checkColumns';
import { getBuffer } from '#session/codes';
import { groupBy } from '#values/lists';
import type { Run } from '../engine/run';
import { isBlank, localTable } from './keys';
import { unansweredJobs } from './newJobs';
import type { ReceivedRow, ReceivedTables } from './reply';

/*
 * An office may answer in capitals, or fill its keys up with zeros. What this device has already keeps its own spelling:
 * by it, rows are found, answers bring in their questions, and marks belong to their checks.
 */

/** Where a key that stands in many tables is at home. */
const homes: Readonly<Record<string, [table: TableName, column: string]>> = {
  rnumber: ['Removal', 'rnumber'],
  rpidnumber: ['Removal', 'rnumber'],
  enumber: ['Removal', 'rnumber'],
  ddid: ['Diary', 'ddid'],
  riid: ['Remcost', 'riid'],
  rcid: ['Remcost', 'rcid'],
  raid: ['Rating', 'raid'],
  ccid: ['Custcon', 'ccid'],
  fiid: ['File', 'fiid'],
  costid: ['Costs', 'costid'],
  chid: ['Costsh', 'chid'],
  ciinv: ['Custinvh', 'ciinv'],
  cidid: ['Custinvd', 'cidid'],
  waybillid: ['Waybill', 'waybillid'],
};

const folded = (text: string): string => text.trim().toLowerCase();

export const foldedKey = (key: string): string => folded(key).replace(/^0+(?=.)/, '');

/** Keys that can be written in another way: with letters, or with zeros before them. */
const hasVariants = (key: string): boolean => /^0.|[a-z]/i.test(key);

/** Spellings by what they have in common. */
type Known = Map<string, Set<string>>;

/**
 * The numbers of the jobs that are here, then those that the diary names, then those that come. A zero more makes it
 * another customer's. None of a new job's is known to the office: its answer says under which number it has the job.
 */
async function readNumbers(db: Db, { Removal = [] }: ReceivedTables, numbers: ReadonlySet<string>): Promise<Known> {
  const known: Known = new Map();
  if (![...numbers].some((number) => /[a-z]/i.test(number))) return known;
  const added = new Set([...(await unansweredJobs(db)).keys()].map((number) => folded(String(number))));
  const read = (query: string) => database.qp<{ rnumber: string }>({ query, db });
  const jobs = await read("SELECT rnumber FROM Removal WHERE rnumber != ''");
  const named = await read("SELECT DISTINCT rpidnumber AS rnumber FROM Diary WHERE rpidnumber != ''");
  for (const source of [jobs, named, Removal]) {
    const isKnown = new Set([...known.keys(), ...added]);
    for (const { rnumber } of source) {
      const common = folded(String(rnumber ?? ''));
      if (!isKnown.has(common)) known.set(common, (known.get(common) ?? new Set()).add(String(rnumber)));
    }
  }
  return known;
}

/** The stored keys that may be meant by these. */
async function readKeys(db: Db, [table, column]: [TableName, string], keys: ReadonlySet<string>): Promise<Known> {
  const padded = `SELECT DISTINCT ${column} AS key FROM ${table} WHERE ${column} > '0' AND ${column} < '1'`;
  const filled = [...keys].some((key) => !key.startsWith('0'))
    ? (await database.qp<{ key: string }>({ query: padded, db })).map(({ key }) => key)
    : [];
  const variants = [...[...keys].filter(hasVariants), ...filled].flatMap((key) => {
    const bare = foldedKey(key);
    return [key, key.toLowerCase(), key.toUpperCase(), bare, bare.toUpperCase()];
  });
  const query = `SELECT DISTINCT ${column} AS key FROM ${table} WHERE ${column} IN (SELECT value FROM json_each(?))`;
  const values = [JSON.stringify([...new Set(variants)])];
  const stored = variants.length ? await database.qp<{ key: string }>({ query, values, db }) : [];
  const known: Known = new Map();
  for (const { key } of stored) {
    const bare = foldedKey(key);
    if (!isBlank(key)) known.set(bare, (known.get(bare) ?? new Set()).add(key));
  }
  return known;
}

/** What is done for so many at a time, a finger would notice. */
const MANY = 5000;

const columnsIn = (name: string): string[] => {
  const columns = canSync(name) ? localTables().get(localTable(name)) : undefined;
  return Object.keys(homes).filter((column) => columns?.has(column));
};

/** A key that two rows share but for its spelling stands for neither. */
async function spellKeys({ db }: Run, updates: ReceivedTables): Promise<void> {
  const lists = Object.entries(updates).map(([name, rows]) => ({ rows, columns: columnsIn(name) }));
  for (const column of Object.keys(homes)) {
    const rows = lists.flatMap((list) => (list.columns.includes(column) ? [list.rows] : []));
    const keys = new Set<string>();
    for (const list of rows) for (const row of list) if (!isBlank(row[column])) keys.add(String(row[column]));
    if (!keys.size) continue;
    if (keys.size > MANY) await breathe();
    const home = homes[column]!;
    const isJob = home[0] === 'Removal';
    const known = isJob ? await readNumbers(db, updates, keys) : await readKeys(db, home, keys);
    if (!known.size) continue;
    const others = new Map<unknown, string>();
    for (const key of keys) {
      const own = known.get(isJob ? folded(key) : foldedKey(key));
      if (own?.size === 1 && !own.has(key)) others.set(key, [...own][0]!);
    }
    if (!others.size) continue;
    for (const row of rows.flat()) if (others.has(row[column])) row[column] = others.get(row[column])!;
  }
}

const isAlike = (one: unknown, other: unknown): boolean => folded(String(one ?? '')) === folded(String(other ?? ''));

/** What there is to choose from, unless the question takes a text. */
function choicesFor(racode: unknown): string[] {
  const { ccode, cex = '', cprogram } = getBuffer('Rating', String(racode ?? '')).record;
  return ccode && /^(combo|radio|r|toggle|t)?$/i.test(cex) ? (cprogram || 'Yes,No,NA').split(',') : [];
}

async function spellAnswers({ db }: Run, rows: readonly ReceivedRow[]): Promise<void> {
  // Small letters are somebody's own.
  const given = rows.filter(({ raanswer }) => raanswer && raanswer === String(raanswer).toUpperCase());
  if (!given.length) return;
  const stored = await database.qp<{ tableID: number; raid: string; raanswer: string }>({
    query: `SELECT tableID, raid, raanswer FROM Rating WHERE raanswer != ''
      AND (tableID IN (SELECT value FROM json_each(?)) OR raid IN (SELECT value FROM json_each(?)))`,
    values: [
      JSON.stringify(given.map(({ tableID }) => Number(tableID))),
      JSON.stringify(given.flatMap(({ raid }) => (isBlank(raid) ? [] : [raid]))),
    ],
    db,
  });
  const answers = new Map<unknown, string>();
  for (const { tableID, raid, raanswer } of stored) answers.set(tableID, raanswer).set(raid, raanswer);
  for (const row of given) {
    const own = answers.get(Number(row.tableID)) ?? (isBlank(row.raid) ? '' : answers.get(row.raid));
    const alike = [own, ...choicesFor(row.racode)].find((answer) => answer && isAlike(answer, row.raanswer));
    if (alike) row.raanswer = alike.trim();
  }
}

/** The names of a job's checks, as they are and as the office knew them before they were changed here. */
async function readChecks({ db }: Run, job: string): Promise<Map<string, string>> {
  const query = `SELECT DISTINCT rcmarktypeall AS list FROM Remcost WHERE rpidnumber = ?1 AND rcmarktypeall != ''
    UNION SELECT sbefore ->> '$.rcmarktypeall[0]' FROM Sync
      WHERE stable = 'Remcost' AND sfk = ?1 AND sstatus = 'M' AND json_type(nullif(sbefore, ''), '$.rcmarktypeall[0]') = 'text'`;
  const lists = await database.qp<{ list: string }>({ query, values: [job], db });
  const names = lists.flatMap(({ list }) => namesIn(list));
  return new Map(names.toReversed().map((name) => [folded(name), name]));
}

async function spellChecks(run: Run, rows: readonly Partial<Remcost>[]): Promise<void> {
  // All lines of a job mostly have one list.
  const lists = groupBy(rows, ({ rpidnumber, rcmarktypeall = '' }) =>
    rcmarktypeall ? `${rpidnumber}/${rcmarktypeall}` : '',
  );
  lists.delete('');
  const jobs = new Map<string, Map<string, string>>();
  for (const lines of lists.values()) {
    const { rpidnumber = '', rcmarktypeall = '' } = lines[0]!;
    const own = jobs.get(rpidnumber) ?? (await readChecks(run, rpidnumber));
    jobs.set(rpidnumber, own);
    const names = rcmarktypeall.split(',').map((name) => own.get(folded(name)) ?? name);
    if (names.join() !== rcmarktypeall) for (const line of lines) line.rcmarktypeall = names.join();
  }
}

/** To be called before the rows are compared with those that are here. */
export async function asSpelledHere(run: Run, updates: ReceivedTables): Promise<void> {
  await spellKeys(run, updates);
  await spellAnswers(run, updates.Rating ?? []);
  await spellChecks(run, updates.Reminvent ?? []);
}
