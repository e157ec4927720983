import { syncTables } from '#database/map/syncTables';
import type { RowsByTable } from '../company/company';
import type { OfficeRow } from '../company/createRows';
import type { OfficeDatabase, StoredRow } from '../officeDatabase';
import { createReplyRows, createUpdateFilter } from '../replyRows';
import type { OfficeState, OperationHandler, UserOperation } from './operationHandler';

const jobTables = Object.keys(syncTables).filter((table) => syncTables[table]!.fk && table !== 'Event');

const isDocument = ({ fitype }: OfficeRow): boolean => fitype === 'Signature' || fitype === 'Report';

/**
 * Only files may be left out, because they are large:
 *  - A file from the office is sent. Only the photos of items in the original data have to be requested (`getImages`).
 *  - A file from a crew is only sent to their colleagues, and only if it is a signature or a report.
 *  - A file that was edited later is always sent, for example if somebody has written a comment on a photo.
 */
function isSentWithJob(table: string, { changedBy, isEdited, row }: StoredRow, user: string): boolean {
  if (table !== 'File' || isEdited) return true;
  const isFromOffice = changedBy === 'OFFICE' || (changedBy === '' && !row.riid);
  return isFromOffice || (changedBy !== user && isDocument(row));
}

/** With a sync token in `lastSync`, returns only what has changed since then. */
function readWholeJob(database: OfficeDatabase, user: string, jobNumber: string, lastSync?: string): RowsByTable {
  const isUpdate = createUpdateFilter(lastSync);
  const rowsByTable = jobTables.map((table): [string, OfficeRow[]] => {
    const jobColumn = syncTables[table]!.fk!;
    const storedRows = database
      .storedRows(table)
      .filter((entry) => entry.row[jobColumn] === jobNumber && isSentWithJob(table, entry, user) && isUpdate(entry));
    return [table, createReplyRows(table, storedRows)];
  });
  const job = database.find('Removal', jobNumber);
  // The device needs the job with its rows, even if the job itself hasn't changed.
  const isJobNeeded = job && (isUpdate(job) || rowsByTable.some(([, rows]) => rows.length));
  return { Removal: isJobNeeded ? createReplyRows('Removal', [job]) : [], ...Object.fromEntries(rowsByTable) };
}

export function mergeTables(results: Partial<RowsByTable>[]): RowsByTable {
  const merged: RowsByTable = {};
  for (const result of results)
    for (const [table, rows = []] of Object.entries(result)) merged[table] = [...(merged[table] ?? []), ...rows];
  return merged;
}

const isAssignedTo = ({ ddassigned, ddlabact }: OfficeRow, user: string): boolean =>
  [ddassigned, ddlabact].some((staffCodes) => staffCodes?.split(',').includes(user));

/** `diary` is the letter of a diary, such as "W" for the warehouse, or empty for all. */
function readWorkOfDays(
  database: OfficeDatabase,
  user: string,
  firstDay: string,
  lastDay: string,
  diary = '',
): RowsByTable {
  const isInRange = (day: string) => day >= firstDay && day <= lastDay;
  const isEntryOfUser = ({ row }: StoredRow) =>
    isInRange(row.dddateiso!) && isAssignedTo(row, user) && (row.dddiary ?? '').includes(diary);
  const entries = database
    .storedRows('Diary')
    .filter((entry) => !entry.isDeleted && (entry.row.ddtype === 'News' || isEntryOfUser(entry)));
  const surveyedJobs = database
    .rows('Removal')
    .filter((job) => job.rsalesrep === user && isInRange(job.rsminspectioniso!));
  const jobNumbers = new Set([
    ...entries.map(({ row }) => row.rpidnumber!),
    ...surveyedJobs.map((job) => job.rnumber!),
  ]);
  const jobs = [...jobNumbers]
    .filter((jobNumber) => database.has('Removal', jobNumber))
    .map((jobNumber) => readWholeJob(database, user, jobNumber));
  return mergeTables([{ Diary: createReplyRows('Diary', entries) }, ...jobs]);
}

/** The user can type "10234" for R10234, or the temporary number that a new job has on their device. */
function readJobByNumber({ database, receiver }: OfficeState, user: string, typedNumber: string): RowsByTable | string {
  const jobNumber = receiver.getOfficeJobNumber(user, typedNumber.trim().toUpperCase());
  const foundNumber = [jobNumber, `R${jobNumber}`].find((number) => database.has('Removal', number));
  return foundNumber ? readWholeJob(database, user, foundNumber) : `FALSE Job ${typedNumber} was not found.`;
}

/** If the request names neither a job nor a day, the device only wants the reply to the rows that it has sent. */
export const jobSync: OperationHandler = (office, { user, fields }) => {
  const jobNumber = fields.Rpid || fields.JobNumber;
  if (jobNumber) return readJobByNumber(office, user, jobNumber);
  const { DateFrom: firstDay, DateTo: lastDay, Diary: diary } = fields;
  return firstDay ? readWorkOfDays(office.database, user, firstDay, lastDay || firstDay, diary) : {};
};

export const getJobUpdates = ({ database, receiver }: OfficeState, { user, fields }: UserOperation): RowsByTable =>
  readWholeJob(database, user, receiver.getOfficeJobNumber(user, fields.Rpid ?? ''), fields.LastSync);

export const getDiaryEntry: OperationHandler = ({ database }, { fields }) => {
  const entry = database.find('Diary', fields.Ddid);
  return { Diary: entry && createUpdateFilter(fields.LastSync)(entry) ? createReplyRows('Diary', [entry]) : [] };
};

/** In folders such as "saved", the user may be the sender or the receiver. Only the sender's copy has a `guid`. */
function getMessageOwner({ chfolder = '', guid, chfrom, chto }: OfficeRow): string | undefined {
  const isFiled = ['saved', 'deleted', 'trash'].includes(chfolder);
  const isReceived = chfolder === 'inbox' || (isFiled && !guid);
  return isReceived ? chto : chfrom;
}

export const getMessages: OperationHandler = ({ database, receiver }, { user, fields }) => {
  const isUpdate = createUpdateFilter(fields.LastSync);
  const isFirstRequest = !fields.LastSync;
  const messages = database
    .storedRows('Chat')
    .filter(({ row }) => (receiver.senderOf(row.mid) ?? getMessageOwner(row)) === user)
    .filter((message) => (isFirstRequest ? !message.isDeleted : isUpdate(message)));
  return { Chat: createReplyRows('Chat', messages) };
};
