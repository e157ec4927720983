import { database } from '#database/database';
import { localTables } from '#database/map/columns';
import { canSync, syncTables } from '#database/map/syncTables';
import { recordServerNumber } from '#database/reading/jobNumbers';
import { diaryIdColumns, isTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import type { Statement } from '#device/sql/sql';
import { isTemporaryInvoiceId } from '#records/account/custinvh';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isBlankOrTemporary, rowIdOf } from './keys';
import { SELECT_JSON_VALUES, STATUS_IS_ADDED } from './sqlParts';

/*
 * A job, diary entry or invoice that was created on this device has a temporary number. When the row is sent, the
 * server replies with its final number. Then all rows that refer to the temporary number have to be changed.
 */

/** A number of a job, diary entry or invoice that the server has replaced by another one. */
export interface Renumbering {
  from: string;
  to: string;
}

interface NumberedTable {
  table: string;
  numberColumn: string;
  /**
   * Whether the server may replace this number. For diary entries and invoices, the server only replaces temporary
   * numbers.
   */
  canBeReplaced(number: string): boolean;
}

/** The tables of jobs, diary entries and invoices. Other rows refer to these by their number. */
const numberedTables: readonly NumberedTable[] = [
  { table: 'Removal', numberColumn: 'rnumber', canBeReplaced: Boolean },
  { table: 'Diary', numberColumn: 'ddid', canBeReplaced: isTemporaryDiaryId },
  { table: 'Custinvh', numberColumn: 'ciinv', canBeReplaced: isTemporaryInvoiceId },
];

/** Finds the rows of one table whose number on the server differs from their number on this device. */
async function findRenumberedRowsOfTable(
  { db }: SyncRun,
  { table, numberColumn, canBeReplaced }: NumberedTable,
  acknowledgedRows: readonly ReceivedRow[],
): Promise<Renumbering[]> {
  const serverNumberOf = ({ [numberColumn]: number }: ReceivedRow) =>
    isBlankOrTemporary(number) ? '' : String(number);
  const serverNumbersByRowId = new Map(acknowledgedRows.map((row) => [rowIdOf(row), serverNumberOf(row)]));
  const storedRows = await database.qp<{ id: number; localNumber: string }>({
    query: `SELECT tableID AS id, ${numberColumn} AS localNumber FROM ${table} WHERE tableID IN ${SELECT_JSON_VALUES}`,
    values: [JSON.stringify([...serverNumbersByRowId.keys()])],
    db,
  });
  return storedRows.flatMap(({ id, localNumber }) => {
    const serverNumber = serverNumbersByRowId.get(id);
    const isReplaced = serverNumber && localNumber !== serverNumber && canBeReplaced(localNumber);
    return isReplaced ? { from: localNumber, to: serverNumber } : [];
  });
}

/**
 * Returns the jobs, diary entries and invoices whose number on the server differs from their number on this device.
 * Rows that were created on this device have a temporary number until the server replies. `acknowledgedRows` are the
 * server's replies to the rows that this device has sent.
 */
export async function findRenumberedRows(
  run: SyncRun,
  acknowledgedRows: Record<string, ReceivedRow[]>,
): Promise<Renumbering[]> {
  const renumberings: Renumbering[] = [];
  for (const numberedTable of numberedTables) {
    const rows = acknowledgedRows[numberedTable.table] ?? [];
    renumberings.push(...(await findRenumberedRowsOfTable(run, numberedTable, rows)));
  }
  return renumberings;
}

/**
 * Replaces the temporary ID of a diary entry wherever it is stored, also in deletions that are pending in the change
 * log (`Sync`). Some columns contain several IDs, or the ID as a part of a longer key.
 */
function prepareDiaryRenumbering({ from, to }: Renumbering): Statement[] {
  const columnsWithDiaryId = [...localTables()].flatMap(([table, columns]) =>
    diaryIdColumns.filter((column) => columns.has(column)).map((column) => ({ table, column })),
  );
  return [...columnsWithDiaryId, { table: 'Sync', column: 'sdata' }].map(({ table, column }) => ({
    sql: `UPDATE ${table} SET ${column} = replace(${column}, ?1, ?2) WHERE instr(${column}, ?1)`,
    values: [from, to],
  }));
}

/** Replaces the number of an invoice in its charges, which may have been added while the invoice was being sent. */
const prepareInvoiceRenumbering = ({ from, to }: Renumbering): Statement[] => [
  { sql: 'UPDATE Custinvd SET ciinv = ? WHERE ciinv = ?', values: [to, from] },
];

/**
 * Replaces the number of a job in the descriptions (`fidesc`) and file names of photos that show an address. Their
 * description is the number and the kind of address (`firef`), such as "900001- Origin".
 */
const prepareAddressPhotoRenaming = ({ from, to }: Renumbering, condition: string): Statement => ({
  sql: `UPDATE File SET fidesc = ?2 || substr(fidesc, length(?1) + 1),
      fifilename = replace(fifilename, fidesc, ?2 || substr(fidesc, length(?1) + 1))
    WHERE rpidnumber = ?1 AND fidesc IN (?1 || '- ' || firef, ?1 || ' ' || firef, ?1 || ';' || firef) AND ${condition}`,
  values: [from, to],
});

/**
 * Replaces the number of a job in messages that are in the outbox. The old number is kept as "named", because the text
 * of the message still contains it. The text is changed when the message is sent.
 */
const prepareOutboxRenumbering = ({ from, to }: Renumbering, condition: string): Statement => ({
  sql: `UPDATE Chat SET chhistory = json_set(chhistory, '$.job', ?2,
      '$.named', coalesce(json_extract(chhistory, '$.named'), ?1))
    WHERE iif(json_valid(chhistory), json_extract(chhistory, '$.job'), '') = ?1 AND ${condition}`,
  values: [from, to],
});

const includeAllRows = (): string => 'true';

/**
 * Returns the statements that replace the number of a job, diary entry or invoice in all rows that refer to it, and in
 * the change log. `conditionFor` can limit this to some rows: it takes the name of a table, and returns an SQL
 * condition for its rows. By default, all rows are changed.
 */
export function prepareRenumbering(
  { from, to }: Renumbering,
  conditionFor: (table: string) => string = includeAllRows,
): Statement[] {
  if (isTemporaryDiaryId(from)) return prepareDiaryRenumbering({ from, to });
  if (isTemporaryInvoiceId(from)) return prepareInvoiceRenumbering({ from, to });
  // In most tables, the column `rpidnumber` has the number of the job. Events have it in `enumber`.
  const tablesWithJob = [...localTables()].filter(([, columns]) => columns.has('rpidnumber')).map(([table]) => table);
  return [
    prepareAddressPhotoRenaming({ from, to }, conditionFor('File')),
    prepareOutboxRenumbering({ from, to }, conditionFor('Chat')),
    // The names of files contain the number of their job.
    {
      sql: `UPDATE File SET fifilename = substr(fifilename, 1, instr(fifilename, ?1) - 1) || ?2
        || substr(fifilename, instr(fifilename, ?1) + length(?1)) WHERE rpidnumber = ?1 AND instr(fifilename, ?1) AND ${conditionFor('File')}`,
      values: [from, to],
    },
    ...tablesWithJob.map((table) => ({
      sql: `UPDATE ${table} SET rpidnumber = ? WHERE rpidnumber = ? AND ${conditionFor(table)}`,
      values: [to, from],
    })),
    { sql: 'UPDATE Event SET enumber = ? WHERE enumber = ?', values: [to, from] },
    // In the change log (`Sync`), `sfk` is the job of a change, and `sdata` may contain the row as it was first sent.
    {
      sql: `UPDATE Sync SET sfk = ?1, sdata = iif(json_valid(sdata),
        json_replace(sdata, '$.rpidnumber', ?1, '$.enumber', ?1), sdata) WHERE sfk = ?2 AND ${conditionFor('Sync')}`,
      values: [to, from],
    },
  ];
}

/** The rows that were added on this device and that the server doesn't have yet, as they are in the change log. */
const ADDED_ROWS = `SELECT stable, sid FROM Sync WHERE ${STATUS_IS_ADDED}`;

/**
 * Returns the SQL condition for the rows of a table that belong to a new job of this device. The rows of another
 * customer's job with the same number may be on this device, too. Those rows have a server key, but the rows of the new
 * job don't.
 */
function conditionForNewJob(table: string): string {
  if (table === 'Sync') return `(stable, sid) IN (${ADDED_ROWS})`;
  if (!canSync(table)) return 'true';
  // `rcinvent` is a part of the key, but this device sets it, so new rows have it as well.
  const keyColumns = syncTables[table]!.pk.split(',').filter((column) => column !== 'rcinvent');
  const hasNoKey = keyColumns.map((column) => `${column} IN ('', '0')`).join(' AND ');
  return `((${hasNoKey}) OR ('${table}', CAST(tableID AS TEXT)) IN (${ADDED_ROWS}))`;
}

/**
 * Gives a new job another number, because the server has refused the first number: another customer's job already has
 * the same number. Afterwards, the old number only refers to the other customer's job.
 */
export async function changeJobNumber(from: string, to: string): Promise<void> {
  // `rnum` also has the number of the job. Only for jobs that the office has created, the two may look different.
  const changeNumberOfJob: Statement = {
    sql: `UPDATE Removal SET rnumber = ?1, rnum = ?1 WHERE rnumber = ?2 AND ${conditionForNewJob('Removal')}`,
    values: [to, from],
  };
  const changeReferences = prepareRenumbering({ from, to }, conditionForNewJob);
  // `delm` runs several statements in one transaction. They aren't written into the change log.
  await database.delm({ statements: [changeNumberOfJob, ...changeReferences] });
}

/**
 * Replaces temporary numbers by the numbers that the server has given. An open page may still use a temporary number,
 * so the app remembers which number replaces it. The statements run a second time here, for rows that were saved while
 * the reply was being stored.
 */
export async function applyRenumberings({ db }: SyncRun, renumberings: readonly Renumbering[]): Promise<void> {
  for (const { from, to } of renumberings) if (!isTemporaryInvoiceId(from)) recordServerNumber(from, to);
  await database.delm({ statements: renumberings.flatMap((renumbering) => prepareRenumbering(renumbering)), db });
}
