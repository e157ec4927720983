import { syncTables } from '#database/map/syncTables';
import type { OfficeRow } from '../company/createRows';

/** The titles of the tables on the office's website, the most interesting ones first. */
export const tableTitles: Record<string, string> = {
  Removal: 'Jobs',
  Diary: 'Diary and news',
  Reminvent: 'Inventory',
  Remcost: 'Materials, hours, vehicles',
  Custcon: 'Addresses and people',
  Waybill: 'Waybills',
  Rating: 'Answers to questions',
  Claimentity: 'Checks by visit',
  File: 'Photos and files',
  Chat: 'Messages',
  Event: 'Events',
  Custinvh: 'Accounts',
  Custinvd: 'Charges and payments',
  Costsh: 'Quotes',
  Costs: 'Lines of quotes',
  Code: 'Settings, menus, lists',
  Language: 'Translations',
};

/** The columns that describe a row best, of all tables. Each table has other names for its columns. */
export const descriptiveColumns = [
  'rname',
  'rlast',
  'rcdesc',
  'dddesc',
  'ccname',
  'cctype',
  'wdesc',
  'racode',
  'fidesc',
  'fifilename',
  'chsubject',
  'chmessage',
  'ebrief',
  'cihname',
  'ciddesc',
  'chdesc',
  'costsdesc',
  'cdesc',
  'ccode',
  'l1',
];

/** Returns a short description of a row, such as the name of an item. */
export const rowTitleOf = (row: OfficeRow): string => row[descriptiveColumns.find((column) => row[column]) ?? ''] ?? '';

/** Returns the number of the job to which a row belongs. A job has it in `rnumber`. */
export const jobNumberOf = (table: string, row: OfficeRow): string => row[syncTables[table]?.fk ?? 'rnumber'] ?? '';
