import { checkFields } from './map/dataMap';
import { parse } from './map/parse';
import { translateTableName } from './map/syncTables';
import { select } from './reading/query';
import { exportData } from './transfer/transfer';
import { deleteDb } from './transfer/wipe';
import { resetSyncCount } from './writing/upkeep';

/** The app doesn't use these functions yet. Keep them and their names. */
export const externalApi = {
  deleteDb,
  select,
  translate: translateTableName,
  checkFields: <R extends object>(row: R, table: string): R => checkFields(parse.map, row, table),
  resetSyncCount,
  exportData,
};
