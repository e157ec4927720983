import { type Column, database } from '#database/database';
import { type FILE_SUMMARY_COLUMNS, fileIndex } from '#database/map/fileIndex';
import type { StoredFile } from '#database/rows';
import { bb } from '#session/bb';
import type { FilterValue } from '../base/filter';
import { createRecordModule, type SelectedRow } from '../base/record';
import { safeFileName } from './fileNames';

/** Names are stored without characters such as "/", so the searched names are converted in the same way. */
const fileRecords = createRecordModule('File', {
  label: 'File',
  key: 'fiid',
  filter: {
    type: 'fitype',
    item: 'fiitem',
    inid: 'inid',
    riid: 'riid',
    ref: 'firef',
    desc: (desc) => ({ name: 'fidesc', op: 'eq', val: safeFileName(desc) }),
    filename: (name) => ({ name: 'fifilename', op: 'eq', val: safeFileName(name) }),
    filenamestart: (name) => ({ name: 'fifilename', op: 'sw', val: safeFileName(name) }),
    filenamelike: (name) => ({ name: 'fifilename', op: 'co', val: safeFileName(name) }),
    table: 'fitable',
    encoding: 'fiencoding',
    data: 'fidata',
    /** The diary entry. This key is ignored while the user works on a whole job (`isDiary` isn't set). */
    diaryId: (entryId) => (bb.get('isDiary') === true ? { name: 'ddid', op: 'eq', val: entryId } : undefined),
    ddid: 'ddid',
  },
  dateField: 'fidateiso',
  sort: { order: 'tableID', intSort: 'tableID' },
});

type FileFilter = Parameters<typeof fileRecords.get>[0];

/** The content of a file may have several megabytes. */
const columnsWithoutContent = [
  'tableID',
  'fiid',
  'rpidnumber',
  'fiitem',
  'fimref',
  'inid',
  'riid',
  'raid',
  'rcid',
  'ddid',
  'firef',
  'fitable',
  'fifilename',
  'fiencoding',
  'fitype',
  'fidesc',
  'fidate',
  'fidateiso',
  'fitime',
  'payid',
  'guid',
  'fidetails',
  'fimark',
  'fiwarning',
  'fisyncstatus',
  'fisyncdate',
  'fisynctime',
  'fisynctoken',
  'lastupdated',
] as const satisfies Column<'File'>[];

export type FileDetails = SelectedRow<'File', (typeof columnsWithoutContent)[number]>;

export type FileSummary = Pick<StoredFile, 'tableID' | (typeof FILE_SUMMARY_COLUMNS)[number]>;

/**
 * Reads from an index of the table, because reading the table itself would also load each photo. The "+" before
 * `tableID` keeps SQLite from reading the table in this order instead.
 */
const createSummaryReader = (condition: string) => () =>
  database.qp<FileSummary>({
    query: `SELECT tableID, ${fileIndex.Fields} FROM File INDEXED BY File_${fileIndex.Id} WHERE ${condition} ORDER BY +tableID`,
  });

export const fileTable = {
  ...fileRecords,
  /** Reads files without their content. If such a row is saved, the stored content stays. */
  getDetails: (filter?: FileFilter): Promise<FileDetails[]> =>
    fileRecords.get(filter, { fields: columnsWithoutContent }),
  /** Reads all files but drafts, the oldest first. */
  readSummaries: createSummaryReader("fitype IS NOT 'Draft'"),
  /** Reads the documents that were being signed when the app was closed. */
  getDrafts: createSummaryReader("fitype = 'Draft'"),
  getLogos: () => fileRecords.get([{ name: 'fifilename', op: 'sw', val: 'Logo' }]),
  // The app doesn't use these functions yet. Keep them and their names.
  getByEncoding: (type: FilterValue) => fileRecords.get([{ name: 'fiencoding', op: 'key', val: type }]),
  /** Returns no files for an empty ID. Otherwise all files would be read, and their contents don't fit into memory. */
  getByItem: async (itemId: FilterValue) =>
    itemId ? fileRecords.get([{ name: 'fiitem', op: 'co', val: itemId }]) : [],
};
