import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { believable } from '../engine/positions';
import { mayDo, type Run } from '../engine/run';
import { isWorkedOut } from '../receiving/workedOut';
import type { JobsEntry } from '../wire/request';
import type { ChangeRow } from './changes';
import { foldChanges, type RecordChange } from './records';

/** An update that goes whole brings along what this device remembers of the columns that its user did not touch. */
const goesWhole = (table: string): boolean => !!syncTables[table]?.fk && !syncTables[table].partial;

const needsNews = ({ table, status, columns = [] }: RecordChange): boolean =>
  status === 'M' && (goesWhole(table) || isWorkedOut(table, columns));

/**
 * What to ask before these changes go: the news of their jobs. Laid under the user's own edits, they keep what colleagues
 * have written into the same rows meanwhile; an office stores what it is sent.
 */
export async function newsBefore(run: Run, rows: readonly ChangeRow[]): Promise<JobsEntry[]> {
  const edited = new Set(
    foldChanges(rows)
      .filter(needsNews)
      .map(({ table, id }) => `${table}/${id}`),
  );
  if (!edited.size || !mayDo(run, 'Receive')) return [];
  const val = [...new Set(rows.flatMap(({ stable, sid, sfk }) => (edited.has(`${stable}/${sid}`) ? sfk : [])))];
  const jobs = await database.q({
    table: 'Removal',
    fields: ['rnumber', 'rsynctoken'],
    conditions: [{ name: 'rnumber', op: 'in', val }],
    db: run.db,
  });
  // A job that the office has not heard of yet has no news.
  return jobs.flatMap(({ rnumber, rsynctoken }) =>
    rsynctoken ? { Rpid: rnumber, LastSync: believable(rsynctoken) } : [],
  );
}
