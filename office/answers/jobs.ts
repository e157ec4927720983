import { syncTables } from '#database/map/syncTables';
import type { Books, Entry } from '../books';
import { changedSince, toSend } from '../changedSince';
import type { Tables } from '../company/company';
import type { Cells } from '../company/table';
import type { Answer, Desk, Question } from './answer';

const jobTables = Object.keys(syncTables).filter((table) => syncTables[table]!.fk && table !== 'Event');

const isPaper = ({ fitype }: Cells): boolean => fitype === 'Signature' || fitype === 'Report';

/**
 * Photos that crews have sent stay here until somebody asks for them: they are large, and who took them has them. What was
 * written on one since is news. Colleagues get the papers.
 */
const travels = (table: string, { by, edited, row }: Entry, user: string): boolean =>
  table !== 'File' || edited || (by === '' && !row.riid) || by === 'OFFICE' || (by !== user && isPaper(row));

/** A job with everything that belongs to it, as far as it is news to the device. */
function wholeJob(books: Books, user: string, number: string, lastSync?: string): Tables {
  const isNew = changedSince(lastSync);
  const rows = jobTables.map((table): [string, Cells[]] => {
    const isOfJob = ({ row }: Entry) => row[syncTables[table]!.fk!] === number;
    const entries = books
      .entries(table)
      .filter((entry) => isOfJob(entry) && travels(table, entry, user) && isNew(entry));
    return [table, toSend(table, entries)];
  });
  const job = books.find('Removal', number);
  const isNeeded = job && (isNew(job) || rows.some(([, list]) => list.length));
  return { Removal: isNeeded ? toSend('Removal', [job]) : [], ...Object.fromEntries(rows) };
}

export function join(parts: Partial<Tables>[]): Tables {
  const all: Tables = {};
  for (const part of parts)
    for (const [table, rows = []] of Object.entries(part)) all[table] = [...(all[table] ?? []), ...rows];
  return all;
}

const concerns = (row: Cells, user: string): boolean =>
  [row.ddassigned, row.ddlabact].some((people) => people?.split(',').includes(user));

/** A user's work between two days, the jobs it is about, and the news. */
function work(books: Books, user: string, from: string, to: string, kind = ''): Tables {
  const isDue = ({ row }: Entry) =>
    row.dddateiso! >= from && row.dddateiso! <= to && concerns(row, user) && (row.dddiary ?? '').includes(kind);
  const diary = books.entries('Diary').filter((entry) => entry.row.ddtype === 'News' || isDue(entry));
  const surveys = books
    .rows('Removal')
    .filter((job) => job.rsalesrep === user && job.rsminspectioniso! >= from && job.rsminspectioniso! <= to);
  const current = diary.filter(({ gone }) => !gone);
  const numbers = new Set([...current.map(({ row }) => row.rpidnumber!), ...surveys.map((job) => job.rnumber!)]);
  const jobs = [...numbers]
    .filter((number) => books.has('Removal', number))
    .map((number) => wholeJob(books, user, number));
  return join([{ Diary: toSend('Diary', current) }, ...jobs]);
}

/** People type "10234" for R10234. */
const findJob = ({ books, reception }: Desk, user: string, typed: string): string | undefined => {
  const number = reception.jobNumber(user, typed.trim().toUpperCase());
  return [number, `R${number}`].find((name) => books.has('Removal', name));
};

const oneJob = (desk: Desk, user: string, number: string): Tables | string => {
  const found = findJob(desk, user, number);
  return found ? wholeJob(desk.books, user, found) : `FALSE Job ${number} was not found.`;
};

/** Who names neither a job nor a day wants no more than what became of the rows that he sent. */
export const jobSync: Answer = (desk, { user, fields }) => {
  const number = fields.Rpid || fields.JobNumber;
  if (number) return oneJob(desk, user, number);
  if (fields.DateFrom) return work(desk.books, user, fields.DateFrom, fields.DateTo || fields.DateFrom, fields.Diary);
  return {};
};

/** A job that the device has already: only what changed since. */
export const knownJob = ({ books, reception }: Desk, { user, fields }: Question): Tables =>
  wholeJob(books, user, reception.jobNumber(user, fields.Rpid ?? ''), fields.LastSync);

export const diaryEntry: Answer = ({ books }, { fields }) => {
  const entry = books.find('Diary', fields.Ddid);
  return { Diary: entry && changedSince(fields.LastSync)(entry) ? toSend('Diary', [entry]) : [] };
};

/** A message that was put away stays whose it was: only the sender's own copy has a guid. */
function ownerOf({ chfolder = '', guid, chfrom, chto }: Cells): string | undefined {
  const isPutAway = ['saved', 'deleted', 'trash'].includes(chfolder);
  return chfolder === 'inbox' || (isPutAway && !guid) ? chto : chfrom;
}

/** Who has read or filed a message on one device hears of it on his others. */
export const messages: Answer = ({ books, reception }, { user, fields }) => {
  const isNew = changedSince(fields.LastSync);
  const wantsAll = !fields.LastSync;
  const mine = books.entries('Chat').filter(({ row }) => (reception.senderOf(row.mid) ?? ownerOf(row)) === user);
  const wanted = mine.filter((entry) => (wantsAll ? !entry.gone : isNew(entry)));
  return { Chat: toSend('Chat', wanted) };
};
