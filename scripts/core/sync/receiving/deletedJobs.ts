import { database } from '#database/database';
import { IS_WORK } from '#database/writing/changeLog';
import { type AppEvents, events } from '#session/events';
import { shownHours } from '#session/formats/figures';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';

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
async function workIn({ db }: Run, job: string): Promise<string[]> {
  const parts = Object.entries(names).map(
    ([table, name]) => `
      SELECT ${name} AS text, ${table === 'Remcost' ? "iif(rctype = 'Labour', rcact, '')" : "''"} AS hours
      FROM ${table} WHERE tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync
        WHERE stable = '${table}' AND sfk = ?1 AND ${IS_WORK})`,
  );
  const rows = await database.qp<{ text: string; hours: string }>({
    query: parts.join(' UNION ALL '),
    values: [job],
    db,
  });
  return rows.map(({ text, hours }) => [text, Number(hours) ? shownHours(hours) : ''].filter(Boolean).join(': '));
}

export function workedIn(job: string, work: readonly string[]): AppEvents['notice'] {
  return { title: 'Job Deleted', text: WORKED_IN, params: [job, ...work].join('\n'), canWait: true };
}

/** The jobs that have gone in this session, each with what the user has read of: a form that was open then may be saved later. */
const gone = new Map<string, ReadonlySet<string>>();
events.on('sessionReset', () => gone.clear());

/** Tells the user what he has entered in jobs that are gone. To be asked before they go. */
export async function findDeletedJobs(run: Run, { gone: deleted, set }: Incoming): Promise<AppEvents['notice'][]> {
  const { Removal = [] } = deleted;
  for (const { rnumber } of set.Removal ?? []) gone.delete(String(rnumber));
  for (const { rnumber } of Removal) gone.set(String(rnumber), gone.get(String(rnumber)) ?? new Set());
  const notices: AppEvents['notice'][] = [];
  for (const [job, told] of gone) {
    const work = (await workIn(run, job)).filter((line) => !told.has(line));
    gone.set(job, new Set([...told, ...work]));
    if (work.length) notices.push(workedIn(job, work));
  }
  return notices;
}
