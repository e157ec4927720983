import { syncTables } from '#database/map/syncTables';
import type { Cells } from '../company/table';

/** What the tables hold, in the order in which a visitor looks for it. */
export const tableWords: Record<string, string> = {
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

/** Columns that say what a row is about: the names of a table's own columns are nowhere else. */
export const telling = [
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

export const titleOf = (row: Cells): string => row[telling.find((column) => row[column]) ?? ''] ?? '';

export const jobOf = (table: string, row: Cells): string => row[syncTables[table]?.fk ?? 'rnumber'] ?? '';
