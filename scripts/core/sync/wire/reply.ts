import { checkFields, type DataMap } from '#database/map/dataMap';
import { canSync, syncTables, translateTableName } from '#database/map/syncTables';
import { yieldToScreen } from '#device/timing';
import { json } from '#libs/json';
import { batchesOf } from '#values/lists';
import { createRowCleaner } from './emptyValues';
import { parseReplyStatus } from './replyStatus';

export type ReceivedRow = Record<string, string | number | null>;

/** Is written into every row of a reply, so that it says when it was received. */
export interface SyncStamps {
  date: string;
  time: string;
  token: string;
}

/** The rows of a reply by table. The tables have the office's names. */
export type ReceivedTables = Record<string, ReceivedRow[]>;

/** A reply as the worker thread returns it. */
export interface ParsedReply {
  /**
   * Is true if the office has stored what was sent. Otherwise it is the text with which the office refused it, or an
   * empty text if the reply doesn't come from the office.
   */
  result: true | string;
  /**
   * The received rows: up to 500 rows of a table in each chunk, as JSON. The page would freeze if it had to copy
   * thousands of objects from the worker thread at once.
   */
  chunks: [table: string, rows: string][];
}

const createReply = (result: ParsedReply['result'], chunks: ParsedReply['chunks'] = []): ParsedReply => ({
  result,
  chunks,
});

const CHUNK_SIZE = 500;

/**
 * Splits the rows of a table into chunks. A table without rows gets an empty chunk, so that it is still in the reply.
 */
const createChunks = (table: string, rows: readonly ReceivedRow[]): ParsedReply['chunks'] =>
  (rows.length ? batchesOf(rows, CHUNK_SIZE) : [[]]).map((chunk) => [table, JSON.stringify(chunk)]);

/** Returns the rows of a reply by table. Between two large chunks, the screen can react to the user. */
export async function parseReplyChunks({ chunks }: ParsedReply): Promise<ReceivedTables> {
  const rowsByTable = new Map<string, ReceivedRow[]>();
  for (const [table, text] of chunks) {
    const tableRows = rowsByTable.get(table) ?? [];
    const chunkRows: ReceivedRow[] = JSON.parse(text);
    for (const row of chunkRows) tableRows.push(row);
    rowsByTable.set(table, tableRows);
    if (chunkRows.length === CHUNK_SIZE) await yieldToScreen();
  }
  return Object.fromEntries(rowsByTable);
}

/** Parses JSON from the office. Some offices send invalid control characters, which are removed if parsing fails. */
function parseOfficeJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return JSON.parse(json.prepare(text));
  }
}

/**
 * Returns the rows that a reply contains, by table. Returns undefined if the reply doesn't come from the office. The
 * login page of a Wi-Fi may reply in JSON, too. But only the office sends lists of rows under the names of its tables.
 */
export function parseReplyTables({ tables }: DataMap, text: string): ReceivedTables | undefined {
  if (!/^\s*[[{]/.test(text)) return undefined;
  try {
    const parsedReply = parseOfficeJson(text) as ReceivedTables;
    json.clean(parsedReply);
    const entries = Object.entries(parsedReply);
    const isOfficeTable = (name: string) =>
      canSync(name) || Object.hasOwn(tables, name) || ['GetFile', 'Tavu_Error'].includes(name);
    const isFromOffice = !entries.length || entries.some(([name]) => isOfficeTable(name));
    return isFromOffice && entries.every(([, rows]) => Array.isArray(rows)) ? Object.fromEntries(entries) : undefined;
  } catch {
    return undefined;
  }
}

/** Whether a reply contains any rows. Error messages, which the office lists like a table, don't count. */
export const hasRows = (tables: ReceivedTables): boolean =>
  Object.entries(tables).some(([table, rows]) => table !== 'Tavu_Error' && rows.length);

/**
 * Prepares a received row for the database, in place: removes what isn't a column of its table, turns all values into
 * texts, and adds when the row was received. The status becomes "D" if the office has deleted the row, otherwise empty.
 */
function normalizeRow(map: DataMap, table: string, row: ReceivedRow, stamps: SyncStamps): Record<string, string> {
  const { status, date, time, token } = syncTables[table]!;
  checkFields(map, row, table);
  for (const [column, value] of Object.entries(row)) row[column] = String(value ?? '');
  // The office may send a file without its content. The device then keeps the content that it has.
  if (!row.fidata) delete row.fidata;
  if (!(Number(row.tableID) > 0)) delete row.tableID;
  Object.assign(row, {
    [status]: row[status] === 'D' ? 'D' : '',
    [date]: stamps.date,
    [time]: stamps.time,
    [token]: stamps.token,
  });
  return row as Record<string, string>;
}

/**
 * Parses a reply to a request of the synchronisation. On a bad network, something else may arrive in place of the
 * office's reply: the login page of a hotel, an error page of a server, or half a reply. Therefore only "TRUE" or a
 * complete list of rows counts as a success. After anything else, the changes that were sent stay pending.
 */
export function parseServerReply(map: DataMap, text: string, stamps: SyncStamps): ParsedReply {
  const { keyword } = parseReplyStatus(text);
  if (keyword === 'TRUE') return createReply(true);
  if (keyword === 'FALSE') return createReply(text.trim());
  if (keyword === 'ERROR') return createReply('FALSE');
  const receivedTables = parseReplyTables(map, text);
  if (!receivedTables) return createReply('');
  for (const [table, rows] of Object.entries(receivedTables)) {
    if (!canSync(table)) continue;
    const cleanRow = createRowCleaner(table, map.tables[translateTableName(table)]);
    for (const row of rows) cleanRow(normalizeRow(map, table, row, stamps));
  }
  const chunks = Object.entries(receivedTables).flatMap(([table, rows]) => createChunks(table, rows));
  return createReply(true, chunks);
}
