import { database } from '#database/database';
import type { Remcost, Taken } from '#database/rows';
import { parseMergeableChange, prepareChangeInsert } from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { isCheckColumn } from '#records/items/checks/checkColumns';
import { type MergeVersions, mergeChecks } from '#records/items/checks/mergeChecks';
import { groupBy } from '#values/lists';
import type { IncomingRows } from '../receiving/incoming';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isUnknownToWriter } from './overwrittenChanges';
import { readPendingEdits } from './pendingEdits';
import { prepareLoggedUpdate, prepareRowUpdate } from './rowUpdates';

/*
 * Marks go by the position of their check in the job's list. When the office has another list than this device, on
 * which marks wait to be sent, both are brought under one.
 */

type Line = Remcost & { edited: string };

/** The lines under checks of the jobs in whose inventory marks or checks wait to be sent; the last check may be gone. */
function readLines({ db }: SyncRun, jobs: readonly unknown[], settled: readonly number[]): Promise<Line[]> {
  const query = `WITH waiting AS MATERIALIZED (
      SELECT CAST(sid AS INTEGER) AS id, sfk, group_concat(iif(sstatus = 'A' OR sdata = '', '*', sdata)) AS edited
      FROM Sync WHERE stable = 'Remcost' AND sstatus != 'D' AND sfk IN (SELECT value FROM json_each(?))
      AND (sstatus = 'A' OR sdata = '' OR instr(sdata, 'rcmark')) AND tableID NOT IN (SELECT value FROM json_each(?))
      GROUP BY sid)
    SELECT Remcost.*, coalesce(edited, '') AS edited FROM Remcost LEFT JOIN waiting ON id = tableID
    WHERE (rcmarktypeall != '' OR instr(edited, 'rcmarktypeall')) AND rpidnumber IN (SELECT sfk FROM waiting)`;
  return database.qp<Line>({ query, values: [JSON.stringify(jobs), JSON.stringify(settled)], db });
}

interface Met extends MergeVersions<Partial<Remcost>> {
  local?: Line;
  /** What has come of it: a column that does not is as it was. */
  row?: Partial<Remcost>;
}

/** What the merged line has of its own goes to the office. A new one is known by its key. */
function write({ local, row = {} }: Met, merged: Partial<Remcost>, isNews: boolean): Statement[] {
  const edited = local?.edited.split(',') ?? [];
  const isOwn = (column: string) => edited.includes('*') || edited.includes(column);
  const taken = Object.entries(row).filter(([column]) => !isOwn(column));
  const stored: Record<string, unknown> = { ...local, ...Object.fromEntries(taken) };
  const cells = Object.entries(merged).filter(([column, text]) => (stored[column] ?? '') !== text);
  const changes = Object.fromEntries(cells) as Record<string, string>;
  if (local) {
    // What waits is said knowing of the office's new list from now on.
    const stamp = prepareRowUpdate(
      'Remcost',
      isNews && local.edited ? { lastupdated: timestampForMerge() } : {},
      local.tableID,
    );
    return [...stamp, ...prepareLoggedUpdate('Remcost', changes, local.tableID, { remote: row })];
  }
  // Another item of the job may have the same number.
  return prepareLoggedUpdate('Remcost', changes, `Y${row.riid}`, { key: 'rcinvent || riid' });
}

/**
 * The office's list, where it is another one. Without any, a colleague has deleted the last check; but a line that was
 * added after the checks were named has none either, until somebody here finds it.
 */
function otherList(list: string, lines: readonly Met[]): string | undefined {
  const received = lines.flatMap(({ row }) => row?.rcmarktypeall ?? []);
  const other = received.find((one) => one && one !== list);
  const isGone = list && lines.some(({ row, base }) => row?.rcmarktypeall === '' && base?.rcmarktypeall);
  return other ?? (isGone && !received.some(Boolean) ? '' : undefined);
}

/** These lines, each with what has come of it. */
async function readMet(run: SyncRun, own: readonly Line[], received: readonly Partial<Remcost>[]): Promise<Met[]> {
  const rows = new Map(received.map((row) => [Number(row.tableID), row]));
  const edits = await readPendingEdits(run, 'Remcost', new Set(own.map(({ tableID }) => tableID)));
  return own.map((line) => {
    const before = [...(edits.get(line.tableID) ?? [])].flatMap(([column, { officeValues }]) =>
      officeValues.length ? [[column, officeValues[0]]] : [],
    );
    const known = line.edited.includes('*') ? undefined : { ...line, ...Object.fromEntries(before) };
    const row = rows.get(line.tableID);
    return { local: line, base: known, row, remote: row || known ? { ...known, ...row } : undefined };
  });
}

const SURPLUS =
  'A job can have 10 checks, and a colleague has begun some as well. These are gone, with their ticks:\n\n%1';

async function mergeJob(
  run: SyncRun,
  own: readonly Line[],
  received: readonly Partial<Remcost>[],
  { notices }: IncomingRows,
): Promise<Statement[]> {
  const { rcmarktypeall: list, rpidnumber: job } = own.find(({ edited }) => edited)!;
  const met = await readMet(run, own, received);
  const other = otherList(list, met);
  if (other === undefined) return [];
  // A line that was added after the checks were named says nothing of them. And a job goes in parts: some of its lines may be
  // under the new list already.
  const lists = met.flatMap(({ base }) => base?.rcmarktypeall || []);
  const before = lists.find((one) => one === other) ?? lists.find((one) => one !== list) ?? lists[0] ?? '';
  const strangers = received.filter((row) => !row.tableID && other && row.rcmarktypeall === other);
  const all: Met[] = [...met, ...strangers.map((row) => ({ row, remote: row }))];
  const { lines, surplus } = mergeChecks({ base: before, local: list, remote: other }, all);
  const params = surplus.map((check) => `${job}, ${check}`).join('\n');
  if (params) notices.push({ title: 'Too Many Checks', text: SURPLUS, params });
  // The lines of which nothing else has changed follow with the next message.
  run.syncResult.needsAnotherRequest = true;
  // Where the office has said nothing of a line, its checks are not gone.
  return all.flatMap((line, n) => (line.row || other ? write(line, lines[n]!, other !== before) : []));
}

export async function prepareMergedCheckLists(run: SyncRun, incoming: IncomingRows): Promise<Statement[]> {
  const { rowsToStore, settledChanges } = incoming;
  const received = (rowsToStore.Remcost ?? []).filter(({ rcmarktypeall }) => typeof rcmarktypeall === 'string');
  if (!received.length) return [];
  const lines = await readLines(run, [...new Set(received.map(({ rpidnumber }) => rpidnumber))], settledChanges);
  const statements: Statement[] = [];
  for (const [job, own] of groupBy(lines, ({ rpidnumber }) => rpidnumber)) {
    if (!own.some(({ edited }) => edited)) continue;
    const ofJob = received.filter(({ rpidnumber }) => rpidnumber === job) as Partial<Remcost>[];
    statements.push(...(await mergeJob(run, own, ofJob, incoming)));
  }
  return statements;
}

/**
 * Marks go by the place of their check. Where a colleague who had not heard of this list has written another one over it, all
 * marks that were sent under it wait again, and both lists are joined. A large job goes in parts: a line whose turn has not come
 * still has the list from before.
 */
export async function sendCheckResultsAgain(run: SyncRun, rows: readonly ReceivedRow[] = []): Promise<void> {
  const query = `SELECT Taken.*, riid FROM Taken JOIN Remcost ON Remcost.tableID = CAST(sid AS INTEGER)
    WHERE stable = 'Remcost' AND instr(sdata, 'rcmark') ORDER BY Taken.tableID`;
  const marks = (await database.qp<Taken & { riid: string }>({ query, db: run.db })).map((entry) => ({
    ...parseMergeableChange(entry),
    riid: entry.riid,
  }));
  const lists = new Map(
    marks.flatMap((change) => (change.columns.includes('rcmarktypeall') ? [[change.riid, change]] : [])),
  );
  const jobs = new Set(
    rows.flatMap((row) => {
      const sent = lists.get(String(row.riid));
      const isOther = sent && row.rcmarktypeall && row.rcmarktypeall !== sent.officeValues.rcmarktypeall?.at(-1);
      return isOther && isUnknownToWriter(sent, row) ? sent.job : [];
    }),
  );
  const statements = marks.flatMap((change) => {
    if (!jobs.has(change.job)) return [];
    const [ofMarks, others] = [true, false].map((isWanted) =>
      change.columns.filter((column) => isCheckColumn(column) === isWanted),
    );
    const rest = { sql: 'UPDATE Taken SET sdata = ? WHERE tableID = ?', values: [others!.join(), change.entryId] };
    return [prepareChangeInsert({ ...change, columns: [...ofMarks!, 'lastupdated'] }), rest];
  });
  if (statements.length) await database.delm({ statements, db: run.db });
}
