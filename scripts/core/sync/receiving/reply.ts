import type { DataMap } from '#database/map/dataMap';
import { canSync, syncTables } from '#database/map/syncTables';
import { breathe } from '#device/breathe';
import { json } from '#libs/json';
import { piecesOf } from '#values/lists';
import { verdictOf } from '../wire/verdict';
import { flag } from './cellKinds';
import { cellReader } from './cells';
import { Figures } from './figures';
import { readContent } from './fileContent';

export type ReceivedRow = Record<string, string | number | null>;

/** What every row of one reply is stamped with. */
export interface Stamps {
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

/** What an office's answer may hold, by its name in small letters. */
const namesIn = ({ tables }: DataMap): ReadonlyMap<string, string> =>
  new Map(
    [...Object.keys(tables), ...Object.keys(syncTables), 'GetFile', 'Report', 'Tavu_Error'].map((name) => [
      name.toLowerCase(),
      name,
    ]),
  );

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
  const column = Object.keys(Remcost?.[0] ?? {}).find((name) => /^rcinvent$/i.test(name)) ?? 'rcinvent';
  const isLine = (row: ReceivedRow) => flag(String(row[column] ?? '').trim()) === 'Y';
  if (!Inventory.length && !Remcost?.some(isLine)) return updates;
  const items = Remcost && { Remcost: Remcost.filter((row) => !isLine(row)) };
  return { ...others, ...items, Reminvent: [...Reminvent, ...Inventory, ...(Remcost ?? []).filter(isLine)] };
}

/** Writes the line ends inside texts as they should have been written, for control characters are dropped. */
function withLineEnds(text: string): string {
  let isInside = false;
  return text.replace(/\\.|["\n]/g, (found) => {
    if (found === '"') isInside = !isInside;
    return found === '\n' && isInside ? '\\n' : found;
  });
}

/** Most replies can be read as they are. */
function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return JSON.parse(json.prepare(withLineEnds(text)));
  }
}

/** A login page or a gateway may answer in JSON too, even in lists, but none that the office sends. */
export function readTables(map: DataMap, text: string): ReceivedTables | undefined {
  // So some services write a record without members.
  if (/^\s*\[\s*\]\s*$/.test(text)) return {};
  if (!text.trimStart().startsWith('{')) return undefined;
  try {
    const value = parsed(text) as object;
    json.clean(value);
    const names = namesIn(map);
    const lists = Object.entries(value).flatMap(([given, rows]): [string, ReceivedRow[], boolean][] => {
      const name = names.get(given.toLowerCase());
      if (name === 'Tavu_Error') return [[name, readErrors(rows), true]];
      if (Array.isArray(rows)) return [[name ?? given, rows.filter(isRow), !!name]];
      // A service that makes its JSON from XML writes a single row without its list.
      return isRow(rows) && name ? [[name, [rows], true]] : [];
    });
    // Without a single row, nothing but the names tells whose answer it is.
    const isFilled = lists.some(([, rows, isOffices]) => isOffices && rows.length);
    const isPlain = lists.length === Object.keys(value).length && lists.every(([, , isOffices]) => isOffices);
    return isFilled || isPlain ? Object.fromEntries(lists) : undefined;
  } catch {
    return undefined;
  }
}

/** Leaves in a row what is a column of its map table, and says when it came. "D" marks a row that the office deleted. */
function rowReader(map: DataMap, name: string, stamps: Stamps, figures: Figures): (row: ReceivedRow) => void {
  const { status, date, time, token } = syncTables[name]!;
  const stamped = { [date]: stamps.date, [time]: stamps.time, [token]: stamps.token };
  const readCells = cellReader(map, name, figures);
  return (row) => {
    readCells(row);
    if (name === 'File') readContent(row);
    // Offices write -1 or 0 for a row that no device has sent.
    if ('tableID' in row && !(Number(row.tableID) > 0)) delete row.tableID;
    Object.assign(row, stamped, { [status]: /^d$/i.test(String(row[status])) ? 'D' : '' });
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
  const figures = new Figures();
  for (const [name, rows] of Object.entries(updates)) {
    if (canSync(name)) rows.forEach(rowReader(map, name, stamps, figures));
  }
  figures.settle();
  const pieces = Object.entries(updates).flatMap(([name, rows]) => inPieces(name, rows));
  return answered(true, pieces);
}
