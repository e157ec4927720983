import type { TableIndex } from './dataMap';

/** What lists of photos, signatures and documents need. The content of the files is left out, because it is large. */
export const FILE_SUMMARY_COLUMNS = [
  'rpidnumber', // the number of the job, or a day
  'fitable', // the table with the row to which the file belongs, such as an item
  'firef', // the name or code of this row
  'fiitem', // the row ID of this row
  'inid', // the code of the vehicle, object or furniture that the file is about
  'fitype', // "Photo", "Signature", "Report" and so on
  'ddid', // the diary entry
  'fifilename',
  'fidesc',
  'fidetails', // further details that the user can enter
  'fimark', // the fingerprint of a signed document
  'fiencoding', // the type of the content, such as "image/jpeg"
  'fidate', // the day on which the file was created
  'fidateiso',
] as const;

/**
 * In the table itself, some of these columns are stored after the content of the file. To read them there, the database
 * would have to read every photo.
 */
export const fileIndex: TableIndex = { Id: 'Label', Table: 'File', Fields: FILE_SUMMARY_COLUMNS.join(', ') };
