import { syncTables } from '#database/map/syncTables';
import type { RowsByTable } from '../company/company';
import type { OfficeRow } from '../company/createRows';
import type { OfficeDatabase, StoredRow } from '../officeDatabase';
import { changedSinceFilter, createReplyRows } from '../replyRows';
import type { OfficeState, OperationHandler, UserOperation } from './operationHandler';

const jobTables = Object.keys(syncTables).filter((table) => syncTables[table]!.fk && table !== 'Event');

const isPaper = ({ fitype }: OfficeRow): boolean => fitype === 'Signature' || fitype === 'Report';

/**
 * Photos that crews have sent stay here until somebody asks for them: they are large, and who took them has them. What was
 * written on one since is news. Colleagues get the papers.
 */
const travels = (table: string, { changedBy, isEdited, row }: StoredRow, user: string): boolean =>
  table !== 'File' ||
  isEdited ||
  (changedBy === '' && !row.riid) ||
  changedBy === 'OFFICE' ||
  (changedBy !== user && isPaper(row));

/** A job with everything that belongs to it, as far as it is news to the device. */
function wholeJob(books: OfficeDatabase, user: string, number: string, lastSync?: string): RowsByTable {
  const isNew = changedSinceFilter(lastSync);
  const rows = jobTables.map((table): [string, OfficeRow[]] => {
    const isOfJob = ({ row }: StoredRow) => row[syncTables[table]!.fk!] === number;
    const entries = books
      .storedRows(table)
      .filter((entry) => isOfJob(entry) && travels(table, entry, user) && isNew(entry));
    return [table, createReplyRows(table, entries)];
  });
  const job = books.find('Removal', number);
  const isNeeded = job && (isNew(job) || rows.some(([, list]) => list.length));
  return { Removal: isNeeded ? createReplyRows('Removal', [job]) : [], ...Object.fromEntries(rows) };
}

export function mergeTables(parts: Partial<RowsByTable>[]): RowsByTable {
  const all: RowsByTable = {};
  for (const part of parts)
    for (const [table, rows = []] of Object.entries(part)) all[table] = [...(all[table] ?? []), ...rows];
  return all;
}

const concerns = (row: OfficeRow, user: string): boolean =>
  [row.ddassigned, row.ddlabact].some((people) => people?.split(',').includes(user));

/** A user's work between two days, the jobs it is about, and the news. */
function work(books: OfficeDatabase, user: string, from: string, to: string, kind = ''): RowsByTable {
  const isDue = ({ row }: StoredRow) =>
    row.dddateiso! >= from && row.dddateiso! <= to && concerns(row, user) && (row.dddiary ?? '').includes(kind);
  const diary = books.storedRows('Diary').filter((entry) => entry.row.ddtype === 'News' || isDue(entry));
  const surveys = books
    .rows('Removal')
    .filter((job) => job.rsalesrep === user && job.rsminspectioniso! >= from && job.rsminspectioniso! <= to);
  const current = diary.filter(({ isDeleted }) => !isDeleted);
  const numbers = new Set([...current.map(({ row }) => row.rpidnumber!), ...surveys.map((job) => job.rnumber!)]);
  const jobs = [...numbers]
    .filter((number) => books.has('Removal', number))
    .map((number) => wholeJob(books, user, number));
  return mergeTables([{ Diary: createReplyRows('Diary', current) }, ...jobs]);
}

/** People type "10234" for R10234. */
const findJob = ({ database, receiver }: OfficeState, user: string, typed: string): string | undefined => {
  const number = receiver.officeJobNumber(user, typed.trim().toUpperCase());
  return [number, `R${number}`].find((name) => database.has('Removal', name));
};

const oneJob = (desk: OfficeState, user: string, number: string): RowsByTable | string => {
  const found = findJob(desk, user, number);
  return found ? wholeJob(desk.database, user, found) : `FALSE Job ${number} was not found.`;
};

/** Who names neither a job nor a day wants no more than what became of the rows that he sent. */
export const jobSync: OperationHandler = (desk, { user, fields }) => {
  const number = fields.Rpid || fields.JobNumber;
  if (number) return oneJob(desk, user, number);
  if (fields.DateFrom)
    return work(desk.database, user, fields.DateFrom, fields.DateTo || fields.DateFrom, fields.Diary);
  return {};
};

/** A job that the device has already: only what changed since. */
export const getJobUpdates = ({ database, receiver }: OfficeState, { user, fields }: UserOperation): RowsByTable =>
  wholeJob(database, user, receiver.officeJobNumber(user, fields.Rpid ?? ''), fields.LastSync);

export const getDiaryEntry: OperationHandler = ({ database }, { fields }) => {
  const entry = database.find('Diary', fields.Ddid);
  return { Diary: entry && changedSinceFilter(fields.LastSync)(entry) ? createReplyRows('Diary', [entry]) : [] };
};

/** A message that was put away stays whose it was: only the sender's own copy has a guid. */
function ownerOf({ chfolder = '', guid, chfrom, chto }: OfficeRow): string | undefined {
  const isPutAway = ['saved', 'deleted', 'trash'].includes(chfolder);
  return chfolder === 'inbox' || (isPutAway && !guid) ? chto : chfrom;
}

/** Who has read or filed a message on one device hears of it on his others. */
export const getMessages: OperationHandler = ({ database, receiver }, { user, fields }) => {
  const isNew = changedSinceFilter(fields.LastSync);
  const wantsAll = !fields.LastSync;
  const mine = database.storedRows('Chat').filter(({ row }) => (receiver.senderOf(row.mid) ?? ownerOf(row)) === user);
  const wanted = mine.filter((entry) => (wantsAll ? !entry.isDeleted : isNew(entry)));
  return { Chat: createReplyRows('Chat', wanted) };
};
