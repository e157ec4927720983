import type { MapIndex } from './dataMap';

/** What lists and badges need of a file. */
export const FILE_LABEL = [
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
export const fileIndex: MapIndex = { Id: 'Label', Table: 'File', Fields: FILE_LABEL.join(', ') };
