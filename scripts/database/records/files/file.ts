import { type BulkQuery, type ChangeSet, database, type SaveOptions, type SaveRow } from '#database/database';
import type { StoredFile } from '#database/rows';
import { diaryIdForNewFiles } from '#session/current';
import { dates } from '#session/formats/dates';
import { formatItemDate } from '../items/itemDates';
import { latestLineId } from '../items/mergedLines';
import { getUrl, parseUrl } from './dataUrl';
import { createFileName, safeFileName } from './fileNames';
import { fileTable } from './fileTable';

export type { FileDetails, FileSummary } from './fileTable';

type FileRow = SaveRow<'File'>;

/** Describes a new file. Its name is always generated. */
export interface FileRequest {
  /** The row ID of an existing file that is replaced. */
  tableid?: number | string;
  /** The job number, or an ISO date if the file doesn't belong to a job. */
  rp?: number | string;
  type?: string;
  /** The table with the row to which the file belongs. */
  table?: string;
  ref?: string;
  /** The row ID of this row. It may have either name. */
  item?: number | string;
  id?: number | string;
  desc?: string;
  details?: string;
  /** The content, either in base64 together with its `encoding`, or as a data URL in `data`. */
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

type ColumnInRequest = 'fitable' | 'fitype' | 'firef' | 'fiitem' | 'fidesc' | 'fidetails' | 'fidata' | 'fiencoding';

/** Instead of the names above, a request can also use the names of the columns. */
type AnyFileRequest = FileRequest & Partial<Pick<StoredFile, ColumnInRequest>>;

/** The options of `file.get` and `file.create`, which callers may put into one object. */
type FileWrapper = ReturnType<typeof fileTable.wrapper> & AnyFileRequest;

/** Returns the columns with the content of a data URL, such as "data:image/jpeg;base64,AAAA". */
const contentOf = (url: string | undefined): FileRow => {
  const content = url ? parseUrl(url) : false;
  return content ? { fiencoding: content.enc, fidata: content.b64 } : {};
};

/**
 * Returns the row ID of the item, question or other row to which a new file belongs. If the row was merged into another
 * item while the camera was open, returns the ID of that item.
 */
function ownerIdOf({ item, id, table, fitable = table, fiitem = '' }: AnyFileRequest): string {
  const ownerId = item || id || fiitem;
  return String(fitable === 'Remcost' ? latestLineId(ownerId) : ownerId);
}

/**
 * Returns the row for a new file, such as a photo, a signature or a PDF. The caller can still change the row, and has
 * to save it. A request may use the short names, such as `type`, or the names of the columns, such as `fitype`.
 */
function create(request: AnyFileRequest = {}): FileRow {
  const { tableid: replacedRowId, rp: jobNumber, data: dataUrl } = request;
  return {
    ...(replacedRowId && { tableID: replacedRowId }),
    rpidnumber: typeof jobNumber === 'number' ? String(Math.round(jobNumber)) : jobNumber,
    fitable: request.table || request.fitable,
    fifilename: createFileName(request),
    fitype: request.type || request.fitype,
    firef: request.ref || request.firef,
    fiitem: ownerIdOf(request),
    fidesc: safeFileName(request.desc || request.fidesc),
    fidetails: request.details || request.fidetails,
    fidata: request.b64 || request.fidata,
    fiencoding: request.encoding || request.fiencoding,
    fidate: request.date || formatItemDate(),
    fidateiso: request.dateiso || dates.toIso(),
    fitime: request.time || dates.toShortTime(),
    // The server's keys of the rows to which the file belongs.
    payid: request.payid, // the employee
    rcid: request.rcid, // the line of the job
    riid: request.riid, // the inventory item
    inid: request.inid, // the vehicle, warehouse object or piece of furniture
    raid: request.raid, // the answer in a review
    ddid: request.ddid, // the diary entry
    fiwarning: request.fiwarning,
    ...contentOf(dataUrl),
  };
}

type ChangedFile = FileRow & {
  /** The new content as a data URL. */
  url?: string;
  /** If true, only the given columns are stored, and nothing is added to them. */
  keep?: boolean;
};

/**
 * Returns the columns that are added to a file before it is saved: a name, the content of its data URL, and the current
 * diary entry if the page is about an entry instead of a whole job.
 */
const createAddedColumns = ({ tableID, fifilename: fileName }: FileRow, url?: string): FileRow => ({
  ...(!tableID && { fifilename: fileName || 'File' }),
  ...contentOf(url),
  ...(diaryIdForNewFiles() && { ddid: diaryIdForNewFiles() }),
});

/** Saves a file. Returns the same row with its row ID, so that it can be changed and saved again. */
async function save<R extends ChangedFile>(row: R, options?: SaveOptions): Promise<[R & { tableID: number }]> {
  const { url, keep, ...columns } = row;
  const addedColumns = keep ? {} : createAddedColumns(row, url);
  const [tableID] = await fileTable.save({ ...columns, ...addedColumns }, options);
  return [Object.assign(row, addedColumns, { tableID: Number(tableID), url: undefined, keep: undefined })];
}

/** Prepares the deletion of the files with the same names as the given ones. With `true`, all files are deleted. */
function deleteFiles(changes: true | ChangeSet): BulkQuery {
  if (changes === true) return { statements: [{ sql: 'DELETE FROM File' }] };
  const fileNames = (changes.File ?? []).flatMap(({ fifilename }) => fifilename || []);
  return { statements: fileNames.flatMap((fileName) => database.delq('File', fileName, 'fifilename') ?? []) };
}

/** Photos, signatures and reports. The content of a file is stored in its row. */
export const file = {
  ...fileTable,
  create,
  save,
  safeFileName,
  getUrl,
  // Public API. The app itself doesn't use these.
  wrapper: (options?: FileWrapper): FileWrapper => ({ ...options }),
  parseUrl,
  deleteFiles,
};
