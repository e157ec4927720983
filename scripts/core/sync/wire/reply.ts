import { checkFields, type DataMap } from '#database/map/dataMap';
import { canSync, syncTables, translateTableName } from '#database/map/syncTables';
import { yieldToScreen } from '#device/timing';
import { json } from '#libs/json';
import { batchesOf } from '#values/lists';
import { createRowCleaner } from './emptyValues';
import { parseReplyStatus } from './replyStatus';

export type ReceivedRow = Record<string, string | number | null>;

/** What every row of one reply is stamped with. */
export interface SyncStamps {
  date: string;
  time: string;
  token: string;
}

/** By the office's names of the tables. */
export type ReceivedTables = Record<string, ReceivedRow[]>;

export interface Reply {
  /** True when it has taken in what was sent; else its refusal, "" when it was not the office that answered. */
  result: true | string;
  /** Rows by the office's name of their table, as texts: thousands at once would hold up whoever receives them. */
  chunks: [name: string, rows: string][];
}

const answered = (result: Reply['result'], pieces: Reply['chunks'] = []): Reply => ({ result, chunks: pieces });

const PIECE = 500;

/** A table without rows is still named. */
const inPieces = (name: string, rows: readonly ReceivedRow[]): Reply['chunks'] =>
  (rows.length ? batchesOf(rows, PIECE) : [[]]).map((piece) => [name, JSON.stringify(piece)]);

export async function readChunks({ chunks }: Reply): Promise<ReceivedTables> {
  const updates = new Map<string, ReceivedRow[]>();
  for (const [name, text] of chunks) {
    const table = updates.get(name) ?? [];
    const rows: ReceivedRow[] = JSON.parse(text);
    for (const row of rows) table.push(row);
    updates.set(name, table);
    if (rows.length === PIECE) await yieldToScreen();
  }
  return Object.fromEntries(updates);
}

/** Most replies can be read as they are. */
function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return JSON.parse(json.prepare(text));
  }
}

/** A login page or a gateway may answer in JSON too, but in none that the office sends: lists of rows under its names of the tables. */
export function readTables({ tables }: DataMap, text: string): ReceivedTables | undefined {
  if (!/^\s*[[{]/.test(text)) return undefined;
  try {
    const value = parsed(text) as ReceivedTables;
    json.clean(value);
    const lists = Object.entries(value);
    const isOffices = (name: string) =>
      canSync(name) || Object.hasOwn(tables, name) || ['GetFile', 'Tavu_Error'].includes(name);
    const isKnown = !lists.length || lists.some(([name]) => isOffices(name));
    return isKnown && lists.every(([, rows]) => Array.isArray(rows)) ? Object.fromEntries(lists) : undefined;
  } catch {
    return undefined;
  }
}

/** Errors are no rows. */
export const hasRows = (tables: ReceivedTables): boolean =>
  Object.entries(tables).some(([name, { length }]) => name !== 'Tavu_Error' && length);

/** Leaves in a row what is a column of its map table, as text, and says when it came. "D" marks a row that the office deleted. */
function readRow(map: DataMap, name: string, row: ReceivedRow, stamps: SyncStamps): Record<string, string> {
  const { status, date, time, token } = syncTables[name]!;
  checkFields(map, row, name);
  for (const [column, cell] of Object.entries(row)) row[column] = String(cell ?? '');
  // An office may name a file without its content, which then stays as it is.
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
 * Tells an answer of the office from everything else that may come in its place: a hotel's login page,
 * an error page, half a message. Whatever is not clearly a yes leaves the changes waiting.
 */
export function readReply(map: DataMap, text: string, stamps: SyncStamps): Reply {
  const { keyword } = parseReplyStatus(text);
  if (keyword === 'TRUE') return answered(true);
  if (keyword === 'FALSE') return answered(text.trim());
  if (keyword === 'ERROR') return answered('FALSE');
  const updates = readTables(map, text);
  if (!updates) return answered('');
  for (const [name, rows] of Object.entries(updates)) {
    if (!canSync(name)) continue;
    const empty = createRowCleaner(name, map.tables[translateTableName(name)]);
    for (const row of rows) empty(readRow(map, name, row, stamps));
  }
  const pieces = Object.entries(updates).flatMap(([name, rows]) => inPieces(name, rows));
  return answered(true, pieces);
}
