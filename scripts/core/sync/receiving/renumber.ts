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
 * A job, diary entry or invoice that was created on this device has a temporary number, such as 900001, -123456789012
 * or ZZZZZR10234. When the row is sent, the server replies with its final number, and the row is stored with it. In all
 * rows that refer to the temporary number, it has to be replaced:
 *
 * | Number of     | Columns with this number                  | Columns that contain it in a longer text          |
 * | ------------- | ----------------------------------------- | ------------------------------------------------- |
 * | a job         | `rpidnumber`, `Event.enumber`, `Sync.sfk` | `fifilename`, `fidesc`, `chhistory`, `Sync.sdata` |
 * | a diary entry | `ddid`, `clcredid`                        | `rcdiary`, `clcompositeid`, `Sync.sdata`          |
 * | an invoice    | `Custinvd.ciinv`                          |                                                   |
 */

export interface Renumbering {
  from: string;
  to: string;
}

interface NumberedTable {
  table: string;
  numberColumn: string;
  canBeReplaced(number: string): boolean;
}

/** The server may replace any number of a job, but only temporary numbers of diary entries and invoices. */
const numberedTables: readonly NumberedTable[] = [
  { table: 'Removal', numberColumn: 'rnumber', canBeReplaced: Boolean },
  { table: 'Diary', numberColumn: 'ddid', canBeReplaced: isTemporaryDiaryId },
  { table: 'Custinvh', numberColumn: 'ciinv', canBeReplaced: isTemporaryInvoiceId },
];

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

/** Call this before the rows are stored, because their numbers are compared with those on this device. */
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

function prepareDiaryRenumbering({ from, to }: Renumbering): Statement[] {
  const columnsWithDiaryId = [...localTables()].flatMap(([table, columns]) =>
    diaryIdColumns.filter((column) => columns.has(column)).map((column) => ({ table, column })),
  );
  // In the change log (`Sync`), `sdata` has the keys of deleted rows.
  return [...columnsWithDiaryId, { table: 'Sync', column: 'sdata' }].map(({ table, column }) => ({
    sql: `UPDATE ${table} SET ${column} = replace(${column}, ?1, ?2) WHERE instr(${column}, ?1)`,
    values: [from, to],
  }));
}

/** Charges that were added while the invoice was being sent still have its temporary number. */
const prepareInvoiceRenumbering = ({ from, to }: Renumbering): Statement[] => [
  { sql: 'UPDATE Custinvd SET ciinv = ? WHERE ciinv = ?', values: [to, from] },
];

/** The description of a photo of an address is the job number and the kind of address, such as "900001- Origin". */
const prepareAddressPhotoRenaming = ({ from, to }: Renumbering, condition: string): Statement => ({
  sql: `UPDATE File SET fidesc = ?2 || substr(fidesc, length(?1) + 1),
      fifilename = replace(fifilename, fidesc, ?2 || substr(fidesc, length(?1) + 1))
    WHERE rpidnumber = ?1 AND fidesc IN (?1 || '- ' || firef, ?1 || ' ' || firef, ?1 || ';' || firef) AND ${condition}`,
  values: [from, to],
});

/**
 * The old number is kept as "named", because the text of the message still contains it. The text is changed when the
 * message is sent.
 */
const prepareOutboxRenumbering = ({ from, to }: Renumbering, condition: string): Statement => ({
  sql: `UPDATE Chat SET chhistory = json_set(chhistory, '$.job', ?2,
      '$.named', coalesce(json_extract(chhistory, '$.named'), ?1))
    WHERE iif(json_valid(chhistory), json_extract(chhistory, '$.job'), '') = ?1 AND ${condition}`,
  values: [from, to],
});

const includeAllRows = (): string => 'true';

/** `conditionFor` returns an SQL condition, so that only some rows of a table get the new number of a job. */
export function prepareRenumbering(
  { from, to }: Renumbering,
  conditionFor: (table: string) => string = includeAllRows,
): Statement[] {
  if (isTemporaryDiaryId(from)) return prepareDiaryRenumbering({ from, to });
  if (isTemporaryInvoiceId(from)) return prepareInvoiceRenumbering({ from, to });
  const tablesWithJob = [...localTables()].filter(([, columns]) => columns.has('rpidnumber')).map(([table]) => table);
  return [
    prepareAddressPhotoRenaming({ from, to }, conditionFor('File')),
    prepareOutboxRenumbering({ from, to }, conditionFor('Chat')),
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
    // `sdata` may contain the row as it was first sent.
    {
      sql: `UPDATE Sync SET sfk = ?1, sdata = iif(json_valid(sdata),
        json_replace(sdata, '$.rpidnumber', ?1, '$.enumber', ?1), sdata) WHERE sfk = ?2 AND ${conditionFor('Sync')}`,
      values: [to, from],
    },
  ];
}

const ADDED_ROWS = `SELECT stable, sid FROM Sync WHERE ${STATUS_IS_ADDED}`;

/**
 * Another customer's job with the same number may be on this device, too. Its rows have a server key, but those of the
 * new job don't.
 */
function conditionForNewJob(table: string): string {
  if (table === 'Sync') return `(stable, sid) IN (${ADDED_ROWS})`;
  if (!canSync(table)) return 'true';
  // `rcinvent` is a part of the key, but this device sets it, so new rows have it as well.
  const keyColumns = syncTables[table]!.pk.split(',').filter((column) => column !== 'rcinvent');
  const hasNoKey = keyColumns.map((column) => `${column} IN ('', '0')`).join(' AND ');
  return `((${hasNoKey}) OR ('${table}', CAST(tableID AS TEXT)) IN (${ADDED_ROWS}))`;
}

/** For a new job whose number another customer's job already has. Afterwards, this number only means the other job. */
export async function changeJobNumber(from: string, to: string): Promise<void> {
  // `rnum` is the same number, but may look different in jobs that the office has created.
  const changeNumberOfJob: Statement = {
    sql: `UPDATE Removal SET rnumber = ?1, rnum = ?1 WHERE rnumber = ?2 AND ${conditionForNewJob('Removal')}`,
    values: [to, from],
  };
  const changeReferences = prepareRenumbering({ from, to }, conditionForNewJob);
  await database.delm({ statements: [changeNumberOfJob, ...changeReferences] });
}

/** The statements run a second time here, for rows that were saved while the reply was being stored. */
export async function applyRenumberings({ db }: SyncRun, renumberings: readonly Renumbering[]): Promise<void> {
  // A page that is open may still use the temporary number of a job or diary entry.
  for (const { from, to } of renumberings) if (!isTemporaryInvoiceId(from)) recordServerNumber(from, to);
  await database.delm({ statements: renumberings.flatMap((renumbering) => prepareRenumbering(renumbering)), db });
}
