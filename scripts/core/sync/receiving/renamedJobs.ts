import { database } from '#database/database';
import { current } from '#session/current';
import type { Run } from '../engine/run';
import type { JobsEntry } from '../wire/request';
import type { ReceivedRow, ReceivedTables } from './reply';

/*
 * An office may give a job another number by making it anew: then the old one comes as deleted, and all that belongs to it
 * stands under the new one. What waits here belongs there too.
 */

const EVERYTHING = '1';

const name = ['rfirst', 'rlast'] as const;
const ways = ['remail', 'rfmobile', 'rfphone', 'rfadd1'] as const;

interface Stored extends Record<(typeof name | typeof ways)[number], string> {
  tableID: number;
  /** Keys of the office, as JSON. */
  entries: string;
  pieces: string;
  contacts: string;
}

/** A deleted job in which work waits, or is going on, and what the office has of it. */
async function readWaiting({ db }: Run, number: string): Promise<Stored | undefined> {
  const keys = (table: string, key: string, condition = 'true') =>
    `(SELECT json_group_array(${key}) FROM ${table} WHERE rpidnumber = rnumber AND ${key} NOT IN ('', '0')
      AND ${key} NOT LIKE '-%' AND ${condition})`;
  const query = `SELECT tableID, ${[...name, ...ways]}, ${keys('Diary', 'ddid')} AS entries, ${keys('Remcost', 'riid', "rcinvent = 'Y'")} AS pieces,
      ${keys('Custcon', 'ccid')} AS contacts
    FROM Removal WHERE rnumber = ? AND (tableID = ? OR rnumber IN (SELECT sfk FROM Sync))`;
  const [job] = await database.qp<Stored>({ query, values: [number, current.removal.tableID], db });
  return job;
}

/**
 * Whether pieces or contacts of the old job stand in this one, and its customer: the office may have struck off some of them.
 * Its visits alone may have gone to somebody else: where the office has no more of it yet, all that is known of him must be
 * the same.
 */
function isSameJob(job: Stored, row: ReceivedRow, { Reminvent = [], Custcon = [] }: ReceivedTables): boolean {
  const there = new Set([...Reminvent.map(({ riid }) => `p${riid}`), ...Custcon.map(({ ccid }) => `c${ccid}`)]);
  const here = [
    ...(JSON.parse(job.pieces) as string[]).map((riid) => `p${riid}`),
    ...(JSON.parse(job.contacts) as string[]).map((ccid) => `c${ccid}`),
  ];
  if (here.length) return job.rlast === String(row.rlast ?? '') && here.some((key) => there.has(key));
  const isNamed = !!job.rlast && ways.some((column) => job[column]);
  return isNamed && [...name, ...ways].every((column) => job[column] === String(row[column] ?? ''));
}

interface Renamed {
  from: string;
  to: string;
  updates: ReceivedTables;
}

/** What else the reply says of the old job is meant for the new one. */
export function underNewNumber(updates: ReceivedTables, from: string, to: string): void {
  updates.Removal = updates.Removal!.filter(({ rnumber }) => rnumber !== from);
  for (const row of Object.values(updates).flat()) if (row.rpidnumber === from) row.rpidnumber = to;
}

/**
 * The jobs that come as deleted and live on under another number, each with all that the office has there: its own row
 * has the row id of the old one, as the answer to a new job has.
 */
export async function findRenamed(
  run: Run,
  { Removal = [] }: ReceivedTables,
  ask: (entries: readonly JobsEntry[]) => Promise<ReceivedTables>,
): Promise<Renamed[]> {
  const renamed: Renamed[] = [];
  for (const { rnumber } of Removal.filter(({ rsyncstatus, tableID }) => rsyncstatus === 'D' && !tableID)) {
    const from = String(rnumber);
    const job = await readWaiting(run, from);
    const entries: string[] = JSON.parse(job?.entries ?? '[]');
    if (!job || !entries.length) continue;
    const visits = await ask(entries.map((Ddid) => ({ Type: 'Diary', Ddid, LastSync: EVERYTHING })));
    const numbers = new Set(visits.Diary?.map(({ rpidnumber }) => String(rpidnumber ?? '')));
    for (const Rpid of numbers) {
      if (!Rpid || Rpid === from) continue;
      const updates = await ask([{ Rpid, LastSync: EVERYTHING }]);
      const row = updates.Removal?.find((other) => other.rnumber === Rpid && other.rsyncstatus !== 'D');
      if (!row || !isSameJob(job, row, updates)) continue;
      row.tableID = String(job.tableID);
      renamed.push({ from, to: Rpid, updates });
      break;
    }
  }
  return renamed;
}
