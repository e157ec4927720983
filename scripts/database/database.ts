import { localTables } from './columns';
import { checkFields } from './dataMap';
import { del, delm, delq } from './del';
import { getDb, open } from './files';
import { err, handleReturn, logError, logMessage, setLogFunction } from './log';
import { parse } from './parse';
import { select } from './query';
import { getLast, many, q, qc, qp, recordCount, twins } from './read';
import { saveReceived } from './received';
import type { TableName } from './rows';
import { type ChangeSet, save, saveAll } from './save';
import { canSync, hasTable, syncTables, translate } from './syncTables';
import { exportData, importData, openUser } from './transfer';
import { clearSyncTable, removeFromSyncTable, resetSyncCount, updateLastUpdatedInRemovalTable } from './upkeep';
import { deleteData, deleteDb } from './wipe';
import { hold } from './write';

export type { Operator } from './comparisons';
export type { BulkQuery, DeleteId, DeleteOptions } from './del';
export type { Db } from './files';
export type { Column, ConditionList, Expression, Order, QueryCondition, QuerySpec, RowList } from './query';
export type { StatementSpec } from './read';
export type { ReceivedOptions } from './received';
export type { TableName, Tables } from './rows';
export type { ChangeSet, SaveRow, WriteOptions } from './save';
export type { ExportedData } from './transfer';
export type { LogKind } from './upkeep';

/** A set with an empty list for every table. */
const blank = (): Required<ChangeSet> =>
  Object.fromEntries([...localTables().keys()].map((table) => [table, [] as never[]])) as Record<TableName, never[]>;

/**
 * The local database. Every write is one transaction with its entry in the change log; when it rejects,
 * nothing was written. Work that must stay with one user's data passes that database along as `db`.
 */
export const database = {
  open: (): Promise<void> => open().then(resetSyncCount),
  openUser,
  getDb,
  deleteData,
  deleteDb,

  select,
  q,
  qc,
  many,
  qp,
  twins,
  getLast,
  recordCount,

  blank,
  save,
  saveAll,
  saveReceived,
  hold,
  del,
  delq,
  delm,

  syncTables,
  canSync,
  hasTable,
  translate,
  checkFields: <R extends object>(row: R, table: string): R => checkFields(parse.map, row, table),
  resetSyncCount,
  clearSyncTable,
  removeFromSyncTable,
  updateLastUpdatedInRemovalTable,

  exportData,
  importData,

  logMessage,
  logError,
  err,
  handleReturn,
  setLogFunction,
};
