import { spinner } from '#core/view/dialogs/spinner';
import { database, type TableName } from '#database/database';
import { parse } from '#database/map/parse';
import { syncTables } from '#database/map/syncTables';
import { latestJobNumber, updateNumbersInRow } from '#database/reading/jobNumbers';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import type { ReferenceRow } from '#session/rows';
import { describeSyncError, FILE_REFUSED_TEXT, REPLY_NOT_FROM_SERVER_TEXT } from '../engine/refusals';
import { formatErrorForLog } from '../run/run';
import { currentSyncID } from '../run/syncID';
import { createSyncResult, needsKeyInReply, parseRefusal, type SyncResult } from '../run/syncResult';
import { findFilesOfNewOwners } from '../sending/dependencies';
import { addItemKey } from '../sending/itemPhoto';
import { groupByServerTable, hasServerKey, withoutLocalColumns } from '../sending/rowsToSend';
import { checkConnection } from '../wire/connection';
import { deviceDetails, userInit } from '../wire/header';
import { hasRows, parseReplyTables, type ReceivedTables } from '../wire/reply';
import { parseReplyStatus } from '../wire/replyStatus';
import { type Login, wrapper } from '../wire/request';
import { send } from '../wire/send';
import { sendOwnersOfFiles, sendPendingChanges, sendRequest } from './sendRequest';

/*
 * Usually, changes are sent through the change log. The functions of this file upload given rows immediately, such as a
 * backup, an e-mail or a whole job.
 */

/** Items of the inventory are under `Inventory`. */
type RowsByTable = Record<string, readonly object[] | undefined>;

/** "A" tells the server to add the row, and "M" to change it. */
function addStatus(table: string, row: object): Record<string, unknown> {
  const { status: statusColumn, pk } = syncTables[table]!;
  const values = row as Record<string, unknown>;
  // For an item of the inventory, any of its keys is enough.
  const keyColumns = table === 'Inventory' ? `${pk},riid,rcid` : pk.split(',')[0]!;
  return { ...row, [statusColumn]: values[statusColumn] || (hasServerKey(values, keyColumns) ? 'M' : 'A') };
}

type RowsWithStatus = [table: string, rows: Record<string, unknown>[]];

const addStatusToAll = (rowsByTable: RowsByTable): RowsWithStatus[] =>
  Object.entries(rowsByTable).flatMap(([table, rows]) =>
    database.canSync(table) && Array.isArray(rows) ? [[table, rows.map((row) => addStatus(table, row))]] : [],
  );

function createRequestXml(rowsToSend: readonly RowsWithStatus[], user: ReferenceRow): string {
  const rowsByTable = Object.fromEntries(rowsToSend.map(([table, rows]) => [table, rows.map(withoutLocalColumns)]));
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
  return parse.create(rowsByTable, header);
}

/** Returns undefined if the server hasn't refused the rows, and an empty text if there is no reason. */
function findRefusalReason(receivedTables: ReceivedTables, sentRows: readonly RowsWithStatus[]): string | undefined {
  // If the server refuses a file, it replies with an empty list of files.
  const serverErrors = receivedTables.Tavu_Error;
  const isFileRefused = receivedTables.File?.length === 0 && sentRows.some(([table]) => table === 'File');
  if (!serverErrors && !isFileRefused) return undefined;
  const errorText = String(serverErrors?.[0]?.Error ?? '');
  return errorText || (isFileRefused ? FILE_REFUSED_TEXT : '');
}

/**
 * The server replies to a new row with the same row and its key. So if new rows were sent, a reply without any rows
 * doesn't come from the server.
 */
function hasExpectedRows(receivedTables: ReceivedTables, sentRows: readonly RowsWithStatus[]): boolean {
  const hasNewRows = ([table, rows]: RowsWithStatus) =>
    rows.some((row) => needsKeyInReply(table, row[syncTables[table]!.status]));
  return hasRows(receivedTables) || !sentRows.some(hasNewRows);
}

/** Only "TRUE" or a list of rows is a success. Anything else may come from the login page of a Wi-Fi. */
function parseReply(text: string, sentRows: readonly RowsWithStatus[]): SyncResult {
  const { keyword } = parseReplyStatus(text);
  if (keyword === 'TRUE') return createSyncResult({ outcome: 'done' });
  if (keyword === 'FALSE') return createSyncResult({ ...parseRefusal(text), outcome: 'refused' });
  // The other keywords are "ERROR" and "LOCKED".
  if (keyword) return createSyncResult({ outcome: 'refused' });
  const receivedTables = parseReplyTables(parse.map, text);
  const refusalReason = receivedTables && findRefusalReason(receivedTables, sentRows);
  if (refusalReason !== undefined) return createSyncResult({ outcome: 'refused', reason: refusalReason });
  const isFromServer = receivedTables && hasExpectedRows(receivedTables, sentRows);
  return createSyncResult(isFromServer ? { outcome: 'done' } : { reason: REPLY_NOT_FROM_SERVER_TEXT });
}

/** Never rejects. `sentRows` are the rows in the XML, which are needed to understand the reply. */
export async function postDirectly(
  xml: string,
  { login, sentRows = [] }: { login?: Login; sentRows?: readonly RowsWithStatus[] } = {},
): Promise<SyncResult> {
  try {
    const reply = await send(xml, wrapper({ process: 'setsync', ...login }));
    return parseReply(reply, sentRows);
  } catch (error) {
    database.logMessage(String(error));
    return createSyncResult({ reason: describeSyncError(error) });
  }
}

/**
 * A new job has a temporary number until it is sent, and the server may have another customer's job under that number.
 */
async function sendNewJobsOf(rowsByTable: RowsByTable): Promise<SyncResult> {
  const allRows = Object.values(rowsByTable).flatMap((rows = []) => rows) as { rpidnumber?: string }[];
  const jobNumbers = new Set(allRows.map(({ rpidnumber: jobNumber }) => latestJobNumber(jobNumber)));
  for (const jobNumber of jobNumbers) {
    const isNewJob = jobNumber && (await removal.isNeverSent(jobNumber));
    if (!isNewJob) continue;
    const result = await sendPendingChanges({ silent: true, userDriven: true, rp: jobNumber });
    if (result.outcome !== 'done') return result;
  }
  return createSyncResult({ outcome: 'done' });
}

const updateJobNumbers = (rowsByTable: RowsByTable): RowsByTable =>
  Object.fromEntries(Object.entries(rowsByTable).map(([table, rows]) => [table, rows?.map(updateNumbersInRow)]));

/**
 * With a `login`, new jobs aren't sent, because `sendNewJobsOf` would look for them in the database of the signed-in
 * user.
 */
async function sendNewJobsThenRows(
  rowsByTable: RowsByTable,
  login: Login | undefined,
  user: ReferenceRow,
): Promise<SyncResult> {
  const jobsResult = login ? createSyncResult({ outcome: 'done' }) : await sendNewJobsOf(rowsByTable);
  if (jobsResult.outcome !== 'done') return jobsResult;
  // Sending the jobs may have given them new numbers.
  const sentRows = addStatusToAll(updateJobNumbers(rowsByTable));
  return postDirectly(createRequestXml(sentRows, user), { login, sentRows });
}

/**
 * By default, the server stores the rows in the name of the signed-in user. For the rows of another user, `login` is
 * needed, and the caller has to leave out rows of new jobs.
 */
export async function sendRows(
  silent: boolean,
  rowsByTable: RowsByTable,
  login?: Login,
  user = current.user,
): Promise<SyncResult> {
  if (!(await checkConnection(silent))) return createSyncResult({ outcome: 'offline' });
  const sendAll = () => sendNewJobsThenRows(rowsByTable, login, user);
  return silent ? sendAll() : spinner.showDuring(sendAll);
}

const formatSuccess = (isSent: boolean): string => (isSent ? 'TRUE' : 'FALSE');

/**
 * Call this before the whole job is uploaded. Otherwise its new rows would also stay in the change log, and be added on
 * the server a second time. Throws an error if sending fails.
 */
async function sendNewRows(silent: boolean, jobNumber: string): Promise<void> {
  // New rows (status "A") of this job (`sfk`), except files.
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

async function readWholeJob(jobNumber: string): Promise<RowsByTable> {
  const readRowsOfJob = (table: TableName, jobColumn = 'rpidnumber') =>
    database.q({ table, conditions: [{ name: jobColumn as never, op: 'key', val: jobNumber }] });
  const [job, contacts, diary, reviewAnswers, items, files, costOptions, costs] = await Promise.all([
    readRowsOfJob('Removal', 'rnumber'),
    readRowsOfJob('Custcon'),
    readRowsOfJob('Diary'),
    readRowsOfJob('Rating'),
    // "-" finds no items. "N" leaves out materials that the app has calculated.
    remcost.get({ rp: jobNumber || '-', type: 'Furniture,Packing', autocreate: 'N' }),
    readRowsOfJob('File'),
    readRowsOfJob('Costsh'),
    readRowsOfJob('Costs'),
  ]);
  return {
    Removal: job,
    Custcon: contacts,
    Diary: diary,
    Rating: reviewAnswers,
    ...groupByServerTable('Remcost', items as never),
    File: files,
    Costsh: costOptions,
    Costs: costs,
  };
}

/** Uploads a whole job, including what hasn't changed. */
export async function sendRemoval(silent: boolean, jobNumber: string): Promise<boolean> {
  try {
    await sendNewRows(silent, jobNumber);
    const rowsByTable = await readWholeJob(jobNumber);
    database.logMessage(jobNumber ? `Sending: ${jobNumber}` : 'Sending...');
    const isSent = (await sendRows(silent, rowsByTable)).outcome === 'done';
    database.logMessage(`Sync request received (${formatSuccess(isSent)})`);
    return isSent;
  } catch (error) {
    database.logMessage(`Sync request failed (${formatErrorForLog(error)})`);
    return false;
  }
}

/** Returns undefined if the file can be sent now, otherwise the result that says why not. */
async function sendOwnerOfFile(fileId: number | string): Promise<SyncResult | undefined> {
  const ownerResult = await sendOwnersOfFiles([fileId]);
  if (ownerResult.outcome !== 'done') return ownerResult;
  const isOwnerMissing = (await findFilesOfNewOwners([fileId])).length > 0;
  return isOwnerMissing ? createSyncResult({ outcome: 'refused', reason: FILE_REFUSED_TEXT }) : undefined;
}

/**
 * Without the updates, the changes of colleagues would be lost, because a file is replaced as a whole when it is sent.
 * Returns the same as `sendOwnerOfFile`.
 */
async function receiveUpdatesOfFile(fileId?: number | string): Promise<SyncResult | undefined> {
  const [storedFile] = await file.getByTid(fileId);
  const isOnServer = !!storedFile && hasServerKey({ ...storedFile }, 'fiid');
  const jobNumber = isOnServer ? storedFile.rpidnumber : '';
  if (!jobNumber) return undefined;
  const result = await sendRequest({ updatesOf: jobNumber, silent: true }, 'alone');
  const hasServerReplied = result.outcome === 'done' || result.outcome === 'refused';
  return hasServerReplied ? undefined : result;
}

/**
 * The file is either stored on this device under the row ID `id`, or given as the only element of `baseData`. The
 * `guid` is the ID of the message or backup to which the file belongs.
 */
export async function sendFileRow(
  id?: number | string,
  guid = '',
  baseData: readonly object[] = [],
): Promise<SyncResult> {
  const failure = (id ? await sendOwnerOfFile(id) : undefined) ?? (await receiveUpdatesOfFile(id));
  if (failure) return failure;
  const [storedFile] = await file.getByTid(id);
  const givenFile = id ? undefined : baseData[0];
  const fileToSend = storedFile ? await addItemKey(storedFile) : givenFile;
  if (!fileToSend) return createSyncResult({ outcome: 'refused', reason: 'This file is not on the device any more.' });
  database.logMessage('Sending File');
  const result = await sendRows(true, { File: [{ ...fileToSend, ...(guid.length === 36 && { guid }) }] });
  database.logMessage(`File Sync request received (${formatSuccess(result.outcome === 'done')})`);
  return result;
}
