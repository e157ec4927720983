import { readUnsentAttachmentIds, readUnsentMessages } from '#core/mail/outbox';
import { readUnsentSignatures } from '#core/media/stored/fileSaver';
import { areaNameOf } from '#core/sync/sending/parts';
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

/** The headers of the sync list. The groups are sorted by their keys, which therefore begin with AA, MM or ZZ. */
export const syncGroupLabels = {
  AACode: 'Code',
  AADay: 'Daily',
  AAJobs: 'Jobs',
  AARemcost: 'Resource',
  MMOther: 'Other',
  ZZFile: 'Files',
  ZZRemoveFromDevice: 'Remove from Device',
};

export type SyncListGroup = keyof typeof syncGroupLabels;

/** A row of the sync page. It stands for all pending changes of a job or a day, for example, or for one file. */
export interface SyncListRow {
  synctype: SyncListGroup;
  /** Depending on the group: the number of the job, the day, the key in the change log, a table, or a file's row ID. */
  key: string;
  title: string;
  subtitle?: string;
  /** The number of pending changes. */
  syncchanges: number;
  /** The row ID of the job or file, if there is one. */
  tableID?: number;
  fitype?: string;
  /** A warning that the user should read before they send the changes. */
  warning?: string;
  /** Which entries of the change log belong to this row, by their table and their key. */
  changeLogKeys: { stable: string; sfk: string }[];
}

/** The number of pending changes in one table and with one key. */
interface ChangeCount {
  /** The table of the changed records. */
  stable: string;
  /** The key of the changes: usually the number of their job, or their day. */
  sfk: string;
  /** The number of entries in the change log. */
  entries: number;
  /** The number of changed records. One record may have several entries. */
  records: number;
}

const nameColumns = ['rname', 'rtitle', 'rfirst', 'rlast'] as const;
const jobColumns = ['tableID', 'rnumber', ...nameColumns, 'rfsub', 'rtsub', 'lastupdated', 'rsyncdate'] as const;

type Job = Pick<Removal, (typeof jobColumns)[number]>;

export const readAllJobs = (): Promise<Job[]> => removal.get({}, { fields: jobColumns });

export const createJobRow = (job: Job, synctype: SyncListGroup = 'AAJobs'): SyncListRow => ({
  synctype,
  key: job.rnumber,
  tableID: job.tableID,
  title: joinWithDashes(job.rnumber, personName(job)),
  subtitle: joinWithDashes(job.rfsub, job.rtsub),
  syncchanges: 0,
  changeLogKeys: [],
});

/**
 * Creates the row of the sync page for pending changes. Changes of a job belong to the row of the job. Otherwise, their
 * key tells what they are: a day such as "2026-03-01", or the key of a code or resource such as "7-Theme". All others
 * are in a row for their table.
 */
function createChangeRow({ stable: table, sfk: key }: ChangeCount, job?: Job): SyncListRow {
  const createRow = (synctype: SyncListGroup, rowKey: string, title: string) => ({
    synctype,
    key: rowKey,
    title,
    syncchanges: 0,
    changeLogKeys: [],
  });
  if (job) return createJobRow(job);
  const day = key.slice(0, 10);
  if (isDayKey(key) && table === 'Rating') return createRow('AADay', day, dates.display(day));
  const dashIndex = key.indexOf('-');
  const name = key.slice(dashIndex + 1);
  if (dashIndex > 0 && table.startsWith('Code')) return createRow('AACode', key, name);
  if (dashIndex > 0 && table.startsWith('Remcost')) return createRow('AARemcost', key, name);
  // Lines without a job are mostly working hours.
  return createRow('MMOther', table, translate(table === 'Remcost' ? 'Times and items' : areaNameOf(table)));
}

/**
 * Returns the rows of the sync page for all pending changes except files. `onlyJob` is the number of a job whose
 * changes are wanted, or an empty text for all. The changes are read from the change log, which is the table "Sync".
 */
async function readChangeRows(jobs: readonly Job[], onlyJob: string): Promise<SyncListRow[]> {
  const jobsByNumber = new Map(jobs.map((job) => [job.rnumber, job]));
  const changeCounts = await database.qp<ChangeCount>({
    query: `SELECT stable, sfk, count(*) AS entries, count(DISTINCT sid) AS records FROM Sync
      WHERE stable != 'File' AND ?1 IN ('', sfk) GROUP BY stable, sfk ORDER BY min(tableID)`,
    values: [onlyJob],
  });
  const rowsByKey = new Map<string, SyncListRow>();
  for (const changeCount of changeCounts) {
    const { stable: table, sfk: jobNumber, entries, records } = changeCount;
    const newRow = createChangeRow(changeCount, jobNumber ? jobsByNumber.get(jobNumber) : undefined);
    const rowKey = `${newRow.synctype} ${newRow.key}`;
    const row = rowsByKey.get(rowKey) ?? newRow;
    rowsByKey.set(rowKey, row);
    // For jobs, count each changed record once, however often it was changed.
    row.syncchanges += row.synctype === 'AAJobs' ? records : entries;
    row.changeLogKeys.push({ stable: table, sfk: jobNumber });
  }
  return [...rowsByKey.values()];
}

/**
 * Returns the rows of the sync page for pending files: all, or those of one job. In the change log, `sid` is the row ID
 * of the file, and `sfk` the number of its job. Deleted files are pending as well.
 */
async function readFileRows(onlyJob: string): Promise<SyncListRow[]> {
  const files = await database.qp<Partial<File> & { sid: string; sfk: string }>({
    query: `SELECT sid, sfk, File.tableID, fifilename, fitype, fiwarning FROM Sync
      LEFT JOIN File ON File.tableID = CAST(sid AS INTEGER)
      WHERE stable = 'File' AND ?1 IN ('', sfk) GROUP BY sid ORDER BY min(Sync.tableID)`,
    values: [onlyJob],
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
    changeLogKeys: [],
  }));
}

/**
 * Returns the rows of the sync page for all pending changes, or for those of one job. The job can be given by its
 * temporary number, even if it has got another one since.
 */
export async function readPendingChanges(jobs: readonly Job[], job = ''): Promise<SyncListRow[]> {
  const onlyJob = latestJobNumber(job);
  return (await Promise.all([readChangeRows(jobs, onlyJob), readFileRows(onlyJob)])).flat();
}

const UNSENT_SIGNATURES_TEXT = 'Its signatures are on this device only.';

/**
 * Returns the jobs of the messages in the outbox and of their attachments. These are still pending, although they
 * aren't in the change log.
 */
async function readJobsOfUnsentMessages(): Promise<string[]> {
  const conditions = [{ name: 'tableID', op: 'in', val: await readUnsentAttachmentIds() }] as const;
  const files = await file.get(conditions, { fields: ['rpidnumber'] });
  return [...files, ...(await readUnsentMessages())].map(({ rpidnumber }) => rpidnumber);
}

/**
 * Whether the device has received nothing about a job for longer than the office wants jobs on devices. The date of the
 * last change (`lastupdated`) isn't enough, because the office may have sent the job much later (`rsyncdate`).
 */
const isOld = ({ lastupdated, rsyncdate }: Job): boolean =>
  needsDelete(lastupdated) && (!rsyncdate || needsDelete(dates.defToIso(rsyncdate)));

/**
 * Returns the old jobs that can be removed from the device, as rows of the sync page. A job stays if it has pending
 * changes, unsent messages or diary entries from today on. A warning says if its signatures are only on this device.
 */
export async function readOldJobs(jobs: readonly Job[]): Promise<SyncListRow[]> {
  const oldJobs = jobs.filter((job) => job.rnumber && isOld(job));
  if (!oldJobs.length) return [];
  const jobsWithWork = await database.qp<{ job: string }>({
    query: 'SELECT sfk AS job FROM Sync UNION SELECT rpidnumber FROM Diary WHERE dddateiso >= ?',
    values: [dates.toIso(http.serverTime())],
  });
  const neededJobs = new Set([...jobsWithWork.map(({ job }) => job), ...(await readJobsOfUnsentMessages())]);
  const jobsWithSignatures = new Set((await readUnsentSignatures()).map(({ rpidnumber }) => rpidnumber));
  return oldJobs
    .filter(({ rnumber }) => !neededJobs.has(rnumber))
    .map((job) => ({
      ...createJobRow(job, 'ZZRemoveFromDevice'),
      warning: jobsWithSignatures.has(job.rnumber) ? UNSENT_SIGNATURES_TEXT : undefined,
    }));
}

/**
 * Removes the changes of a row from the change log, so that they are never sent. Only the row's own tables are removed:
 * the answers and the working hours of a day have the same key, but are in different rows.
 */
export function removeChanges({ synctype, key, changeLogKeys }: SyncListRow): Promise<void> {
  if (synctype === 'ZZFile') return database.removeFromSyncTable(key, 'File');
  const sql = 'DELETE FROM Sync WHERE stable = ? AND sfk = ?';
  const statements = changeLogKeys.map(({ stable, sfk }) => ({ sql, values: [stable, sfk] }));
  return database.delm({ statements });
}
