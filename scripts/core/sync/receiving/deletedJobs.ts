import { database } from '#database/database';
import { HAS_USER_INPUT } from '#database/writing/changeLog';
import type { AppEvents } from '#session/events';
import { formatHours } from '#session/formats/figures';
import type { SyncRun } from '../run/run';
import type { IncomingRows } from './incoming';

const WORKED_IN =
  'The office has deleted a job in which you have entered something:\n\n%1\n\nIf this still counts, please tell the office.';

/** How the user knows a row again. */
const names: Readonly<Record<string, string>> = {
  Removal: 'rname',
  Remcost: 'rcdesc',
  Diary: 'dddesc',
  Custcon: "coalesce(nullif(ccfullname, ''), ccname)",
  Custinvd: 'ciddesc',
  Rating: "concat_ws(': ', radesc, nullif(raanswer, ''))",
  File: "coalesce(nullif(fidesc, ''), fifilename)",
};

/** What was entered in a job and waits, and what goes with this message. */
async function workIn({ db }: SyncRun, job: string): Promise<string[]> {
  const parts = Object.entries(names).map(
    ([table, name]) => `
      SELECT ${name} AS text, ${table === 'Remcost' ? "iif(rctype = 'Labour', rcact, '')" : "''"} AS hours
      FROM ${table} WHERE tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync
        WHERE stable = '${table}' AND sfk = ?1 AND ${HAS_USER_INPUT})`,
  );
  const rows = await database.qp<{ text: string; hours: string }>({
    query: parts.join(' UNION ALL '),
    values: [job],
    db,
  });
  return rows.map(({ text, hours }) => [text, Number(hours) ? formatHours(hours) : ''].filter(Boolean).join(': '));
}

export function jobDeletedNotice(job: string, work: readonly string[]): AppEvents['notice'] {
  return { title: 'Job Deleted', text: WORKED_IN, params: [job, ...work].join('\n'), canWait: true };
}

/** Tells the user what he has entered in jobs that go. One that has waited for its work since an earlier message is no news. */
export async function findDeletedJobNotices(
  run: SyncRun,
  { deletedRows: { Removal = [] } }: IncomingRows,
): Promise<AppEvents['notice'][]> {
  const jobs = await database.qp<{ rnumber: string }>({
    query: "SELECT rnumber FROM Removal WHERE rsyncstatus != 'D' AND tableID IN (SELECT value FROM json_each(?))",
    values: [JSON.stringify(Removal.map(({ tableID }) => Number(tableID)))],
    db: run.db,
  });
  const notices: AppEvents['notice'][] = [];
  for (const { rnumber } of jobs) {
    const work = await workIn(run, rnumber);
    if (work.length) notices.push(jobDeletedNotice(rnumber, work));
  }
  return notices;
}
