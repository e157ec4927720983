import { database } from '#database/database';
import { current } from '#session/current';
import type { AppEvents } from '#session/events';
import { shownHours } from '#session/formats/figures';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';

const WORKED_IN =
  'The office has deleted a job in which you have entered something:\n\n%1\n\nIf this still counts, please tell the office.';

/** How the user knows a row again. */
const names: Readonly<Record<string, string>> = {
  Remcost: 'rcdesc',
  Diary: 'dddesc',
  Custcon: "coalesce(nullif(ccfullname, ''), ccname)",
  Custinvd: 'ciddesc',
  Rating: "concat_ws(': ', radesc, nullif(raanswer, ''))",
  File: "coalesce(nullif(fidesc, ''), fifilename)",
};

/** What was entered in a job since the office has last heard of it, and what goes with this message. */
async function workIn({ db }: Run, job: string): Promise<string[]> {
  const parts = Object.entries(names).map(
    ([
      table,
      name,
    ]) => `SELECT ${name} AS text, ${table === 'Remcost' ? "iif(rctype = 'Labour', rcact, '')" : "''"} AS hours
      FROM ${table} WHERE tableID IN
      (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = '${table}' AND sfk = ?1 AND sstatus != 'D')`,
  );
  const rows = await database.qp<{ text: string; hours: string }>({
    query: parts.join(' UNION ALL '),
    values: [job],
    db,
  });
  return rows.map(({ text, hours }) => [text, Number(hours) ? shownHours(hours) : ''].filter(Boolean).join(': '));
}

/** Tells the user which jobs are gone that he works on, and what he has entered there. To be asked before they go. */
export async function findDeletedJobs(run: Run, { gone: { Removal = [] } }: Incoming): Promise<AppEvents['notice'][]> {
  const notices = await Promise.all(
    Removal.map(async ({ tableID, rnumber }): Promise<AppEvents['notice'][]> => {
      const [title, job] = ['Job Deleted', String(rnumber)];
      const work = await workIn(run, job);
      const lines = [job, ...work].join('\n');
      if (work.length) return [{ title, text: WORKED_IN, params: lines, toOffice: lines }];
      const isCurrent = current.removal.tableID === Number(tableID);
      return isCurrent ? [{ title, text: 'The office has deleted job %1.', params: job }] : [];
    }),
  );
  return notices.flat();
}
