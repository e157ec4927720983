import { spinner } from '#core/view/dialogs/spinner';
import { database, type TableName } from '#database/database';
import { parse } from '#database/map/parse';
import { syncTables } from '#database/map/syncTables';
import { latestJobNumber, updateNumbersInRow } from '#database/reading/jobNumbers';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import type { CodeRow } from '#session/rows';
import { describeSyncError, FILE_REFUSED_TEXT, FOREIGN_REPLY_TEXT } from '../engine/refusals';
import { formatErrorForLog } from '../run/run';
import { currentSyncID } from '../run/syncID';
import { createSyncResult, needsKeyInReply, parseRefusal, type SyncResult } from '../run/syncResult';
import { findFilesOfNewRecords } from '../sending/dependencies';
import { addItemKey } from '../sending/itemPhoto';
import { groupByServerTable, hasServerKey, withoutLocalColumns } from '../sending/records';
import { checkConnection } from '../wire/connection';
import { deviceDetails, userInit } from '../wire/header';
import { hasRows, parseReplyTables } from '../wire/reply';
import { parseReplyStatus } from '../wire/replyStatus';
import { type Login, wrapper } from '../wire/request';
import { send } from '../wire/send';
import { sendPendingChanges, sendRecordsOfFiles, sendRequest } from './sendRequest';

/*
 * Most changes are sent by way of the change log. The functions of this file send given rows at once instead, such as a
 * backup, an e-mail or a whole job.
 */

/** Rows by table. Items of the inventory are under `Inventory`. */
type RowsByTable = Record<string, readonly object[] | undefined>;

/**
 * Adds to a row whether the office should add it (status "A") or change it ("M"). A row that already has a status keeps
 * it. Otherwise, a row without a key of the office is new.
 */
function addStatus(table: string, row: object): Record<string, unknown> {
  const { status, pk } = syncTables[table]!;
  const values = row as Record<string, unknown>;
  // For an item of the inventory, any of its keys is enough.
  const keyColumns = table === 'Inventory' ? `${pk},riid,rcid` : pk.split(',')[0]!;
  return { ...row, [status]: values[status] || (hasServerKey(values, keyColumns) ? 'M' : 'A') };
}

type RowsWithStatus = [table: string, rows: Record<string, unknown>[]];

const addStatusToAll = (rowsByTable: RowsByTable): RowsWithStatus[] =>
  Object.entries(rowsByTable).flatMap(([table, rows]) =>
    database.canSync(table) && Array.isArray(rows) ? [[table, rows.map((row) => addStatus(table, row))]] : [],
  );

/** Returns the XML of a request that sends these rows in the name of the user. */
function createRequestXml(tables: readonly RowsWithStatus[], user: CodeRow): string {
  const sentTables = tables.map(([table, rows]) => [table, rows.map(withoutLocalColumns)]);
  const { connectType, version, platform } = deviceDetails();
  const header = {
    User: user.payid,
    userInit: userInit(user.ccode),
    syncID: currentSyncID(),
    userDriven: 'Yes',
    connectType,
    version,
    platform,
  };
  return parse.create(Object.fromEntries(sentTables), header);
}

/**
 * Returns whether the office has stored the rows that were sent, judging by its reply. Only "TRUE" or a list of rows is
 * a success. Anything else may come from the login page of a Wi-Fi.
 */
function parseReply(text: string, sentTables: readonly RowsWithStatus[] = []): SyncResult {
  const { keyword } = parseReplyStatus(text);
  if (keyword === 'TRUE') return createSyncResult({ outcome: 'done' });
  if (keyword === 'FALSE') return createSyncResult({ ...parseRefusal(text), outcome: 'refused' });
  const receivedTables = parseReplyTables(parse.map, text);
  if (!receivedTables) return createSyncResult(keyword ? { outcome: 'refused' } : { reason: FOREIGN_REPLY_TEXT });

  // The office replies with an empty list of files if it refuses a file.
  const isFileRefused = sentTables.some(([table]) => table === 'File') && receivedTables.File?.length === 0;
  if (receivedTables.Tavu_Error || isFileRefused) {
    const officeError = String(receivedTables.Tavu_Error?.[0]?.Error ?? '');
    return createSyncResult({ outcome: 'refused', reason: officeError || (isFileRefused ? FILE_REFUSED_TEXT : '') });
  }

  // The office replies to a new row with its key. If there is no row at all, the reply isn't the office's.
  const hasNewRows = ([table, rows]: RowsWithStatus) =>
    rows.some((row) => needsKeyInReply(table, row[syncTables[table]!.status]));
  const isFromOffice = hasRows(receivedTables) || !sentTables.some(hasNewRows);
  return createSyncResult(isFromOffice ? { outcome: 'done' } : { reason: FOREIGN_REPLY_TEXT });
}

/**
 * Posts XML to the office at once, without the change log. `sentTables` are the rows in it. Never rejects: the result
 * says what has gone wrong.
 */
export async function postDirectly(
  xml: string,
  { login, sent: sentTables }: { login?: Login; sent?: readonly RowsWithStatus[] } = {},
): Promise<SyncResult> {
  try {
    return parseReply(await send(xml, wrapper({ process: 'setsync', ...login })), sentTables);
  } catch (error) {
    database.logMessage(String(error));
    return createSyncResult({ reason: describeSyncError(error) });
  }
}

/**
 * Sends the jobs of these rows first, if the office doesn't have them yet. Until then, they have temporary numbers,
 * under which the office may know other jobs.
 */
async function sendNewJobsOf(rowsByTable: RowsByTable): Promise<SyncResult> {
  const allRows = Object.values(rowsByTable).flatMap((rows = []) => rows) as { rpidnumber?: string }[];
  const jobNumbers = new Set(allRows.map(({ rpidnumber }) => latestJobNumber(rpidnumber)));
  for (const jobNumber of jobNumbers) {
    const isNewJob = jobNumber && (await removal.isNeverSent(jobNumber));
    const result = isNewJob ? await sendPendingChanges({ silent: true, userDriven: true, rp: jobNumber }) : undefined;
    if (result && result.outcome !== 'done') return result;
  }
  return createSyncResult({ outcome: 'done' });
}

const updateJobNumbers = (rowsByTable: RowsByTable): RowsByTable =>
  Object.fromEntries(Object.entries(rowsByTable).map(([table, rows]) => [table, rows?.map(updateNumbersInRow)]));

/**
 * Sends rows to the office at once, without the change log. `login` is needed while nobody is signed in. `user` is
 * given to send the rows in the name of another user.
 */
export async function sendRows(
  silent: boolean,
  rowsByTable: RowsByTable,
  login?: Login,
  user = current.user,
): Promise<SyncResult> {
  if (!(await checkConnection(silent))) return createSyncResult({ outcome: 'offline' });
  const sendAfterJobs = async () => {
    const jobsResult = login ? createSyncResult({ outcome: 'done' }) : await sendNewJobsOf(rowsByTable);
    if (jobsResult.outcome !== 'done') return jobsResult;
    // Sending the jobs may have given them new numbers.
    const sentTables = addStatusToAll(updateJobNumbers(rowsByTable));
    return postDirectly(createRequestXml(sentTables, user), { login, sent: sentTables });
  };
  return silent ? sendAfterJobs() : spinner.showDuring(sendAfterJobs);
}

const formatSuccess = (isSent: boolean): string => (isSent ? 'TRUE' : 'FALSE');

/**
 * Sends the new rows of a job by way of the change log, so that they get their keys. If they were sent without it, they
 * would stay in the log and be added at the office a second time.
 */
async function sendNewRows(silent: boolean, jobNumber: string): Promise<void> {
  const newRows = await database.q({
    table: 'Sync',
    fields: ['tableID'],
    conditions: [
      { name: 'sfk', op: 'key', val: jobNumber },
      { name: 'sstatus', op: 'eq', val: 'A' },
      { name: 'stable', op: 'neq', val: 'File' },
    ],
    limit: 1,
  });
  if (!newRows.length) return;
  const { outcome } = await sendPendingChanges({ silent, userDriven: true, rp: jobNumber });
  if (outcome !== 'done') throw new Error('The new rows were not taken.');
}

/** Sends a whole job to the office, also what hasn't changed: its contacts, diary, reviews, items, files and costs. */
export async function sendRemoval(silent: boolean, jobNumber: string): Promise<boolean> {
  const readRowsOfJob = (table: TableName, jobColumn = 'rpidnumber') =>
    database.q({ table, conditions: [{ name: jobColumn as never, op: 'key', val: jobNumber }] });
  try {
    await sendNewRows(silent, jobNumber);
    const [Removal, Custcon, Diary, Rating, items, File, Costsh, Costs] = await Promise.all([
      readRowsOfJob('Removal', 'rnumber'),
      readRowsOfJob('Custcon'),
      readRowsOfJob('Diary'),
      readRowsOfJob('Rating'),
      remcost.get({ rp: jobNumber || '-', type: 'Furniture,Packing', autocreate: 'N' }),
      readRowsOfJob('File'),
      readRowsOfJob('Costsh'),
      readRowsOfJob('Costs'),
    ]);
    database.logMessage(jobNumber ? `Sending: ${jobNumber}` : 'Sending...');
    const rowsByTable = {
      Removal,
      Custcon,
      Diary,
      Rating,
      ...groupByServerTable('Remcost', items as never),
      File,
      Costsh,
      Costs,
    };
    const isSent = (await sendRows(silent, rowsByTable)).outcome === 'done';
    database.logMessage(`Sync request received (${formatSuccess(isSent)})`);
    return isSent;
  } catch (error) {
    database.logMessage(`Sync request failed (${formatErrorForLog(error)})`);
    return false;
  }
}

/**
 * Sends one file to the office. It is either stored on this device under the row ID `id`, or given as the only element
 * of `newFile`. The `guid` is that of the message or backup to which the file belongs.
 */
export async function sendFileRow(
  id?: number | string,
  guid = '',
  newFile: readonly object[] = [],
): Promise<SyncResult> {
  // The job or item to which the file belongs must be at the office first.
  const ownerResult = id ? await sendRecordsOfFiles([id]) : createSyncResult({ outcome: 'done' });
  if (ownerResult.outcome !== 'done') return ownerResult;
  if (id && (await findFilesOfNewRecords([id])).length)
    return createSyncResult({ outcome: 'refused', reason: FILE_REFUSED_TEXT });

  // A file that the office already has is replaced as a whole. So first receive what colleagues have changed in it.
  const [fileBefore] = await file.getByTid(id);
  const jobToUpdate = fileBefore && hasServerKey({ ...fileBefore }, 'fiid') ? fileBefore.rpidnumber : '';
  const updatesResult = jobToUpdate
    ? await sendRequest({ updatesOf: jobToUpdate, silent: true }, 'alone')
    : ownerResult;
  if (updatesResult.outcome !== 'done' && updatesResult.outcome !== 'refused') return updatesResult;

  const [storedFile] = await file.getByTid(id);
  const givenFile = id ? undefined : newFile[0];
  const fileToSend = storedFile ? await addItemKey(storedFile) : givenFile;
  if (!fileToSend) return createSyncResult({ outcome: 'refused', reason: 'This file is not on the device any more.' });
  database.logMessage('Sending File');
  const result = await sendRows(true, { File: [{ ...fileToSend, ...(guid.length === 36 && { guid }) }] });
  database.logMessage(`File Sync request received (${formatSuccess(result.outcome === 'done')})`);
  return result;
}
