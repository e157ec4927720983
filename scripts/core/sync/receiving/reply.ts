import { checkFields, type DataMap } from '#database/map/dataMap';
import { canSync, syncTables } from '#database/map/syncTables';
import { breathe } from '#device/breathe';
import { json } from '#libs/json';
import { piecesOf } from '#values/lists';
import { verdictOf } from '../wire/verdict';
import { cellReader } from './cells';

export type ReceivedRow = Record<string, string | number | null>;

/** What every row of one reply is stamped with. */
export interface Stamps {
  date: string;
  time: string;
  token: string;
}

/** By the office's names of the tables. */
export type ReceivedTables = Record<string, ReceivedRow[]>;

/** What the office answered. */
export interface Reply {
  /** True when it has taken in what was sent; else its refusal, "" when it was not the office that answered. */
  result: true | string;
  /** Rows by the office's name of their table, as texts: thousands at once would hold up whoever receives them. */
  pieces: [name: string, rows: string][];
}

const answered = (result: Reply['result'], pieces: Reply['pieces'] = []): Reply => ({ result, pieces });

const PIECE = 500;

/** A table without rows is still named. */
const inPieces = (name: string, rows: readonly ReceivedRow[]): Reply['pieces'] =>
  (rows.length ? piecesOf(rows, PIECE) : [[]]).map((piece) => [name, JSON.stringify(piece)]);

export async function readPieces({ pieces }: Reply): Promise<ReceivedTables> {
  const updates = new Map<string, ReceivedRow[]>();
  for (const [name, text] of pieces) {
    const table = updates.get(name) ?? [];
    const rows: ReceivedRow[] = JSON.parse(text);
    for (const row of rows) table.push(row);
    updates.set(name, table);
    if (rows.length === PIECE) await breathe();
  }
  return Object.fromEntries(updates);
}

const isOffices = ({ tables }: DataMap, list: string): boolean =>
  canSync(list) || Object.hasOwn(tables, list) || ['GetFile', 'Report', 'Tavu_Error'].includes(list);

const isRow = (value: unknown): value is ReceivedRow => typeof value === 'object' && value !== null;

/** The office may write its errors as plain texts. */
const readErrors = (value: unknown): ReceivedRow[] =>
  [value].flat().flatMap((error) => (isRow(error) ? [error] : error ? [{ Error: String(error) }] : []));

/**
 * Inventory lines may come under the name by which this device sends them, or among the job's other items, where most of
 * their columns would be strangers.
 */
function partLines(updates: ReceivedTables): ReceivedTables {
  const { Remcost, Reminvent = [], Inventory = [], ...others } = updates;
  const isLine = ({ rcinvent }: ReceivedRow) => rcinvent === 'Y';
  if (!Inventory.length && !Remcost?.some(isLine)) return updates;
  const items = Remcost && { Remcost: Remcost.filter((row) => !isLine(row)) };
  return { ...others, ...items, Reminvent: [...Reminvent, ...Inventory, ...(Remcost ?? []).filter(isLine)] };
}

/** A login page or a gateway may answer in JSON too, even in lists, but none that the office sends. */
export function readTables(map: DataMap, text: string): ReceivedTables | undefined {
  if (!text.trimStart().startsWith('{')) return undefined;
  try {
    const value = JSON.parse(json.prepare(text));
    json.clean(value);
    const lists = Object.entries(value as object).flatMap(([name, rows]): [string, ReceivedRow[]][] => {
      if (name === 'Tavu_Error') return [[name, readErrors(rows)]];
      if (Array.isArray(rows)) return [[name, rows]];
      // A service that makes its JSON from XML writes a single row without its list.
      return isRow(rows) && isOffices(map, name) ? [[name, [rows]]] : [];
    });
    // Without a single row, nothing but the names tells whose answer it is.
    const isFilled = lists.some(([name, rows]) => rows.length && isOffices(map, name));
    const isPlain = lists.length === Object.keys(value).length && lists.every(([name]) => isOffices(map, name));
    return isFilled || isPlain ? Object.fromEntries(lists) : undefined;
  } catch {
    return undefined;
  }
}

/** Leaves in a row what is a column of its map table, and says when it came. "D" marks a row that the office deleted. */
function rowReader(map: DataMap, name: string, stamps: Stamps): (row: ReceivedRow) => void {
  const { status, date, time, token } = syncTables[name]!;
  const news = { [date]: stamps.date, [time]: stamps.time, [token]: stamps.token };
  const readCells = cellReader(map, name);
  return (row) => {
    checkFields(map, row, name);
    // Stored cells are texts, and are compared as such.
    for (const column in row) if (typeof row[column] === 'number') row[column] = String(row[column]);
    readCells(row);
    // An office may name a file without its content.
    if (name === 'File' && !row.fidata) delete row.fidata;
    // Offices write -1 or 0 for a row that no device has sent.
    if ('tableID' in row && !(Number(row.tableID) > 0)) delete row.tableID;
    Object.assign(row, news, { [status]: row[status] === 'D' ? 'D' : '' });
  };
}

/**
 * Tells an answer of the office from everything else that may come in its place: a hotel's login page,
 * an error page, half a message. Whatever is not clearly a yes leaves the changes waiting.
 */
export function readReply(map: DataMap, text: string, stamps: Stamps): Reply {
  const { word } = verdictOf(text);
  if (word === 'TRUE') return answered(true);
  if (word === 'FALSE') return answered(text.trim());
  if (word === 'ERROR') return answered('FALSE');
  const read = readTables(map, text);
  if (!read) return answered('');
  const updates = partLines(read);
  for (const [name, rows] of Object.entries(updates)) {
    if (Object.hasOwn(syncTables, name)) rows.forEach(rowReader(map, name, stamps));
  }
  const pieces = Object.entries(updates).flatMap(([name, rows]) => inPieces(name, rows));
  return answered(true, pieces);
}
