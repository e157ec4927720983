import { type Column, database } from '#database/database';
import { type FILE_SUMMARY_COLUMNS, fileIndex } from '#database/map/fileIndex';
import type { File } from '#database/rows';
import { bb } from '#session/bb';
import type { FilterValue } from '../base/filter';
import { createRecordModule, type SelectedRow } from '../base/record';
import { safeFileName } from './fileNames';

const frame = createRecordModule('File', {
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
    /** Counts only while a screen works on a diary entry rather than on a job. */
    diaryId: (val) => (bb.get('isDiary') === true ? { name: 'ddid', op: 'eq', val } : undefined),
    ddid: 'ddid',
  },
  dateField: 'fidateiso',
  sort: { order: 'tableID', intSort: 'tableID' },
});

type FileFilter = Parameters<typeof frame.get>[0];

/** Everything about a file but its content, which weighs megabytes. */
const details = [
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

export type FileDetails = SelectedRow<'File', (typeof details)[number]>;

export type FileSummary = Pick<File, 'tableID' | (typeof FILE_SUMMARY_COLUMNS)[number]>;

const labels = (condition: string) => () =>
  database.qp<FileSummary>({
    query: `SELECT tableID, ${fileIndex.Fields} FROM File INDEXED BY File_${fileIndex.Id} WHERE ${condition} ORDER BY +tableID`,
  });

export const fileTable = {
  ...frame,
  /** The rows without their content, for lists. Saved back, they leave the content as it is. */
  getDetails: (filter?: FileFilter): Promise<FileDetails[]> => frame.get(filter, { fields: details }),
  /** All files of the device but drafts, oldest first, without touching their content. */
  readSummaries: labels("fitype IS NOT 'Draft'"),
  /** Papers that were being signed when the app ended. */
  getDrafts: labels("fitype = 'Draft'"),
  getLogos: () => frame.get([{ name: 'fifilename', op: 'sw', val: 'Logo' }]),
  // Offered by name; the app itself has no caller.
  getByEncoding: (type: FilterValue) => frame.get([{ name: 'fiencoding', op: 'key', val: type }]),
  /** A blank item has no files, rather than all there are: their contents would not fit into memory. */
  getByItem: async (item: FilterValue) => (item ? frame.get([{ name: 'fiitem', op: 'co', val: item }]) : []),
};
