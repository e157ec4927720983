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

/** Returns an object for `saveAll`, with an empty list of rows for every table. */
function blank(): Required<ChangeSet> {
  const tables = [...localTables().keys()];
  return Object.fromEntries(tables.map((table) => [table, [] as never[]])) as Record<TableName, never[]>;
}

/**
 * The local database, in which the app stores all data. Every write is recorded in the change log in the same
 * transaction, so that it is sent to the server later. If a write rejects, nothing was stored. Another user may sign in
 * while work is running, so such work gets the user's database at its start with `getDb`, and passes it on as `db`.
 */
export const database = {
  open: (): Promise<void> => open().then(resetSyncCount),
  openUser, // opens the database of a user and makes it the current one
  userNames, // returns the users who have a database on this device
  getDb, // returns the current database, or that of a user
  deleteData, // deletes all rows of the current user's database

  q, // returns the rows that fulfil some conditions
  queryMany, // runs several such queries at once
  qp, // runs an SQL query
  findLocalIds, // returns row IDs by the server's keys
  getLast, // returns the newest row of a table
  recordCount, // returns the number of rows in a table

  blank,
  save, // inserts or updates rows of one table
  saveAll, // does the same for several tables in one transaction
  saveReceived, // stores rows that the server has sent, without adding them to the change log
  lockWritesWhile, // makes all other writes wait
  del, // deletes rows
  delq, // returns the statement that deletes rows, for `delm`
  delm, // runs several SQL statements in one transaction, without adding them to the change log

  syncTables, // describes the tables that are synchronised
  canSync,
  hasTable,
  countPendingChanges,
  clearSyncTable,
  removeFromSyncTable,
  updateLastUpdatedInRemovalTable,

  exportInBatches, // reads a whole database for a backup
  importData, // restores a backup

  logMessage,
  logError,
  err, // returns a function that logs an error, for the end of a promise
  setLogFunction,

  ...externalApi, // functions that the app itself doesn't use
};
