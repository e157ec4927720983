import { inPieces } from '#device/breathe';
import type { Statement } from '#device/sql/sql';
import { codes, type Db, isCode, run } from '../files/files';
import { enter } from '../files/order';
import { insert, isEmpty, type Sheet, sheetOf, update, valuesOf } from '../files/sheet';
import { deleteEntries, keepTaken, paramsOf, runAndCount } from './changeLog';
import { type ChangeSet, heardStamp } from './save';
import { reporting, writeAll } from './write';

export interface ReceivedOptions {
  /** Where all rows but codes and languages go; the current database when left out. */
  db?: Db;
  /** Row ids of the change-log rows that this reply has settled: deleted in the same transaction. */
  settled?: readonly number[];
  /** Further statements for the same transaction. */
  also?: readonly Statement[];
  /** The same, before the rows are written. */
  first?: readonly Statement[];
  /** The same for the transaction that stores codes and languages, which lie in a file of their own. */
  codesFirst?: readonly Statement[];
}

/** The columns that wait to be sent, by table and row id; an entry that names none stands for all of them. */
type Pending = ReadonlyMap<string, readonly string[]>;

async function readPending(db: Db, settled: readonly number[]): Promise<Pending> {
  const [result] = await run(db, [
    {
      sql: `SELECT stable || '/' || sid AS changed, group_concat(iif(sstatus = 'A' OR sdata = '', '*', sdata)) AS fields FROM Sync
        WHERE sstatus != 'D' AND tableID NOT IN (SELECT value FROM json_each(?)) GROUP BY stable, sid`,
      values: [JSON.stringify(settled)],
    },
  ]);
  return new Map(result?.rows.map(({ changed, fields }) => [String(changed), String(fields).split(',')]));
}

/**
 * The device's own edits win until they are sent. Keys and sync stamps are the office's to say, and the job too, unless an
 * entry names it: then the row has just been brought there.
 */
function writesOf(sheet: Sheet, pending: Pending): Statement[] {
  const { table } = sheet;
  const office = paramsOf(table)?.ignore ?? [];
  return sheet.rows.flatMap((row) => {
    if (isEmpty(row)) return [];
    if (row.id === undefined) return [insert(sheet, row)];
    const values = valuesOf(sheet, row);
    const edited = pending.get(`${table}/${row.id}`) ?? [];
    for (const column of edited.includes('*') ? [...values.keys()] : edited) {
      if (!office.includes(column) || edited.includes(column)) values.delete(column);
    }
    return values.size ? [update(table, values, row.id)] : [];
  });
}

const PIECE = 500;

/** Thousands of rows are laid out piece by piece: the screen stays free meanwhile. */
async function writesOfAll(set: ChangeSet, pending: Pending, wanted: (table: string) => boolean): Promise<Statement[]> {
  const writes: Statement[][] = [];
  for (const [table, rows = []] of Object.entries(set)) {
    if (wanted(table)) {
      await inPieces<object>(rows, PIECE, (piece) => writes.push(writesOf(sheetOf(table, piece), pending)));
    }
  }
  return writes.flat();
}

/**
 * Stores rows from the office: without change log, and without touching edits that were not sent yet.
 * Whoever has compared the rows with stored ones before must have held the database since.
 */
export async function saveReceived(
  set: ChangeSet,
  { db, settled = [], also = [], first = [], codesFirst = [] }: ReceivedOptions = {},
): Promise<void> {
  const target = await enter(db);
  const pending = await readPending(target, settled);
  const codeWrites = await writesOfAll(set, pending, isCode);
  await writeAll(
    codes,
    [...codesFirst, ...codeWrites].map((write) => ({ write })),
  );
  const rest = await writesOfAll(set, pending, (table) => !isCode(table));
  await reporting(() =>
    runAndCount(target, [keepTaken(settled, heardStamp()), deleteEntries(settled), ...first, ...rest, ...also]),
  );
}
