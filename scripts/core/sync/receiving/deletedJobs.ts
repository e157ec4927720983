import { database } from '#database/database';
import { HAS_USER_INPUT } from '#database/writing/changeLog';
import type { AppEvents } from '#session/events';
import { formatHours } from '#session/formats/numbers';
import type { SyncRun } from '../run/run';
import type { IncomingRows } from './incoming';
import { rowIdOf } from './keys';
import { SELECT_JSON_VALUES } from './sqlParts';

/** What the user reads if a job was deleted in which they have entered something. `%1` is the job, with their input. */
const DELETED_JOB_NOTICE =
  'The office has deleted a job in which you have entered something:\n\n%1\n\nIf this still counts, please tell the office.';

/**
 * For each table, the SQL that returns the text by which the user recognises a row, such as the name of a customer or
 * the description of an item.
 */
const descriptionsInSql: Readonly<Record<string, string>> = {
  Removal: 'rname', // the customer of a job
  Remcost: 'rcdesc', // an item, a crew member, a vehicle or a material
  Diary: 'dddesc',
  Custcon: "coalesce(nullif(ccfullname, ''), ccname)", // a contact
  Custinvd: 'ciddesc', // a line of an invoice
  Rating: "concat_ws(': ', radesc, nullif(raanswer, ''))", // a question of a review with its answer
  File: "coalesce(nullif(fidesc, ''), fifilename)", // a photo, signature or document
};

/**
 * Returns what the user has entered in a job and what the server hasn't stored yet, such as "Piano", or "J. Smith:
 * 8.00" for the hours of a crew member. Changes that are being sent at this moment count as well.
 */
async function readPendingInput({ db }: SyncRun, jobNumber: string): Promise<string[]> {
  // Each query finds the changed rows of one table. `Sync` is the change log: its entries have the table (`stable`),
  // the row ID (`sid`) and the job (`sfk`) of each change. For a crew member ("Labour"), `rcact` has the worked hours.
  // `database.qp` runs the queries.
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

/**
 * Returns the notice that a job was deleted in which the user has entered something. `input` lists what they entered.
 */
export function createDeletedJobNotice(jobNumber: string, input: readonly string[]): AppEvents['notice'] {
  return { title: 'Job Deleted', text: DELETED_JOB_NOTICE, params: [jobNumber, ...input].join('\n'), canWait: true };
}

/**
 * Returns a notice for each job that the office has deleted while the user still had unsent input in it. The user reads
 * each notice only once: a job that has the status "D" (deleted) on this device was already reported after an earlier
 * reply.
 */
export async function findDeletedJobNotices(
  run: SyncRun,
  { deletedRows }: IncomingRows,
): Promise<AppEvents['notice'][]> {
  // `Removal` is the table of jobs.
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
