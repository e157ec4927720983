import { type BulkQuery, type ChangeSet, database, type SaveOptions, type SaveRow } from '#database/database';
import type { File } from '#database/rows';
import { entryIdInEntryMode } from '#session/current';
import { dates } from '#session/formats/dates';
import { formatItemDate } from '../items/itemDates';
import { latestLineId } from '../items/mergedLines';
import { getUrl, parseUrl } from './dataUrl';
import { createFileName, safeFileName } from './fileNames';
import { fileTable } from './fileTable';

export type { FileDetails, FileSummary } from './fileTable';

type FileRow = SaveRow<'File'>;

/** The file to be made. Its name is always made here. */
export interface FileRequest {
  /** Row id of a file to be written over. */
  tableid?: number | string;
  /** The job number, or an ISO date for a file of no job. */
  rp?: number | string;
  type?: string;
  table?: string;
  ref?: string;
  /** The owner's row id. */
  item?: number | string;
  id?: number | string;
  desc?: string;
  details?: string;
  /** The content: in base64 together with its `encoding`, or as a data URL. */
  b64?: string;
  encoding?: string;
  data?: string;
  date?: string;
  dateiso?: string;
  time?: string;
  payid?: string;
  rcid?: string;
  riid?: string;
  inid?: string;
  raid?: string;
  ddid?: string;
  fiwarning?: string;
}

type Described = 'fitable' | 'fitype' | 'firef' | 'fiitem' | 'fidesc' | 'fidetails' | 'fidata' | 'fiencoding';

/** Others may say the same in the words of the table. */
type GivenRequest = FileRequest & Partial<Pick<File, Described>>;

/** One record asks for files, and for a new one. */
type FileWrapper = ReturnType<typeof fileTable.wrapper> & GivenRequest;

const contentOf = (url: string | undefined): FileRow => {
  const content = url ? parseUrl(url) : false;
  return content ? { fiencoding: content.enc, fidata: content.b64 } : {};
};

/** The camera may have been open for a line that has become a piece meanwhile. */
function itemOf({ item, id, table, fitable = table, fiitem = '' }: GivenRequest): string {
  const named = item || id || fiitem;
  return String(fitable === 'Remcost' ? latestLineId(named) : named);
}

/** A new file, not saved yet. */
function create(request: GivenRequest = {}): FileRow {
  const { tableid, rp, desc, data, payid, rcid, riid, inid, raid, ddid, fiwarning } = request;
  return {
    ...(tableid && { tableID: tableid }),
    rpidnumber: typeof rp === 'number' ? String(Math.round(rp)) : rp,
    fitable: request.table || request.fitable,
    fifilename: createFileName(request),
    fitype: request.type || request.fitype,
    firef: request.ref || request.firef,
    fiitem: itemOf(request),
    fidesc: safeFileName(desc || request.fidesc),
    fidetails: request.details || request.fidetails,
    fidata: request.b64 || request.fidata,
    fiencoding: request.encoding || request.fiencoding,
    fidate: request.date || formatItemDate(),
    fidateiso: request.dateiso || dates.toIso(),
    fitime: request.time || dates.toShortTime(),
    payid,
    rcid,
    riid,
    inid,
    raid,
    ddid,
    fiwarning,
    ...contentOf(data),
  };
}

type ChangedFile = FileRow & {
  /** New content as a data URL. */
  url?: string;
  /** Write just the columns given: nothing is completed. */
  keep?: boolean;
};

/** What a file gets on its way into the table; in diary mode it belongs to the current entry. */
const completed = ({ tableID, fifilename }: FileRow, url?: string): FileRow => ({
  ...(!tableID && { fifilename: fifilename || 'File' }),
  ...contentOf(url),
  ...(entryIdInEntryMode() && { ddid: entryIdInEntryMode() }),
});

/** Answers the file as it was saved, with its row id, ready to be changed and saved again. */
async function save<R extends ChangedFile>(row: R, options?: SaveOptions): Promise<[R & { tableID: number }]> {
  const { url, keep, ...columns } = row;
  const added = keep ? {} : completed(row, url);
  const [tableID] = await fileTable.save({ ...columns, ...added }, options);
  return [Object.assign(row, added, { tableID: Number(tableID), url: undefined, keep: undefined })];
}

/** Prepares the deletes of the files that have the names of the given ones; with true, of all. */
function deleteFiles(changes: true | ChangeSet): BulkQuery {
  if (changes === true) return { statements: [{ sql: 'DELETE FROM File' }] };
  const names = (changes.File ?? []).flatMap(({ fifilename }) => fifilename || []);
  return { statements: names.flatMap((name) => database.delq('File', name, 'fifilename') ?? []) };
}

/** Photos, signatures and reports, whole in their rows. */
export const file = {
  ...fileTable,
  create,
  save,
  safeFileName,
  getUrl,
  // Offered by name; the app itself has no caller.
  wrapper: (given?: FileWrapper): FileWrapper => ({ ...given }),
  parseUrl,
  deleteFiles,
};
