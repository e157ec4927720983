import { checkFields, type DataMap } from '#database/map/dataMap';
import { canSync, syncTables, translateTableName } from '#database/map/syncTables';
import { yieldToScreen } from '#device/timing';
import { json } from '#libs/json';
import { batchesOf } from '#values/lists';
import { createRowCleaner } from './emptyValues';
import { parseReplyStatus } from './replyStatus';

export type ReceivedRow = Record<string, string | number | null>;

/**
 * These values are written into every received row. `token` is the time from which the next request asks for updates.
 */
export interface SyncTimes {
  date: string;
  time: string;
  token: string;
}

/** The tables have the server's names. */
export type ReceivedTables = Record<string, ReceivedRow[]>;

export interface ReplyInChunks {
  /**
   * Is true if the server has stored what was sent. Otherwise it is the text of the server's refusal, or an empty text
   * if the reply doesn't come from the server.
   */
  result: true | string;
  /**
   * Up to 500 rows of a table in each chunk, as JSON. The page would freeze if it had to copy thousands of objects from
   * the worker thread at once.
   */
  chunks: [table: string, rows: string][];
}

const createAcceptance = (chunks: ReplyInChunks['chunks'] = []): ReplyInChunks => ({ result: true, chunks });
/** The text begins with "FALSE". */
const createRefusal = (text: string): ReplyInChunks => ({ result: text, chunks: [] });
const createForeignReply = (): ReplyInChunks => ({ result: '', chunks: [] });

const CHUNK_SIZE = 500;

/** A table without rows gets an empty chunk, so that it isn't lost. */
function splitIntoChunks(table: string, rows: readonly ReceivedRow[]): ReplyInChunks['chunks'] {
  const rowChunks = rows.length ? batchesOf(rows, CHUNK_SIZE) : [[]];
  return rowChunks.map((chunk) => [table, JSON.stringify(chunk)]);
}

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

/** Some servers send control characters, which aren't valid in JSON. */
function parseServerJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return JSON.parse(json.prepare(text));
  }
}

/**
 * Returns undefined if the reply doesn't come from the server: the login page of a Wi-Fi may reply in JSON, too. A
 * reply of the server is empty or has at least one table that the app knows.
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

/** Error messages, which the server sends like a table, don't count. */
export const hasRows = (tables: ReceivedTables): boolean =>
  Object.entries(tables).some(([table, rows]) => table !== 'Tavu_Error' && rows.length);

/** Changes the row in place. */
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
 * On a bad network, the login page of a hotel, an error page or half a reply may arrive. So only "TRUE" or a complete
 * list of rows counts as a success. After anything else, the changes that were sent stay pending.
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
