import { syncTables } from '#database/map/syncTables';
import type { OfficeRow } from '../company/createRows';

/** In the order of the website: the most interesting tables come first. */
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

/** The columns that describe a row best. Each table has other ones. */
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

export const rowTitleOf = (row: OfficeRow): string => row[descriptiveColumns.find((column) => row[column]) ?? ''] ?? '';

export const jobNumberOf = (table: string, row: OfficeRow): string => row[syncTables[table]?.fk ?? 'rnumber'] ?? '';
