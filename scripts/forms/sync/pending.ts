import { readUnsentAttachmentIds, readUnsentMessages } from '#core/mail/outbox';
import { readUnsentSignatures } from '#core/media/stored/fileSaver';
import { areaNameOf } from '#core/sync/sending/parts';
import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { Job, StoredFile } from '#database/rows';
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
  /** The group in which the page lists the row. */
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
  changeLogKeys: { tableName: string; key: string }[];
}

/** The number of pending changes in one table and with one key. */
interface ChangeCount {
  /** The table of the changed rows. */
  tableName: string;
  /** The key of the changes: usually the number of their job, or their day. */
  key: string;
  /** The number of entries in the change log. */
  entryCount: number;
  /** The number of changed rows. One row may have several entries. */
  rowCount: number;
}

const nameColumns = ['rname', 'rtitle', 'rfirst', 'rlast'] as const;
const jobColumns = ['tableID', 'rnumber', ...nameColumns, 'rfsub', 'rtsub', 'lastupdated', 'rsyncdate'] as const;

/** A job on this device, with the columns that the sync page needs. */
type StoredJob = Pick<Job, (typeof jobColumns)[number]>;

export const readAllJobs = (): Promise<StoredJob[]> => removal.get({}, { fields: jobColumns });

/**
 * Returns the row of the sync page for a job, without any pending changes yet. By default, it is in the group of jobs,
 * "AAJobs". The letters at the beginning of a group's key only sort the groups.
 */
export function createJobRow(job: StoredJob, group: SyncListGroup = 'AAJobs'): SyncListRow {
  const { rnumber: jobNumber, tableID, rfsub: originTown, rtsub: destinationTown } = job;
  return {
    synctype: group,
    key: jobNumber,
    tableID,
    title: joinWithDashes(jobNumber, personName(job)),
    subtitle: joinWithDashes(originTown, destinationTown),
    syncchanges: 0,
    changeLogKeys: [],
  };
}

/**
 * Creates the row of the sync page that lists some pending changes. Changes of a job are listed in the row of the job.
 * For other changes, the key in the change log is a day, such as "2026-03-01", or it contains a name, such as "7-Theme"
 * for the setting "Theme". Changes without such a key are listed in a row for their table. The letters at the beginning
 * of a group's key only sort the groups.
 */
function createChangeRow({ tableName: table, key }: ChangeCount, job?: StoredJob): SyncListRow {
  const createRow = (group: SyncListGroup, rowKey: string, title: string) => ({
    synctype: group,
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
  // The table "Remcost" contains the lines of jobs. Lines without a job are mostly working hours.
  return createRow('MMOther', table, translate(table === 'Remcost' ? 'Times and items' : areaNameOf(table)));
}

/**
 * Returns the rows of the sync page for all pending changes except files. `onlyJob` is the number of a job whose
 * changes are wanted, or an empty text for all.
 *
 * The change log is the table "Sync". It has the table of each changed row (`stable`), its row ID (`sid`), and the
 * number of its job or another key (`sfk`).
 */
async function readChangeRows(jobs: readonly StoredJob[], onlyJob: string): Promise<SyncListRow[]> {
  const jobsByNumber = new Map(jobs.map((job) => [job.rnumber, job]));
  const changeCounts = await database.qp<ChangeCount>({
    query: `SELECT stable AS tableName, sfk AS key, count(*) AS entryCount, count(DISTINCT sid) AS rowCount FROM Sync
      WHERE stable != 'File' AND ?1 IN ('', sfk) GROUP BY stable, sfk ORDER BY min(tableID)`,
    values: [onlyJob],
  });
  const rowsByKey = new Map<string, SyncListRow>();
  for (const changeCount of changeCounts) {
    const { tableName, key, entryCount, rowCount } = changeCount;
    const job = key ? jobsByNumber.get(key) : undefined;
    const newRow = createChangeRow(changeCount, job);
    const rowKey = `${newRow.synctype} ${newRow.key}`;
    const row = rowsByKey.get(rowKey) ?? newRow;
    rowsByKey.set(rowKey, row);
    // `synctype` is the group in which the page lists the row. "AAJobs" are the jobs, and "AA" sorts them to the top.
    const isJob = row.synctype === 'AAJobs';
    // In a job, a row counts once, however often it was changed.
    row.syncchanges += isJob ? rowCount : entryCount;
    row.changeLogKeys.push({ tableName, key });
  }
  return [...rowsByKey.values()];
}

/**
 * Returns the rows of the sync page for pending files: all, or those of one job. In the change log (the table "Sync"),
 * `sid` is the row ID of the file, and `sfk` the number of its job. Deleted files are pending as well. The group
 * "ZZFile" begins with "ZZ", so that files come last.
 */
async function readFileRows(onlyJob: string): Promise<SyncListRow[]> {
  const files = await database.qp<Partial<StoredFile> & { fileId: string; jobNumber: string }>({
    query: `SELECT sid AS fileId, sfk AS jobNumber, File.tableID, fifilename, fitype, fiwarning FROM Sync
      LEFT JOIN File ON File.tableID = CAST(sid AS INTEGER)
      WHERE stable = 'File' AND ?1 IN ('', sfk) GROUP BY sid ORDER BY min(Sync.tableID)`,
    values: [onlyJob],
  });
  return files.map(({ fileId, jobNumber, tableID, fifilename: fileName, fitype, fiwarning: warning }) => ({
    synctype: 'ZZFile',
    key: fileId,
    title: fileName || translate(tableID ? 'File' : 'Deleted file'),
    subtitle: jobNumber,
    syncchanges: 1,
    tableID: tableID || undefined,
    fitype,
    warning: warning || undefined,
    changeLogKeys: [],
  }));
}

/**
 * Returns the rows of the sync page for all pending changes, or for those of one job. `job` may be the temporary number
 * of a new job, even if the server has replaced this number.
 */
export async function readPendingChanges(jobs: readonly StoredJob[], job = ''): Promise<SyncListRow[]> {
  const onlyJob = latestJobNumber(job);
  return (await Promise.all([readChangeRows(jobs, onlyJob), readFileRows(onlyJob)])).flat();
}

const UNSENT_SIGNATURES_TEXT = 'Its signatures are on this device only.';

/**
 * Returns the numbers of the jobs that have unsent messages. The messages and their attachments are pending, although
 * they aren't in the change log.
 */
async function readJobsOfUnsentMessages(): Promise<string[]> {
  const conditions = [{ name: 'tableID', op: 'in', val: await readUnsentAttachmentIds() }] as const;
  const files = await file.get(conditions, { fields: ['rpidnumber'] });
  return [...files, ...(await readUnsentMessages())].map(({ rpidnumber: jobNumber }) => jobNumber);
}

/**
 * Whether a job is so old that it should be removed from the device. `needsDelete` tells whether a date is longer ago
 * than the number of days that the office has set. Both the last change and the last download have to be old, because
 * the server may have sent an unchanged job recently.
 */
const isOld = ({ lastupdated: lastChange, rsyncdate: lastDownload }: StoredJob): boolean =>
  needsDelete(lastChange) && (!lastDownload || needsDelete(dates.defToIso(lastDownload)));

/**
 * Returns the old jobs that can be removed from the device, as rows of the last group of the sync page,
 * "ZZRemoveFromDevice". A job isn't removed if it has pending changes, unsent messages, or diary entries for today or
 * later. If signatures of a job are only on this device, its row has a warning.
 */
export async function readOldJobs(jobs: readonly StoredJob[]): Promise<SyncListRow[]> {
  const oldJobs = jobs.filter((job) => job.rnumber && isOld(job));
  if (!oldJobs.length) return [];
  // The jobs with pending changes (in the table "Sync"), and those with diary entries for today or later.
  const jobsWithWork = await database.qp<{ jobNumber: string }>({
    query: 'SELECT sfk AS jobNumber FROM Sync UNION SELECT rpidnumber FROM Diary WHERE dddateiso >= ?',
    values: [dates.toIso(http.serverTime())],
  });
  const neededJobs = new Set([
    ...jobsWithWork.map(({ jobNumber }) => jobNumber),
    ...(await readJobsOfUnsentMessages()),
  ]);
  const signatures = await readUnsentSignatures();
  const jobsWithSignatures = new Set(signatures.map(({ rpidnumber: jobNumber }) => jobNumber));
  return oldJobs
    .filter(({ rnumber: jobNumber }) => !neededJobs.has(jobNumber))
    .map((job) => ({
      ...createJobRow(job, 'ZZRemoveFromDevice'),
      warning: jobsWithSignatures.has(job.rnumber) ? UNSENT_SIGNATURES_TEXT : undefined,
    }));
}

/**
 * Removes the changes of a row of the sync page from the change log, so that they are never sent. The table has to
 * match as well as the key, because the answers and the working hours of a day have the same key, but different rows.
 */
export function removeChanges({ synctype: group, key: rowKey, changeLogKeys }: SyncListRow): Promise<void> {
  if (group === 'ZZFile') return database.removeFromSyncTable(rowKey, 'File');
  const sql = 'DELETE FROM Sync WHERE stable = ? AND sfk = ?';
  const statements = changeLogKeys.map(({ tableName, key }) => ({ sql, values: [tableName, key] }));
  return database.delm({ statements }); // in one transaction
}
