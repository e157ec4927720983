import { checkFields, type DataMap } from '#database/map/dataMap';
import { canSync, syncTables, translateTableName } from '#database/map/syncTables';
import { yieldToScreen } from '#device/timing';
import { json } from '#libs/json';
import { batchesOf } from '#values/lists';
import { createRowCleaner } from './emptyValues';
import { parseReplyStatus } from './replyStatus';

export type ReceivedRow = Record<string, string | number | null>;

/**
 * When a reply was received. These values are written into every received row. `token` is the time from which the next
 * request asks for updates.
 */
export interface SyncTimes {
  date: string;
  time: string;
  token: string;
}

/** The received rows by table. The tables have the server's names. */
export type ReceivedTables = Record<string, ReceivedRow[]>;

/** A reply as the worker thread returns it. */
export interface ReplyInChunks {
  /**
   * Is true if the server has stored what was sent. Otherwise it is the text of the server's refusal, or an empty text
   * if the reply doesn't come from the server.
   */
  result: true | string;
  /**
   * The received rows: up to 500 rows of a table in each chunk, as JSON. The page would freeze if it had to copy
   * thousands of objects from the worker thread at once.
   */
  chunks: [table: string, rows: string][];
}

const createAcceptance = (chunks: ReplyInChunks['chunks'] = []): ReplyInChunks => ({ result: true, chunks });
/** `text` is what the server has replied. It begins with "FALSE". */
const createRefusal = (text: string): ReplyInChunks => ({ result: text, chunks: [] });
/** For a reply that doesn't come from the server. */
const createForeignReply = (): ReplyInChunks => ({ result: '', chunks: [] });

const CHUNK_SIZE = 500;

/**
 * Splits the rows of a table into chunks, each with the name of the table and up to 500 rows as JSON. A table without
 * rows gets an empty chunk, so that it isn't lost.
 */
function splitIntoChunks(table: string, rows: readonly ReceivedRow[]): ReplyInChunks['chunks'] {
  const rowChunks = rows.length ? batchesOf(rows, CHUNK_SIZE) : [[]];
  return rowChunks.map((chunk) => [table, JSON.stringify(chunk)]);
}

/**
 * Parses the chunks in which the worker thread returns the received rows, and returns the rows by table. Pauses after
 * each full chunk, so that the screen can react to the user.
 */
export async function parseReplyChunks({ chunks }: ReplyInChunks): Promise<ReceivedTables> {
  const rowsByTable = new Map<string, ReceivedRow[]>();
  for (const [table, rowsAsJson] of chunks) {
    const tableRows = rowsByTable.get(table) ?? [];
    const chunkRows: ReceivedRow[] = JSON.parse(rowsAsJson);
    for (const row of chunkRows) tableRows.push(row);
    rowsByTable.set(table, tableRows);
    if (chunkRows.length === CHUNK_SIZE) await yieldToScreen();
  }
  return Object.fromEntries(rowsByTable);
}

/** Parses JSON from the server. Some servers send invalid control characters, which are removed if parsing fails. */
function parseServerJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return JSON.parse(json.prepare(text));
  }
}

/**
 * Parses a reply in JSON and returns its rows by table. Returns undefined if the reply doesn't come from the server:
 * the login page of a Wi-Fi may reply in JSON, too. A reply of the server is empty or has at least one table that the
 * app knows. `tables` are the tables of the data map.
 */
export function parseReplyTables({ tables }: DataMap, text: string): ReceivedTables | undefined {
  const isJson = /^\s*[[{]/.test(text);
  if (!isJson) return undefined;
  try {
    const receivedTables = parseServerJson(text) as ReceivedTables;
    json.clean(receivedTables); // converts line breaks
    const entries = Object.entries(receivedTables);
    const isServerTable = (name: string) =>
      canSync(name) || Object.hasOwn(tables, name) || ['GetFile', 'Tavu_Error'].includes(name);
    const isFromServer = !entries.length || entries.some(([name]) => isServerTable(name));
    const hasOnlyLists = entries.every(([, rows]) => Array.isArray(rows));
    return isFromServer && hasOnlyLists ? Object.fromEntries(entries) : undefined;
  } catch {
    return undefined;
  }
}

/** Whether a reply contains any rows. Error messages, which the server sends like a table, don't count. */
export const hasRows = (tables: ReceivedTables): boolean =>
  Object.entries(tables).some(([table, rows]) => table !== 'Tavu_Error' && rows.length);

/**
 * Prepares a received row for the database, in place. Removes properties that aren't columns of the table, turns all
 * values into texts, and adds when the row was received. The status becomes "D" if the row was deleted on the server,
 * otherwise empty.
 */
function normalizeRow(map: DataMap, table: string, row: ReceivedRow, syncTimes: SyncTimes): Record<string, string> {
  const { status: statusColumn, date: dateColumn, time: timeColumn, token: tokenColumn } = syncTables[table]!;
  checkFields(map, row, table); // removes the properties that aren't columns
  for (const [column, value] of Object.entries(row)) row[column] = String(value ?? '');
  // The server may send a file without its content. The device then keeps the stored content.
  const { fidata: fileContent, tableID: rowId } = row;
  if (!fileContent) delete row.fidata;
  if (!(Number(rowId) > 0)) delete row.tableID;
  Object.assign(row, {
    [statusColumn]: row[statusColumn] === 'D' ? 'D' : '',
    [dateColumn]: syncTimes.date,
    [timeColumn]: syncTimes.time,
    [tokenColumn]: syncTimes.token,
  });
  return row as Record<string, string>;
}

/**
 * Parses the server's reply to a sync request. On a bad network, something else may arrive instead: the login page of a
 * hotel, an error page or half a reply. So only "TRUE" or a complete list of rows counts as a success. After anything
 * else, the changes that were sent stay pending.
 *
 * The `result` of the returned reply is true, the text of the refusal, or empty if the reply isn't from the server.
 */
export function parseServerReply(map: DataMap, text: string, syncTimes: SyncTimes): ReplyInChunks {
  const { keyword } = parseReplyStatus(text);
  if (keyword === 'TRUE') return createAcceptance();
  if (keyword === 'FALSE') return createRefusal(text.trim());
  if (keyword === 'ERROR') return createRefusal('FALSE'); // like a refusal without a reason
  const receivedTables = parseReplyTables(map, text);
  if (!receivedTables) return createForeignReply();
  for (const [table, rows] of Object.entries(receivedTables)) {
    if (!canSync(table)) continue;
    const cleanRow = createRowCleaner(table, map.tables[translateTableName(table)]);
    for (const row of rows) cleanRow(normalizeRow(map, table, row, syncTimes));
  }
  const chunks = Object.entries(receivedTables).flatMap(([table, rows]) => splitIntoChunks(table, rows));
  return createAcceptance(chunks);
}
