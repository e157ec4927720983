import { database } from '#database/database';
import { keepsWork } from '#database/map/enteredCells';
import { syncTables } from '#database/map/syncTables';
import { believable, messagesSince } from '../engine/positions';
import type { Run } from '../engine/run';
import { unansweredJobs } from '../receiving/newJobs';
import { isShared } from '../receiving/sharedCells';
import { isWorkedOut } from '../receiving/workedOut';
import type { JobsEntry } from '../wire/request';
import { isInBackup } from './backedUp';
import type { ChangeRow } from './changes';
import { foldChanges, type RecordChange } from './records';

/** An update that goes whole brings along what this device remembers of the columns that its user did not touch. */
const goesWhole = (table: string): boolean =>
  table === 'Chat' || (!!syncTables[table]?.fk && !syncTables[table].partial);

/** A colleague may have worked in what is to be deleted. */
const needsNews = ({ table, status, columns = [] }: RecordChange): boolean =>
  status === 'M'
    ? goesWhole(table) || isWorkedOut(table, columns) || isShared(table, columns)
    : status === 'D' && keepsWork(table);

/** What is new about these jobs. Of one that the office has not heard of yet, nothing is. */
export async function newsOf({ db }: Run, numbers: readonly string[]): Promise<JobsEntry[]> {
  const unanswered = await unansweredJobs(db);
  const jobs = await database.q({
    table: 'Removal',
    fields: ['rnumber', 'rsynctoken'],
    conditions: [{ name: 'rnumber', op: 'in', val: numbers.filter((number) => !unanswered.has(number)) }],
    db,
  });
  return jobs.map(({ rnumber, rsynctoken }) => ({ Rpid: rnumber, LastSync: believable(rsynctoken) }));
}

export interface News {
  asked: JobsEntry[];
  /** The records that are about to go, as "table/row id". */
  edited: ReadonlySet<string>;
}

/**
 * What to ask before these changes go: the news of their jobs. Laid under the user's own edits, they keep what colleagues
 * have written into the same rows meanwhile; an office stores what it is sent. New rows that another device has sent
 * from a backup are known again among them.
 */
export async function newsBefore(run: Run, rows: readonly ChangeRow[]): Promise<News> {
  const going = foldChanges(rows).filter(needsNews);
  const edited = new Set(going.map(({ table, id }) => `${table}/${id}`));
  const isOfInterest = (row: ChangeRow) => edited.has(`${row.stable}/${row.sid}`) || isInBackup(run, row);
  const numbers = rows.flatMap((row) => (isOfInterest(row) && row.sfk) || []);
  const asked = numbers.length ? await newsOf(run, [...new Set(numbers)]) : [];
  if (going.some(({ table }) => table === 'Chat')) asked.push({ Type: 'ChatSync', LastSync: await messagesSince(run) });
  return { asked, edited };
}
