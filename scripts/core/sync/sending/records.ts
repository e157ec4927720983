import { database, type TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { removeTemporaryIds } from '#database/reading/temporaryEntryIds';
import { type Change, changedRowOf, statusLetters } from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import { batchesOf } from '#values/lists';
import { recordSentValues } from '../merging/pendingEdits';
import { isBlankKey } from '../receiving/keys';
import { type SyncRun, throwIfCancelled } from '../run/run';
import { addWorker } from '../wire/addWorker';
import { addItemNumber, type FileRow } from './itemPhoto';
import { deleteCoveredChanges } from './newRows';

/** All that was done to one record since the office heard of it. */
export type RecordChange = Pick<Change, 'table' | 'rowId' | 'status' | 'columns' | 'loggedRow'>;

function add(before: RecordChange | undefined, change: RecordChange): RecordChange {
  if (change.status !== 'changed' || !before) return change;
  if (before.status === 'added') return before;
  const isPart = change.columns.length > 0 && before.columns.length > 0;
  return { ...change, columns: isPart ? [...before.columns, ...change.columns] : [] };
}

/** Folds the log into one change for each record: what was added and then edited is still new to the office. */
export function foldChanges(rows: readonly Change[]): RecordChange[] {
  const records = new Map<string, RecordChange>();
  for (const row of rows.toSorted((one, other) => one.entryId - other.entryId)) {
    const key = changedRowOf(row);
    records.set(key, add(records.get(key), row));
  }
  return [...records.values()];
}

type Row = Record<string, unknown>;

export const hasKey = (row: Row, pk: string): boolean =>
  pk.split(',').some((column) => column !== 'rcinvent' && !isBlankKey(row[column]));

/** An update names what changed where the office wants no more than that; without its key, it gets the whole row. */
function toSend(row: Row, { table, status, columns }: RecordChange): Row {
  const { pk, status: mark, partial, ignore } = syncTables[table]!;
  row[mark] = statusLetters[status];
  if (!partial || !columns.length || !hasKey(row, pk)) return row;
  const wanted = new Set([...columns, ...ignore]);
  return Object.fromEntries(Object.entries(row).filter(([column]) => wanted.has(column)));
}

/** The row as the office may read it, without this phone's own marks. A file whose content has never come here has one there. */
export function withoutLocalColumns<R extends Row>({ fimark, rceach, ...row }: R): Omit<R, 'fimark' | 'rceach'> {
  const { fidata, ...described } = row;
  return removeTemporaryIds(fidata === '' ? (described as typeof row) : row);
}

/** What the log keeps of a deleted record. */
const loggedRow = ({ table, rowId, status, loggedRow }: RecordChange): Row => ({
  tableID: rowId,
  ...loggedRow,
  [syncTables[table]!.status]: statusLetters[status],
});

const isDeleted = ({ status }: RecordChange): boolean => status === 'deleted';

/** Job items that are inventory lines travel under a name of their own. */
export function groupByWireName(table: string, rows: Row[]): Record<string, Row[]> {
  if (table !== 'Remcost') return { [table]: rows };
  const isLine = ({ rcinvent }: Row) => rcinvent === 'Y';
  return { Remcost: rows.filter((row) => !isLine(row)), Inventory: rows.filter(isLine) };
}

/** So many are read, handed over and written at a time: the screen stays free, and memory small. */
const BATCH = 500;
const FILE_BATCH = 1;

async function readRows(run: SyncRun, table: string, changes: readonly RecordChange[]): Promise<Row[]> {
  const kept = new Map(changes.filter((change) => !isDeleted(change)).map((change) => [change.rowId, change]));
  const found = await database.q({
    table: table as TableName,
    conditions: [{ name: 'tableID', op: 'in', val: [...kept.keys()] }],
    db: run.db,
  });
  // Nobody knows more than he has heard: what is edited meanwhile, or by a clock that is fast, says no more either.
  const stamped = found.map((row) => {
    const { lastupdated = '' } = row as { lastupdated?: string };
    return run.updatesReceivedAt && lastupdated > timestampForMerge()
      ? { ...row, lastupdated: run.updatesReceivedAt }
      : row;
  });
  await recordSentValues(run, table, stamped);
  const whole =
    table === 'File'
      ? await Promise.all(stamped.map((row) => addItemNumber(row as FileRow & typeof row, run.db)))
      : stamped;
  const rows = whole.map((row) => {
    const change = kept.get(String(row.tableID))!;
    return toSend({ ...row, ...change.loggedRow }, change);
  });
  return [...rows, ...changes.filter(isDeleted).map(loggedRow)].map(withoutLocalColumns);
}

interface SentRecords {
  /** The rows as the office reads them, piece by piece. */
  blobs: Blob[];
  /** The numbers of the jobs they belong to. */
  jobs: string[];
}

/** Reads the records behind the changes as they are now. */
export async function writeRecords(run: SyncRun, rows: readonly Change[]): Promise<SentRecords> {
  await deleteCoveredChanges(run, rows);
  const changes = foldChanges(rows).filter(({ table }) => Object.hasOwn(syncTables, table));
  const jobs = new Set<string>();
  const texts: Promise<Blob>[] = [];
  for (const table of [...new Set(changes.map((change) => change.table))].sort()) {
    const own = changes.filter((change) => change.table === table);
    const { fk } = syncTables[table]!;
    for (const batch of batchesOf(own, table === 'File' ? FILE_BATCH : BATCH)) {
      const records = await readRows(run, table, batch);
      for (const row of records) if (fk && row[fk]) jobs.add(String(row[fk]));
      // One batch is written while the next is read. Whoever waits for it hears of its failure.
      await texts.at(-1);
      const text = addWorker('writeRows', groupByWireName(table, records), run.signal);
      text.catch(() => {});
      texts.push(text);
      throwIfCancelled(run);
    }
  }
  return { blobs: await Promise.all(texts), jobs: [...jobs] };
}
