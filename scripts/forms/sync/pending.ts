import { readUnsentAttachmentIds, readUnsentMessages } from '#core/mail/outbox';
import { readUnsentSignatures } from '#core/media/stored/fileSaver';
import { areaOf } from '#core/sync/sending/parts';
import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { File, Removal } from '#database/rows';
import { http } from '#device/http';
import { file } from '#records/files/file';
import { personName } from '#records/jobs/jobValues';
import { removal } from '#records/jobs/removal';
import { needsDelete } from '#session/access/login';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { isDayKey } from '#values/time/dayKey';

/** In the order of the list. */
export const groupLabels = {
  AACode: 'Code',
  AADay: 'Daily',
  AAJobs: 'Jobs',
  AARemcost: 'Resource',
  MMOther: 'Other',
  ZZFile: 'Files',
  ZZRemoveFromDevice: 'Remove from Device',
};

export type SyncListGroup = keyof typeof groupLabels;

export interface SyncListRow {
  synctype: SyncListGroup;
  /** The job's number, the day, the key of the changes, the table, or the file's row id. */
  key: string;
  title: string;
  subtitle?: string;
  syncchanges: number;
  /** Of the job or the file, where there is one. */
  tableID?: number;
  fitype?: string;
  /** What the user should know before it is sent. */
  warning?: string;
  /** The tables and keys in the change log that it stands for. */
  parts: { stable: string; sfk: string }[];
}

interface Changes {
  stable: string;
  sfk: string;
  entries: number;
  records: number;
}

const named = ['rname', 'rtitle', 'rfirst', 'rlast'] as const;
const jobFields = ['tableID', 'rnumber', ...named, 'rfsub', 'rtsub', 'lastupdated', 'rsyncdate'] as const;

type Job = Pick<Removal, (typeof jobFields)[number]>;

export const readAllJobs = (): Promise<Job[]> => removal.get({}, { fields: jobFields });

export const jobRow = (job: Job, synctype: SyncListGroup = 'AAJobs'): SyncListRow => ({
  synctype,
  key: job.rnumber,
  tableID: job.tableID,
  title: joinWithDashes(job.rnumber, personName(job)),
  subtitle: joinWithDashes(job.rfsub, job.rtsub),
  syncchanges: 0,
  parts: [],
});

/** Every change has a row: what is no job's, day's, code's or resource's stands under its table. */
function rowFor({ stable, sfk }: Changes, job?: Job): SyncListRow {
  const row = (synctype: SyncListGroup, key: string, title: string) => ({
    synctype,
    key,
    title,
    syncchanges: 0,
    parts: [],
  });
  const dash = sfk.indexOf('-');
  if (job) return jobRow(job);
  if (isDayKey(sfk) && stable === 'Rating') return row('AADay', sfk.slice(0, 10), dates.display(sfk.slice(0, 10)));
  if (dash > 0 && stable.startsWith('Code')) return row('AACode', sfk, sfk.slice(dash + 1));
  if (dash > 0 && stable.startsWith('Remcost')) return row('AARemcost', sfk, sfk.slice(dash + 1));
  // Without a job, it is mostly the day's work.
  return row('MMOther', stable, translate(stable === 'Remcost' ? 'Times and items' : areaOf(stable)));
}

async function changeRows(jobs: readonly Job[], only: string): Promise<SyncListRow[]> {
  const byNumber = new Map(jobs.map((job) => [job.rnumber, job]));
  const all = await database.qp<Changes>({
    query: `SELECT stable, sfk, count(*) AS entries, count(DISTINCT sid) AS records FROM Sync
      WHERE stable != 'File' AND ?1 IN ('', sfk) GROUP BY stable, sfk ORDER BY min(tableID)`,
    values: [only],
  });
  const rows = new Map<string, SyncListRow>();
  for (const changes of all) {
    const fresh = rowFor(changes, changes.sfk ? byNumber.get(changes.sfk) : undefined);
    const name = `${fresh.synctype} ${fresh.key}`;
    const row = rows.get(name) ?? fresh;
    rows.set(name, row);
    row.syncchanges += row.synctype === 'AAJobs' ? changes.records : changes.entries;
    row.parts.push({ stable: changes.stable, sfk: changes.sfk });
  }
  return [...rows.values()];
}

async function fileRows(only: string): Promise<SyncListRow[]> {
  const files = await database.qp<Partial<File> & { sid: string; sfk: string }>({
    query: `SELECT sid, sfk, File.tableID, fifilename, fitype, fiwarning FROM Sync
      LEFT JOIN File ON File.tableID = CAST(sid AS INTEGER)
      WHERE stable = 'File' AND ?1 IN ('', sfk) GROUP BY sid ORDER BY min(Sync.tableID)`,
    values: [only],
  });
  return files.map(({ sid, sfk, tableID, fifilename, fitype, fiwarning }) => ({
    synctype: 'ZZFile',
    key: sid,
    title: fifilename || translate(tableID ? 'File' : 'Deleted file'),
    subtitle: sfk,
    syncchanges: 1,
    tableID: tableID || undefined,
    fitype,
    warning: fiwarning || undefined,
    parts: [],
  }));
}

/** All that waits for the office, or all of one job, which may have got another number since it was named. */
export async function readPendingChanges(jobs: readonly Job[], job = ''): Promise<SyncListRow[]> {
  const only = latestJobNumber(job);
  return (await Promise.all([changeRows(jobs, only), fileRows(only)])).flat();
}

const ONLY_HERE = 'Its signatures are on this device only.';

/** A message in the outbox, or a file that it takes along, is work that waits although the change log doesn't name it. */
async function jobsOfMessages(): Promise<string[]> {
  const conditions = [{ name: 'tableID', op: 'in', val: await readUnsentAttachmentIds() }] as const;
  const files = await file.get(conditions, { fields: ['rpidnumber'] });
  return [...files, ...(await readUnsentMessages())].map(({ rpidnumber }) => rpidnumber);
}

/** Nothing of it has come for so long; the office may have changed the job itself long before it sent it. */
const isOld = ({ lastupdated, rsyncdate }: Job): boolean =>
  needsDelete(lastupdated) && (!rsyncdate || needsDelete(dates.defToIso(rsyncdate)));

/** The jobs that have been on the device for longer than the office wants, with neither work that waits nor work ahead. */
export async function readOldJobs(jobs: readonly Job[]): Promise<SyncListRow[]> {
  const old = jobs.filter((job) => job.rnumber && isOld(job));
  if (!old.length) return [];
  const needed = await database.qp<{ job: string }>({
    query: 'SELECT sfk AS job FROM Sync UNION SELECT rpidnumber FROM Diary WHERE dddateiso >= ?',
    values: [dates.toIso(http.serverTime())],
  });
  const keys = new Set([...needed.map(({ job }) => job), ...(await jobsOfMessages())]);
  const held = new Set((await readUnsentSignatures()).map(({ rpidnumber }) => rpidnumber));
  return old
    .filter(({ rnumber }) => !keys.has(rnumber))
    .map((job) => ({
      ...jobRow(job, 'ZZRemoveFromDevice'),
      warning: held.has(job.rnumber) ? ONLY_HERE : undefined,
    }));
}

/** Forgets the changes that a row stands for, and no others: a day's answers and its crew share one key. */
export function dropChanges({ synctype, key, parts }: SyncListRow): Promise<void> {
  if (synctype === 'ZZFile') return database.removeFromSyncTable(key, 'File');
  const sql = 'DELETE FROM Sync WHERE stable = ? AND sfk = ?';
  const statements = parts.map(({ stable, sfk }) => ({ sql, values: [stable, sfk] }));
  return database.delm({ statements });
}
