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

/*
 * What the rows of the sync page stand for. "AA", "MM" and "ZZ" only sort the groups:
 *
 * | Group                | A row stands for                    | Its `key`             |
 * | -------------------- | ----------------------------------- | --------------------- |
 * | `AAJobs`             | a job with changes or just received | the number of the job |
 * | `AADay`              | the answers of a day                | the day               |
 * | `AARemcost`          | the hours and materials of a day    | the day               |
 * | `AACode`             | a code with a key such as "7-Theme" | this key              |
 * | `MMOther`            | the other changes of a table        | the table             |
 * | `ZZFile`             | a new, changed or deleted file      | its row ID            |
 * | `ZZRemoveFromDevice` | an old job without changes          | the number of the job |
 */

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

export interface SyncListRow {
  synctype: SyncListGroup;
  key: string;
  title: string;
  subtitle?: string;
  syncchanges: number;
  /** The row ID of the job or file. A deleted file has none. */
  tableID?: number;
  fitype?: string;
  warning?: string;
  /** The entries of the change log that belong to this row. For a file, the list is empty. */
  changeLogKeys: { tableName: string; key: string }[];
}

interface ChangeCount {
  tableName: string;
  /** Usually the number of a job, or a day. */
  key: string;
  entryCount: number;
  /** One row may have several entries. */
  rowCount: number;
}

const nameColumns = ['rname', 'rtitle', 'rfirst', 'rlast'] as const;
const jobColumns = ['tableID', 'rnumber', ...nameColumns, 'rfsub', 'rtsub', 'lastupdated', 'rsyncdate'] as const;

type StoredJob = Pick<Job, (typeof jobColumns)[number]>;

export const readAllJobs = (): Promise<StoredJob[]> => removal.get({}, { fields: jobColumns });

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
  // Lines without a job are mostly working hours.
  return createRow('MMOther', table, translate(table === 'Remcost' ? 'Times and items' : areaNameOf(table)));
}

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
    const isJob = row.synctype === 'AAJobs';
    // In a job, a row counts once, however often it was changed.
    row.syncchanges += isJob ? rowCount : entryCount;
    row.changeLogKeys.push({ tableName, key });
  }
  return [...rowsByKey.values()];
}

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

/** `job` may be the temporary number of a new job, even if the server has replaced this number. */
export async function readPendingChanges(jobs: readonly StoredJob[], job = ''): Promise<SyncListRow[]> {
  const onlyJob = latestJobNumber(job);
  return (await Promise.all([readChangeRows(jobs, onlyJob), readFileRows(onlyJob)])).flat();
}

const UNSENT_SIGNATURES_TEXT = 'Its signatures are on this device only.';

/** Messages and their attachments are pending as well, although they aren't in the change log. */
async function readJobsOfUnsentMessages(): Promise<string[]> {
  const conditions = [{ name: 'tableID', op: 'in', val: await readUnsentAttachmentIds() }] as const;
  const files = await file.get(conditions, { fields: ['rpidnumber'] });
  return [...files, ...(await readUnsentMessages())].map(({ rpidnumber: jobNumber }) => jobNumber);
}

/** Both dates have to be old, because the server may have sent an unchanged job recently. */
const isOld = ({ lastupdated: lastChange, rsyncdate: lastDownload }: StoredJob): boolean =>
  needsDelete(lastChange) && (!lastDownload || needsDelete(dates.defToIso(lastDownload)));

/**
 * Leaves out jobs with pending changes, unsent messages, or diary entries for today or later. If signatures of a job
 * are only on this device, its row has a warning.
 */
export async function readOldJobs(jobs: readonly StoredJob[]): Promise<SyncListRow[]> {
  const oldJobs = jobs.filter((job) => job.rnumber && isOld(job));
  if (!oldJobs.length) return [];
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

/** The table has to match as well, because the answers and the working hours of a day have the same key. */
export function removeChanges({ synctype: group, key: rowKey, changeLogKeys }: SyncListRow): Promise<void> {
  if (group === 'ZZFile') return database.removeFromSyncTable(rowKey, 'File');
  const sql = 'DELETE FROM Sync WHERE stable = ? AND sfk = ?';
  const statements = changeLogKeys.map(({ tableName, key }) => ({ sql, values: [tableName, key] }));
  return database.delm({ statements });
}
