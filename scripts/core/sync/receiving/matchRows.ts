import { database, type TableName } from '#database/database';
import { columnsOf } from '#database/map/columns';
import { isUserEntered } from '#database/map/enteredColumns';
import { syncTables } from '#database/map/syncTables';
import { isTemporaryInvoiceId } from '#records/account/custinvh';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isSameValue, keyColumn, keyGroupColumn, localTable, OfficeKeyMap, officeKeyOf } from './keys';

/*
 * A received row is known by its row id, by the office's key or by the mark that this device gave it. What it says names it
 * only where nothing else does, and nothing can be lost by that: a double can be deleted by hand, two customers that were
 * merged can't be parted.
 */

/** The row ids of the stored rows that have the keys of these. */
export async function readStoredRowIds(
  { db }: SyncRun,
  name: string,
  rows: readonly ReceivedRow[],
): Promise<OfficeKeyMap<number>> {
  const copies = new OfficeKeyMap<number>(name);
  const val = rows.flatMap((row) => (!row.tableID && officeKeyOf(name, row)) || []);
  if (!val.length) return copies;
  const stored = await database.q({
    table: localTable(name) as TableName,
    fields: ['tableID', keyColumn(name), keyGroupColumn(name) ?? []].flat() as never,
    conditions: [{ name: keyColumn(name) as never, op: 'in', val }],
    order: 'tableID',
    db,
  });
  for (const row of stored) copies.add(row as never, row.tableID);
  return copies;
}

/** What the log still knows of rows that were deleted here, and are not on their way to the office yet. */
async function readDeleted({ db }: SyncRun, name: string, sent: readonly number[]): Promise<ReceivedRow[]> {
  const entries = await database.qp<{ sid: string; sdata: string }>({
    query: `SELECT sid, sdata FROM Sync
      WHERE stable = ? AND sstatus = 'D' AND tableID NOT IN (SELECT value FROM json_each(?))`,
    values: [localTable(name), JSON.stringify(sent)],
    db,
  });
  return entries.map(({ sid, sdata }) => ({ ...JSON.parse(sdata || '{}'), tableID: sid }));
}

interface Unanswered {
  mark: unknown;
  tableID: number;
  /** Its entry in the change log; none when the office has answered no more than "TRUE". */
  entry: number | null;
}

/**
 * The device's own rows that have no key yet, by their marks. A mark that two of them bear names neither. Many a row has
 * no key of this kind, so they are looked up by the mark: the "+" keeps the key's index out of it.
 */
async function readUnanswered(
  { db }: SyncRun,
  name: string,
  marks: readonly unknown[],
): Promise<Map<unknown, Unanswered>> {
  const { clientIdColumn } = syncTables[name]!;
  if (!marks.length) return new Map();
  const rows = await database.qp<Unanswered>({
    query: `SELECT ${clientIdColumn} AS mark, own.tableID AS tableID, entry.tableID AS entry FROM ${localTable(name)} AS own
      LEFT JOIN Sync AS entry ON entry.stable = ? AND entry.sid = own.tableID AND entry.sstatus = 'A'
      WHERE +${keyColumn(name)} IN ('', '0') AND ${clientIdColumn} IN (SELECT value FROM json_each(?))
      GROUP BY ${clientIdColumn} HAVING count(DISTINCT own.tableID) = 1`,
    values: [localTable(name), JSON.stringify(marks)],
    db,
  });
  return new Map(rows.map((row) => [row.mark, row]));
}

/** These have no mark. The questions of a review have none either, but several of them may well say the same. */
const isKnownByWords = (name: string): boolean =>
  ['File', 'Diary', 'Custcon', 'Costs', 'Custinvd', 'Custinvh'].includes(name);

type Nameless = ReceivedRow & { tableID: number };

/** The device's own rows without a key that the office has taken, saying no more than "TRUE". */
async function readNameless({ db }: SyncRun, name: string, strangers: readonly ReceivedRow[]): Promise<Nameless[]> {
  // Pictures are large, and say nothing that their name doesn't.
  const columns = [...columnsOf(name).values()].filter((column) => column !== 'fidata');
  const rows = await database.qp<Nameless>({
    query: `SELECT tableID, ${columns} FROM ${name} WHERE rpidnumber IN (SELECT value FROM json_each(?))
      AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ? AND sstatus = 'A')`,
    values: [JSON.stringify([...new Set(strangers.map(({ rpidnumber }) => String(rpidnumber ?? '')))]), name],
    db,
  });
  return rows.filter((row) => !officeKeyOf(name, row) || isTemporaryInvoiceId(officeKeyOf(name, row)));
}

/** The name of a file ends in the moment at which it was made. */
function saysTheSame(name: string, row: ReceivedRow, own: Nameless, mayBeFilled = false): boolean {
  if (name === 'File') return row.fifilename === own.fifilename && /\d{17}$/.test(String(own.fifilename));
  const isFilled = (column: string) => mayBeFilled && !own[column];
  const isEqual = (column: string) =>
    !isUserEntered(name, column) || isSameValue(row[column], own[column]) || isFilled(column);
  return isSameValue(row.rpidnumber, own.rpidnumber) && [...columnsOf(name).values()].every(isEqual);
}

/** The office may have set the price of a charge, and booked what was paid. One that says just the same comes first. */
function twinOf(name: string, row: ReceivedRow, nameless: readonly Nameless[]): Nameless | undefined {
  const mayBeFilled = ['Costs', 'Custinvd', 'Custinvh'].includes(name);
  return (
    nameless.find((own) => saysTheSame(name, row, own)) ??
    nameless.find((own) => mayBeFilled && saysTheSame(name, row, own, true))
  );
}

/**
 * The office may have rows of this device whose answer was lost, or was no more than "TRUE". They come back as news,
 * and so do rows that were deleted here meanwhile. Each gets its row id again, and then counts as an answer: nothing
 * that was deleted returns. Answers the entries of the change log that this settles.
 */
export async function matchUnknownRows(
  run: SyncRun,
  name: string,
  strangers: readonly ReceivedRow[],
  sent: readonly number[],
): Promise<number[]> {
  if (!strangers.length) return [];
  const { clientIdColumn = '' } = syncTables[name]!;
  const marks = strangers.flatMap((row) => row[clientIdColumn] || []);
  const unanswered = await readUnanswered(run, name, marks);
  const nameless = isKnownByWords(name) ? await readNameless(run, name, strangers) : [];
  const deletedByKey = new OfficeKeyMap<ReceivedRow>(name);
  const deletedByMark = new Map<unknown, ReceivedRow>();
  for (const row of await readDeleted(run, name, sent)) {
    deletedByKey.add(row, row);
    if (row[clientIdColumn] && !officeKeyOf(name, row)) deletedByMark.set(row[clientIdColumn], row);
  }
  return strangers.flatMap((row) => {
    const deleted = deletedByKey.find(row);
    const own = deleted ? undefined : unanswered.get(row[clientIdColumn]);
    if (own) unanswered.delete(own.mark);
    const twin = deleted ? undefined : twinOf(name, row, nameless);
    if (twin) nameless.splice(nameless.indexOf(twin), 1);
    row.tableID = (deleted ?? own ?? twin ?? deletedByMark.get(row[clientIdColumn]))?.tableID ?? null;
    return own?.entry ?? [];
  });
}
