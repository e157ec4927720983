import type { TableIndex } from './dataMap';

/** The columns of a file that lists and badges show. */
export const FILE_SUMMARY_COLUMNS = [
  'rpidnumber',
  'fitable',
  'firef',
  'fiitem',
  'inid',
  'fitype',
  'ddid',
  'fifilename',
  'fidesc',
  'fidetails',
  'fimark',
  'fiencoding',
  'fidate',
  'fidateiso',
] as const;

/**
 * An index with all columns that lists need. In the table itself, some of them are stored after the content of the
 * file. To read them there, the database would have to read every photo.
 */
export const fileIndex: TableIndex = { Id: 'Label', Table: 'File', Fields: FILE_SUMMARY_COLUMNS.join(', ') };
