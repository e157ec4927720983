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

/** Rows by table. Items of the inventory are under `Inventory`. */
type RowsByTable = Record<string, readonly object[] | undefined>;

/**
 * Adds to a row whether the server should add it (status "A") or change it ("M"). A row that already has a status keeps
 * it. Otherwise, a row without a key of the server is new.
 */
function addStatus(table: string, row: object): Record<string, unknown> {
  const { status: statusColumn, pk } = syncTables[table]!;
  const values = row as Record<string, unknown>;
  // For an item of the inventory, any of its keys is enough.
  const keyColumns = table === 'Inventory' ? `${pk},riid,rcid` : pk.split(',')[0]!;
  return { ...row, [statusColumn]: values[statusColumn] || (hasServerKey(values, keyColumns) ? 'M' : 'A') };
}

/** The name of a table, and rows that say what the server should do with them ("A" for add or "M" for modify). */
type RowsWithStatus = [table: string, rows: Record<string, unknown>[]];

/** Adds the status to all rows. Tables that the server doesn't have are left out. */
const addStatusToAll = (rowsByTable: RowsByTable): RowsWithStatus[] =>
  Object.entries(rowsByTable).flatMap(([table, rows]) =>
    database.canSync(table) && Array.isArray(rows) ? [[table, rows.map((row) => addStatus(table, row))]] : [],
  );

/** Returns the XML of a request that uploads these rows. The server stores them in the name of the given user. */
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

/**
 * Returns why the server has refused the rows that were sent, or undefined if it hasn't refused them. The reason is an
 * empty text if the server has given none.
 */
function findRefusalReason(receivedTables: ReceivedTables, sentRows: readonly RowsWithStatus[]): string | undefined {
  // The server reports an error as a row of the table `Tavu_Error`. If the server refuses a file, it replies with an
  // empty list of files.
  const serverErrors = receivedTables.Tavu_Error;
  const isFileRefused = receivedTables.File?.length === 0 && sentRows.some(([table]) => table === 'File');
  if (!serverErrors && !isFileRefused) return undefined;
  const errorText = String(serverErrors?.[0]?.Error ?? '');
  return errorText || (isFileRefused ? FILE_REFUSED_TEXT : '');
}

/**
 * Whether a reply has the rows that the server must return. The server replies to a new row with the same row and its
 * key. So if new rows were sent, a reply without any rows doesn't come from the server.
 */
function hasExpectedRows(receivedTables: ReceivedTables, sentRows: readonly RowsWithStatus[]): boolean {
  const hasNewRows = ([table, rows]: RowsWithStatus) =>
    rows.some((row) => needsKeyInReply(table, row[syncTables[table]!.status]));
  return hasRows(receivedTables) || !sentRows.some(hasNewRows);
}

/**
 * Returns whether the server has stored the rows that were sent, judging by its reply. Only "TRUE" or a list of rows is
 * a success. Anything else may come from the login page of a Wi-Fi.
 */
function parseReply(text: string, sentRows: readonly RowsWithStatus[]): SyncResult {
  const { keyword } = parseReplyStatus(text);
  if (keyword === 'TRUE') return createSyncResult({ outcome: 'done' });
  if (keyword === 'FALSE') return createSyncResult({ ...parseRefusal(text), outcome: 'refused' });
  // The other keywords, "ERROR" and "LOCKED", count as refusals without a reason.
  if (keyword) return createSyncResult({ outcome: 'refused' });
  const receivedTables = parseReplyTables(parse.map, text);
  const refusalReason = receivedTables && findRefusalReason(receivedTables, sentRows);
  if (refusalReason !== undefined) return createSyncResult({ outcome: 'refused', reason: refusalReason });
  const isFromServer = receivedTables && hasExpectedRows(receivedTables, sentRows);
  return createSyncResult(isFromServer ? { outcome: 'done' } : { reason: REPLY_NOT_FROM_SERVER_TEXT });
}

/**
 * Posts XML to the server immediately, instead of sending it through the change log. `sentRows` are the rows in the
 * XML, which are needed to understand the reply. Never rejects: after an error, the result has the reason.
 */
export async function postDirectly(
  xml: string,
  { login, sentRows = [] }: { login?: Login; sentRows?: readonly RowsWithStatus[] } = {},
): Promise<SyncResult> {
  try {
    // `wrapper` adds the company and the default values to the request. "setsync" means that it uploads data.
    const reply = await send(xml, wrapper({ process: 'setsync', ...login }));
    return parseReply(reply, sentRows);
  } catch (error) {
    database.logMessage(String(error));
    return createSyncResult({ reason: describeSyncError(error) });
  }
}

/**
 * Sends the jobs to which these rows belong, if the server doesn't have them yet. A new job has a temporary number
 * until it is sent, and the server may have another customer's job under that number.
 */
async function sendNewJobsOf(rowsByTable: RowsByTable): Promise<SyncResult> {
  const allRows = Object.values(rowsByTable).flatMap((rows = []) => rows) as { rpidnumber?: string }[];
  const jobNumbers = new Set(allRows.map(({ rpidnumber: jobNumber }) => latestJobNumber(jobNumber)));
  // `removal` has the functions for jobs. `rp` limits a request to the changes of one job.
  for (const jobNumber of jobNumbers) {
    const isNewJob = jobNumber && (await removal.isNeverSent(jobNumber));
    if (!isNewJob) continue;
    const result = await sendPendingChanges({ silent: true, userDriven: true, rp: jobNumber });
    if (result.outcome !== 'done') return result;
  }
  return createSyncResult({ outcome: 'done' });
}

/** Replaces temporary job numbers in the rows by the numbers that the server has given in the meantime. */
const updateJobNumbers = (rowsByTable: RowsByTable): RowsByTable =>
  Object.fromEntries(Object.entries(rowsByTable).map(([table, rows]) => [table, rows?.map(updateNumbersInRow)]));

/**
 * Sends rows, and before them the new jobs to which they belong. Otherwise the server could add the rows to another
 * customer's job with the same number. With a `login`, new jobs aren't sent, because the rows belong to a user who
 * isn't signed in, and `sendNewJobsOf` would look for their jobs in the database of the signed-in user. The caller has
 * to leave out rows of new jobs.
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
 * Uploads rows immediately, instead of sending them through the change log. With `silent`, the user doesn't see a busy
 * indicator. By default, the server stores the rows in the name of the signed-in user. For the rows of another user,
 * `login` is needed.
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
 * Sends the pending changes of a job if it has rows that were never sent. With the reply, the new rows get their keys.
 * Call this before the whole job is uploaded. Otherwise its new rows would also stay in the change log, and be added on
 * the server a second time. Throws an error if sending fails.
 */
async function sendNewRows(silent: boolean, jobNumber: string): Promise<void> {
  // `Sync` is the change log. Each entry has the job, the status ("A" for a new row) and the table of a changed row.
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

/** Reads everything that belongs to a job: its contacts, diary, reviews, items, files and costs. */
async function readWholeJob(jobNumber: string): Promise<RowsByTable> {
  // In most tables, the column `rpidnumber` has the number of the job.
  const readRowsOfJob = (table: TableName, jobColumn = 'rpidnumber') =>
    database.q({ table, conditions: [{ name: jobColumn as never, op: 'key', val: jobNumber }] });
  const [job, contacts, diary, reviewAnswers, items, files, costOptions, costs] = await Promise.all([
    readRowsOfJob('Removal', 'rnumber'),
    readRowsOfJob('Custcon'),
    readRowsOfJob('Diary'),
    readRowsOfJob('Rating'),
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

/**
 * Uploads a whole job (a row of the table `Removal`) to the server, including what hasn't changed. Returns whether the
 * server has stored it.
 */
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

/**
 * Sends the new job, appointment or item to which a file belongs, because the server must have it before the file.
 * Returns undefined if the file can be sent now, otherwise the result that says why not.
 */
async function sendOwnerOfFile(fileId: number | string): Promise<SyncResult | undefined> {
  const ownerResult = await sendOwnersOfFiles([fileId]);
  if (ownerResult.outcome !== 'done') return ownerResult;
  const isOwnerMissing = (await findFilesOfNewOwners([fileId])).length > 0;
  return isOwnerMissing ? createSyncResult({ outcome: 'refused', reason: FILE_REFUSED_TEXT }) : undefined;
}

/**
 * Receives what colleagues have changed in a file that the server already has. Otherwise, their changes would be lost,
 * because a file is replaced as a whole when it is sent. Returns undefined if the file can be sent now, otherwise the
 * result that says why not.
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
 * Uploads one file immediately. The file is either stored on this device under the row ID `id`, or given as the only
 * element of `baseData`. The `guid` is the ID of the message or backup to which the file belongs.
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
