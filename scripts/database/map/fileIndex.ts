import type { TableIndex } from './dataMap';

/** What lists and badges need of a file. */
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

/** In the table some of these columns lie behind the content: to reach them, every photo would be read. */
export const fileIndex: TableIndex = { Id: 'Label', Table: 'File', Fields: FILE_SUMMARY_COLUMNS.join(', ') };
