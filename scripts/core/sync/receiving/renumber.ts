import { database } from '#database/database';
import { localTables } from '#database/map/columns';
import { canSync, syncTables } from '#database/map/syncTables';
import { renumberJob } from '#database/reading/jobNumbers';
import { entryIdColumns, isTemporaryEntryId } from '#database/reading/temporaryEntryIds';
import type { Statement } from '#device/sql/sql';
import { isTemporaryInvoiceId } from '#records/account/custinvh';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isBlankKey } from './keys';

export interface Renumbering {
  from: string;
  to: string;
}

/** What other rows hang on, and which of its keys are the office's to replace. */
const heads: readonly [table: string, key: string, isOwn: (key: string) => boolean][] = [
  ['Removal', 'rnumber', Boolean],
  ['Diary', 'ddid', isTemporaryEntryId],
  ['Custinvh', 'ciinv', isTemporaryInvoiceId],
];

/** The jobs, entries of the diary and invoices among the answers to which the office gave another key than they had here. */
export async function findRenumberedRows(
  { db }: SyncRun,
  answers: Record<string, ReceivedRow[]>,
): Promise<Renumbering[]> {
  const renumbered: Renumbering[] = [];
  for (const [table, key, isOwn] of heads) {
    const keys = new Map(
      answers[table]?.map((row) => [Number(row.tableID), isBlankKey(row[key]) ? '' : String(row[key])]),
    );
    const query = `SELECT tableID, ${key} AS own FROM ${table} WHERE tableID IN (SELECT value FROM json_each(?))`;
    const values = [JSON.stringify([...keys.keys()])];
    for (const { tableID, own: from } of await database.qp<{ tableID: number; own: string }>({ query, values, db })) {
      const to = keys.get(tableID);
      if (to && from !== to && isOwn(from)) renumbered.push({ from, to });
    }
  }
  return renumbered;
}

/** What hangs on an entry of the diary names its key now; so does what waits to be sent. */
function moveEntry({ from, to }: Renumbering): Statement[] {
  const named = [...localTables()].flatMap(([table, columns]) =>
    entryIdColumns.filter((column) => columns.has(column)).map((column) => ({ table, column })),
  );
  return [...named, { table: 'Sync', column: 'sdata' }].map(({ table, column }) => ({
    sql: `UPDATE ${table} SET ${column} = replace(${column}, ?1, ?2) WHERE instr(${column}, ?1)`,
    values: [from, to],
  }));
}

/** Charges were added while their invoice was on its way. */
const moveInvoice = ({ from, to }: Renumbering): Statement[] => [
  { sql: 'UPDATE Custinvd SET ciinv = ? WHERE ciinv = ?', values: [to, from] },
];

/** A photo of an address is called after its job and the address, and its file after both. */
const renamePhotos = ({ from, to }: Renumbering, isMoved: string): Statement => ({
  sql: `UPDATE File SET fidesc = ?2 || substr(fidesc, length(?1) + 1),
      fifilename = replace(fifilename, fidesc, ?2 || substr(fidesc, length(?1) + 1))
    WHERE rpidnumber = ?1 AND fidesc IN (?1 || '- ' || firef, ?1 || ' ' || firef, ?1 || ';' || firef) AND ${isMoved}`,
  values: [from, to],
});

const all = (): string => 'true';

/** A message in the outbox says in whose diary it belongs; its texts follow when it is sent. */
const moveSlips = ({ from, to }: Renumbering, isMoved: string): Statement => ({
  sql: `UPDATE Chat SET chhistory = json_set(chhistory, '$.job', ?2,
      '$.named', coalesce(json_extract(chhistory, '$.named'), ?1))
    WHERE iif(json_valid(chhistory), json_extract(chhistory, '$.job'), '') = ?1 AND ${isMoved}`,
  values: [from, to],
});

/** Moves everything of a job to its new number: what was sent, what waits, and what was added in the meantime. */
export function prepareRenumbering({ from, to }: Renumbering, isMoved: (table: string) => string = all): Statement[] {
  if (isTemporaryEntryId(from)) return moveEntry({ from, to });
  if (isTemporaryInvoiceId(from)) return moveInvoice({ from, to });
  const tables = [...localTables()].filter(([, columns]) => columns.has('rpidnumber')).map(([table]) => table);
  return [
    renamePhotos({ from, to }, isMoved('File')),
    moveSlips({ from, to }, isMoved('Chat')),
    {
      sql: `UPDATE File SET fifilename = substr(fifilename, 1, instr(fifilename, ?1) - 1) || ?2
        || substr(fifilename, instr(fifilename, ?1) + length(?1)) WHERE rpidnumber = ?1 AND instr(fifilename, ?1) AND ${isMoved('File')}`,
      values: [from, to],
    },
    ...tables.map((table) => ({
      sql: `UPDATE ${table} SET rpidnumber = ? WHERE rpidnumber = ? AND ${isMoved(table)}`,
      values: [to, from],
    })),
    { sql: 'UPDATE Event SET enumber = ? WHERE enumber = ?', values: [to, from] },
    {
      sql: `UPDATE Sync SET sfk = ?1, sdata = iif(json_valid(sdata),
        json_replace(sdata, '$.rpidnumber', ?1, '$.enumber', ?1), sdata) WHERE sfk = ?2 AND ${isMoved('Sync')}`,
      values: [to, from],
    },
  ];
}

const ADDED = "SELECT stable, sid FROM Sync WHERE sstatus = 'A'";

/** What the office has a key for belongs to its own job of that number. */
function isOfNewJob(table: string): string {
  if (table === 'Sync') return `(stable, sid) IN (${ADDED})`;
  if (!canSync(table)) return 'true';
  const keys = syncTables[table]!.pk.split(',').filter((column) => column !== 'rcinvent');
  const hasNoKey = keys.map((column) => `${column} IN ('', '0')`).join(' AND ');
  return `((${hasNoKey}) OR ('${table}', CAST(tableID AS TEXT)) IN (${ADDED}))`;
}

/** Gives a new job that the office has refused another number. Its old one goes on to mean the other customer's job. */
export const changeJobNumber = (from: string, to: string): Promise<void> =>
  database.delm({
    statements: [
      {
        sql: `UPDATE Removal SET rnumber = ?1, rnum = ?1 WHERE rnumber = ?2 AND ${isOfNewJob('Removal')}`,
        values: [to, from],
      },
      ...prepareRenumbering({ from, to }, isOfNewJob),
    ],
  });

/** From now on the first numbers mean the same jobs; what was saved under them at the last moment is moved as well. */
export async function applyRenumbering({ db }: SyncRun, renumbered: readonly Renumbering[]): Promise<void> {
  for (const { from, to } of renumbered) if (!isTemporaryInvoiceId(from)) renumberJob(from, to);
  await database.delm({ statements: renumbered.flatMap((one) => prepareRenumbering(one)), db });
}
