import { externalApi } from './database.external';
import { lockWritesWhile } from './files/accessQueue';
import { getDb, open, userNames } from './files/files';
import { err, logError, logMessage, setLogFunction } from './log';
import { localTables } from './map/columns';
import { canSync, hasTable, syncTables } from './map/syncTables';
import { findLocalIds, getLast, q, qp, queryMany, recordCount } from './reading/read';
import type { TableName } from './rows';
import { exportInBatches, importData, openUser } from './transfer/transfer';
import { deleteData } from './transfer/wipe';
import { del, delm, delq } from './writing/del';
import { saveReceived } from './writing/received';
import { type ChangeSet, save, saveAll } from './writing/save';
import {
  clearSyncTable,
  countPendingChanges,
  removeFromSyncTable,
  resetSyncCount,
  updateLastUpdatedInRemovalTable,
} from './writing/upkeep';

export type { Db } from './files/files';
export type { Operator } from './reading/comparisons';
export type { Column, ConditionList, Expression, Order, QueryCondition, QuerySpec, RowList } from './reading/query';
export type { StatementSpec } from './reading/read';
export type { TableName, Tables } from './rows';
export type { ExportedData } from './transfer/transfer';
export type { BulkQuery, DeleteId, DeleteOptions } from './writing/del';
export type { ReceivedOptions } from './writing/received';
export type { ChangeSet, SaveOptions, SaveRow, WriteOptions } from './writing/save';
export type { ChangeGroup } from './writing/upkeep';

function blank(): Required<ChangeSet> {
  const tables = [...localTables().keys()];
  return Object.fromEntries(tables.map((table) => [table, [] as never[]])) as Record<TableName, never[]>;
}

/**
 * `save` and `saveAll` add the changes to the change log, so that they are sent to the server later. So does `del` for
 * a single row.
 *
 * Another user may sign in while work is running. So such work gets the user's database at its start with `getDb`, and
 * passes it on as `db`.
 */
export const database = {
  open: (): Promise<void> => open().then(resetSyncCount),
  openUser,
  userNames,
  getDb,
  deleteData,

  q, // reads rows by conditions
  queryMany, // runs several such queries at once
  qp, // runs an SQL query
  findLocalIds,
  getLast,
  recordCount,

  blank, // an empty list of rows for each table
  save,
  saveAll,
  saveReceived,
  lockWritesWhile,
  del,
  delq, // prepares the statement that deletes rows, for `delm`
  delm, // runs SQL statements without adding their changes to the change log

  syncTables,
  canSync,
  hasTable,
  countPendingChanges,
  clearSyncTable,
  removeFromSyncTable,
  updateLastUpdatedInRemovalTable,

  exportInBatches,
  importData,

  logMessage,
  logError,
  err,
  setLogFunction,

  ...externalApi,
};
