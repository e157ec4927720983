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
import { describeSyncError, FILE_REFUSED_TEXT, NOT_FROM_OFFICE_TEXT } from '../engine/refusals';
import { formatErrorForLog } from '../run/run';
import { currentSyncID } from '../run/syncID';
import { createSyncResult, needsKeyInReply, parseRefusal, type SyncResult } from '../run/syncResult';
import { findFilesOfNewRecords } from '../sending/dependencies';
import { addItemNumber } from '../sending/itemPhoto';
import { groupByWireName, hasKey, withoutLocalColumns } from '../sending/records';
import { checkConnection } from '../wire/connection';
import { deviceDetails, userInit } from '../wire/header';
import { hasRows, readTables } from '../wire/reply';
import { parseReplyStatus } from '../wire/replyStatus';
import { type Login, wrapper } from '../wire/request';
import { send } from '../wire/send';
import { sendPendingChanges, sendRecordsOfFiles, sendRequest } from './sendRequest';

/** Rows by table; inventory lines stand under `Inventory`. */
type SentTables = Record<string, readonly object[] | undefined>;

/** A row keeps its own mark; else one without the office's key is new to it. */
function marked(table: string, row: object): Record<string, unknown> {
  const { status, pk } = syncTables[table]!;
  const cells = row as Record<string, unknown>;
  // An inventory line may have the number of its line, of its item, or of both.
  const key = table === 'Inventory' ? `${pk},riid,rcid` : pk.split(',')[0]!;
  return { ...row, [status]: cells[status] || (hasKey(cells, key) ? 'M' : 'A') };
}

type MarkedRows = [table: string, rows: Record<string, unknown>[]];

const markedRows = (tables: SentTables): MarkedRows[] =>
  Object.entries(tables).flatMap(([table, rows]) =>
    database.canSync(table) && Array.isArray(rows) ? [[table, rows.map((row) => marked(table, row))]] : [],
  );

function messageOf(tables: readonly MarkedRows[], user: CodeRow): string {
  const records = tables.map(([table, rows]) => [table, rows.map(withoutLocalColumns)]);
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
  return parse.create(Object.fromEntries(records), header);
}

/** Only a clear yes is one: a refusal, a list of errors or somebody else's page leaves the rows with the caller. */
function readVerdict(text: string, sent: readonly MarkedRows[] = []): SyncResult {
  const { keyword } = parseReplyStatus(text);
  if (keyword === 'TRUE') return createSyncResult({ outcome: 'done' });
  const reply = readTables(parse.map, text);
  const isRefused = sent.some(([table]) => table === 'File') && reply?.File?.length === 0;
  const isNew = ([table, rows]: MarkedRows) =>
    rows.some((row) => needsKeyInReply(table, row[syncTables[table]!.status]));
  if (reply && !reply.Tavu_Error && !isRefused)
    return createSyncResult(
      hasRows(reply) || !sent.some(isNew) ? { outcome: 'done' } : { reason: NOT_FROM_OFFICE_TEXT },
    );
  const reason = String(reply?.Tavu_Error?.[0]?.Error ?? '') || (isRefused ? FILE_REFUSED_TEXT : '');
  if (keyword === 'FALSE') return createSyncResult({ ...parseRefusal(text), outcome: 'refused' });
  return createSyncResult(reply || keyword ? { outcome: 'refused', reason } : { reason: NOT_FROM_OFFICE_TEXT });
}

/** Posts a message past the change log. What the office makes of it is its answer: it never rejects. */
export async function postDirectly(
  xml: string,
  { login, sent }: { login?: Login; sent?: readonly MarkedRows[] } = {},
): Promise<SyncResult> {
  try {
    return readVerdict(await send(xml, wrapper({ process: 'setsync', ...login })), sent);
  } catch (error) {
    database.logMessage(String(error));
    return createSyncResult({ reason: describeSyncError(error) });
  }
}

/** The jobs of these rows that the office does not have go first: under their first numbers it may know others. */
async function sendJobsOf(tables: SentTables): Promise<SyncResult> {
  const rows = Object.values(tables).flatMap((list = []) => list) as { rpidnumber?: string }[];
  for (const rp of new Set(rows.map(({ rpidnumber }) => latestJobNumber(rpidnumber)))) {
    const answer =
      rp && (await removal.isNeverSent(rp))
        ? await sendPendingChanges({ silent: true, userDriven: true, rp })
        : undefined;
    if (answer && answer.outcome !== 'done') return answer;
  }
  return createSyncResult({ outcome: 'done' });
}

const underPresentNumbers = (tables: SentTables): SentTables =>
  Object.fromEntries(Object.entries(tables).map(([table, rows]) => [table, rows?.map(updateNumbersInRow)]));

/** Sends rows at once, past the change log; with `login` while nobody is signed in, or in the name of another `user`. */
export async function sendRows(
  silent: boolean,
  tables: SentTables,
  login?: Login,
  user = current.user,
): Promise<SyncResult> {
  if (!(await checkConnection(silent))) return createSyncResult({ outcome: 'offline' });
  const sending = async () => {
    const before = login ? createSyncResult({ outcome: 'done' }) : await sendJobsOf(tables);
    if (before.outcome !== 'done') return before;
    const sent = markedRows(underPresentNumbers(tables));
    return postDirectly(messageOf(sent, user), { login, sent });
  };
  return silent ? sending() : spinner.showDuring(sending);
}

const yesOrNo = (isSent: boolean): string => (isSent ? 'TRUE' : 'FALSE');

/**
 * New rows of a job go by way of the change log and get their keys: the log would send them as new once more, and after
 * an edit the office could not tell that it has them.
 */
async function sendNewRows(silent: boolean, rp: string): Promise<void> {
  const waiting = await database.q({
    table: 'Sync',
    fields: ['tableID'],
    conditions: [
      { name: 'sfk', op: 'key', val: rp },
      { name: 'sstatus', op: 'eq', val: 'A' },
      { name: 'stable', op: 'neq', val: 'File' },
    ],
    limit: 1,
  });
  if (!waiting.length) return;
  const { outcome } = await sendPendingChanges({ silent, userDriven: true, rp });
  if (outcome !== 'done') throw new Error('The new rows were not taken.');
}

/** Sends one whole job. */
export async function sendRemoval(silent: boolean, rp: string): Promise<boolean> {
  const read = (table: TableName, column = 'rpidnumber') =>
    database.q({ table, conditions: [{ name: column as never, op: 'key', val: rp }] });
  try {
    await sendNewRows(silent, rp);
    const [Removal, Custcon, Diary, Rating, items, File, Costsh, Costs] = await Promise.all([
      read('Removal', 'rnumber'),
      read('Custcon'),
      read('Diary'),
      read('Rating'),
      remcost.get({ rp: rp || '-', type: 'Furniture,Packing', autocreate: 'N' }),
      read('File'),
      read('Costsh'),
      read('Costs'),
    ]);
    database.logMessage(rp ? `Sending: ${rp}` : 'Sending...');
    const tables = {
      Removal,
      Custcon,
      Diary,
      Rating,
      ...groupByWireName('Remcost', items as never),
      File,
      Costsh,
      Costs,
    };
    const isSent = (await sendRows(silent, tables)).outcome === 'done';
    database.logMessage(`Sync request received (${yesOrNo(isSent)})`);
    return isSent;
  } catch (error) {
    database.logMessage(`Sync request failed (${formatErrorForLog(error)})`);
    return false;
  }
}

/** Sends one file: a stored one by its row id, or a ready row. A guid ties it to a message or a backup. */
export async function sendFileRow(
  id?: number | string,
  guid = '',
  baseData: readonly object[] = [],
): Promise<SyncResult> {
  const before = id ? await sendRecordsOfFiles([id]) : createSyncResult({ outcome: 'done' });
  if (before.outcome !== 'done') return before;
  if (id && (await findFilesOfNewRecords([id])).length)
    return createSyncResult({ outcome: 'refused', reason: FILE_REFUSED_TEXT });
  const [known] = await file.getByTid(id);
  // It goes whole: what colleagues have written on it since goes along.
  const job = known && hasKey({ ...known }, 'fiid') ? known.rpidnumber : '';
  const heard = job ? await sendRequest({ updatesOf: job, silent: true }, 'alone') : before;
  if (heard.outcome !== 'done' && heard.outcome !== 'refused') return heard;
  const [stored] = await file.getByTid(id);
  const row = stored ? await addItemNumber(stored) : id ? undefined : baseData[0];
  if (!row) return createSyncResult({ outcome: 'refused', reason: 'This file is not on the device any more.' });
  database.logMessage('Sending File');
  const answer = await sendRows(true, { File: [{ ...row, ...(guid.length === 36 && { guid }) }] });
  database.logMessage(`File Sync request received (${yesOrNo(answer.outcome === 'done')})`);
  return answer;
}
