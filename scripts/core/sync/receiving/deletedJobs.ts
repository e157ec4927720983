import { database } from '#database/database';
import { HAS_USER_INPUT } from '#database/writing/changeLog';
import type { AppEvents } from '#session/events';
import { formatHours } from '#session/formats/numbers';
import type { SyncRun } from '../run/run';
import type { IncomingRows } from './incoming';
import { rowIdOf } from './keys';
import { SELECT_JSON_VALUES } from './sqlParts';

/** `%1` is the job, with what the user has entered. */
const DELETED_JOB_NOTICE =
  'The office has deleted a job in which you have entered something:\n\n%1\n\nIf this still counts, please tell the office.';

/** For each table, the SQL for the text by which the user recognises a row. */
const descriptionsInSql: Readonly<Record<string, string>> = {
  Removal: 'rname', // the customer of a job
  Remcost: 'rcdesc',
  Diary: 'dddesc',
  Custcon: "coalesce(nullif(ccfullname, ''), ccname)",
  Custinvd: 'ciddesc',
  Rating: "concat_ws(': ', radesc, nullif(raanswer, ''))", // the question and its answer
  File: "coalesce(nullif(fidesc, ''), fifilename)",
};

/** Returns texts such as "Piano", or "J. Smith: 8.00" for hours. Changes that are being sent count as well. */
async function readPendingInput({ db }: SyncRun, jobNumber: string): Promise<string[]> {
  // `rcact` has the worked hours of a crew member ("Labour").
  const queries = Object.entries(descriptionsInSql).map(([table, description]) => {
    const crewHours = table === 'Remcost' ? "iif(rctype = 'Labour', rcact, '')" : "''";
    return `SELECT ${description} AS text, ${crewHours} AS hours FROM ${table}
      WHERE tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync
        WHERE stable = '${table}' AND sfk = ?1 AND ${HAS_USER_INPUT})`;
  });
  const changedRows = await database.qp<{ text: string; hours: string }>({
    query: queries.join(' UNION ALL '),
    values: [jobNumber],
    db,
  });
  return changedRows.map(({ text, hours }) =>
    [text, Number(hours) ? formatHours(hours) : ''].filter(Boolean).join(': '),
  );
}

export function createDeletedJobNotice(jobNumber: string, input: readonly string[]): AppEvents['notice'] {
  return { title: 'Job Deleted', text: DELETED_JOB_NOTICE, params: [jobNumber, ...input].join('\n'), canWait: true };
}

/** A job that already has the status "D" (deleted) on this device was reported after an earlier reply. */
export async function findDeletedJobNotices(
  run: SyncRun,
  { deletedRows }: IncomingRows,
): Promise<AppEvents['notice'][]> {
  const deletedJobIds = (deletedRows.Removal ?? []).map(rowIdOf);
  const jobsToReport = await database.qp<{ jobNumber: string }>({
    query: `SELECT rnumber AS jobNumber FROM Removal WHERE rsyncstatus != 'D' AND tableID IN ${SELECT_JSON_VALUES}`,
    values: [JSON.stringify(deletedJobIds)],
    db: run.db,
  });
  const notices: AppEvents['notice'][] = [];
  for (const { jobNumber } of jobsToReport) {
    const unsentInput = await readPendingInput(run, jobNumber);
    if (unsentInput.length) notices.push(createDeletedJobNotice(jobNumber, unsentInput));
  }
  return notices;
}
