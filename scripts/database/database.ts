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

/** Returns a set of rows to save, with an empty list for every table. */
const blank = (): Required<ChangeSet> =>
  Object.fromEntries([...localTables().keys()].map((table) => [table, [] as never[]])) as Record<TableName, never[]>;

/**
 * The local database, in which the app stores all data. Every write is recorded in the change log in the same
 * transaction, so that it is sent to the office later. If a write rejects, nothing was stored. Another user may sign in
 * while work is running, so such work gets the user's database at its start with `getDb`, and passes it on as `db`.
 */
export const database = {
  open: (): Promise<void> => open().then(resetSyncCount),
  openUser,
  userNames,
  getDb,
  deleteData,
  q,
  queryMany,
  qp,
  findLocalIds,
  getLast,
  recordCount,

  blank,
  save,
  saveAll,
  saveReceived,
  lockWritesWhile,
  del,
  delq,
  delm,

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
