import type { Statement } from '#device/sql/sql';
import { processInBatches } from '#device/timing';
import { waitForDb } from '../files/accessQueue';
import { codesDb, type Db, isCodeTable, runStatements } from '../files/files';
import {
  createRowBatch,
  isBlankRow,
  prepareInsert,
  prepareUpdate,
  type RowBatch,
  valuesByColumn,
} from '../files/rowBatch';
import { prepareAcknowledgedCopy, prepareLogDeletion, runAndCountPending, syncParamsOf } from './changeLog';
import { type ChangeSet, timestampOfLastReply } from './save';
import { runAndLogFailure, writeLogged } from './write';

export interface ReceivedOptions {
  /** Where all rows but codes and languages go; the current database when left out. */
  db?: Db;
  /** Row ids of the change-log rows that this reply has settled: deleted in the same transaction. */
  settledChanges?: readonly number[];
  /** Further statements for the same transaction. */
  extraStatements?: readonly Statement[];
  /** The same, before the rows are written. */
  statementsBefore?: readonly Statement[];
  /** The same for the transaction that stores codes and languages, which lie in a file of their own. */
  codeStatementsBefore?: readonly Statement[];
}

/** The columns that wait to be sent, by table and row id; an entry that names none stands for all of them. */
type Pending = ReadonlyMap<string, readonly string[]>;

async function readPending(db: Db, settled: readonly number[]): Promise<Pending> {
  const [result] = await runStatements(db, [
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
function writesOf(sheet: RowBatch, pending: Pending): Statement[] {
  const { table } = sheet;
  const office = syncParamsOf(table)?.ignore ?? [];
  return sheet.rows.flatMap((row) => {
    if (isBlankRow(row)) return [];
    if (row.id === undefined) return [prepareInsert(sheet, row)];
    const values = valuesByColumn(sheet, row);
    const edited = pending.get(`${table}/${row.id}`) ?? [];
    for (const column of edited.includes('*') ? [...values.keys()] : edited) {
      if (!office.includes(column) || edited.includes(column)) values.delete(column);
    }
    return values.size ? [prepareUpdate(table, values, row.id)] : [];
  });
}

const PIECE = 500;

/** Thousands of rows are laid out piece by piece: the screen stays free meanwhile. */
async function writesOfAll(set: ChangeSet, pending: Pending, wanted: (table: string) => boolean): Promise<Statement[]> {
  const writes: Statement[][] = [];
  for (const [table, rows = []] of Object.entries(set)) {
    if (wanted(table)) {
      await processInBatches<object>(rows, PIECE, (piece) =>
        writes.push(writesOf(createRowBatch(table, piece), pending)),
      );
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
  {
    db,
    settledChanges = [],
    extraStatements = [],
    statementsBefore = [],
    codeStatementsBefore = [],
  }: ReceivedOptions = {},
): Promise<void> {
  const target = await waitForDb(db);
  const pending = await readPending(target, settledChanges);
  const codeWrites = await writesOfAll(set, pending, isCodeTable);
  await writeLogged(
    codesDb,
    [...codeStatementsBefore, ...codeWrites].map((statement) => ({ statement })),
  );
  const rest = await writesOfAll(set, pending, (table) => !isCodeTable(table));
  await runAndLogFailure(() =>
    runAndCountPending(target, [
      prepareAcknowledgedCopy(settledChanges, timestampOfLastReply()),
      prepareLogDeletion(settledChanges),
      ...statementsBefore,
      ...rest,
      ...extraStatements,
    ]),
  );
}
