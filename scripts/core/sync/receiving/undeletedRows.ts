import { database } from '#database/database';
import { canRestoreDeletedRows, isUserEntered } from '#database/map/enteredColumns';
import type { Statement } from '#device/sql/sql';
import { isCheckColumn } from '#records/items/checks/checkColumns';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isSameValue, localTable, OfficeKeyMap } from './keys';

/*
 * Of two colleagues, one may delete what the other works in. His work stays, whoever sends first: what is deleted here,
 * and was worked in before the office has heard of that, comes back.
 */

type Cells = Readonly<Record<string, unknown>>;

interface Deletion {
  /** Its entry in the change log. */
  entry: number;
  sid: string;
  /** The row when it was deleted. */
  before: Cells;
  /** What the office had in the cells that were changed here before that, as far as this device knew. */
  known: readonly Cells[];
}

type Entry = Pick<Deletion, 'entry' | 'sid'> & { sdata: string; sbefore: string };

async function readDeletions(
  { db }: SyncRun,
  name: string,
  settled: readonly number[],
): Promise<OfficeKeyMap<Deletion>> {
  const entries = await database.qp<Entry>({
    query: `SELECT tableID AS entry, sid, sdata, sbefore FROM Sync WHERE stable = ? AND sstatus = 'D'
      AND sbefore != '' AND sdata != '' AND tableID NOT IN (SELECT value FROM json_each(?))`,
    values: [localTable(name), JSON.stringify(settled)],
    db,
  });
  const deletions = new OfficeKeyMap<Deletion>(name);
  for (const { entry, sid, sdata, sbefore } of entries) {
    const known: Cells[] = JSON.parse(sbefore);
    deletions.add(JSON.parse(sdata), { entry, sid, before: known.at(-1)!, known: known.slice(0, -1) });
  }
  return deletions;
}

/** What the app works out itself of materials that follow from the inventory. */
const rebuilt = ['rcdesc', 'rcest', 'rcact', 'rcdate'];

/** Marks move when the list of their checks changes: then nobody has ticked this piece. */
function workIn(table: string, row: ReceivedRow, { before, known }: Deletion): string[] {
  const silent = row.rcautocreate === 'Y' ? rebuilt : [];
  const isKnown = (column: string) =>
    [before[column], ...known.flatMap((cells) => cells[column] ?? [])].some((said) => isSameValue(row[column], said));
  const changed = Object.keys(row).filter(
    (column) => isUserEntered(table, column) && !silent.includes(column) && !isKnown(column),
  );
  return changed.includes('rcmarktypeall') ? changed.filter((column) => !isCheckColumn(column)) : changed;
}

const times = ['rcstart', 'rcfinish', 'rcbreaks', 'rcact'];

/** Who only got the times that others on his visit got too is not back for them. */
function isCrewTime(row: ReceivedRow, work: readonly string[], lines: readonly ReceivedRow[]): boolean {
  const told = ['rcfinish', 'rcstart'].find((column) => work.includes(column));
  const isShared = (line: ReceivedRow) => line !== row && line.ddid === row.ddid && line[told!] === row[told!];
  return !!told && work.every((column) => times.includes(column)) && lines.some(isShared);
}

export interface UndeletedRow {
  tableID: number;
  before: Cells;
}

interface Disputed {
  /** By local table. */
  undeletedRows: Record<string, UndeletedRow[]>;
  settledChanges: number[];
}

/** A deletion that is taken back is never sent. */
function takeBack({ undeletedRows, settledChanges }: Disputed, table: string, { entry, sid, before }: Deletion): void {
  settledChanges.push(entry);
  undeletedRows[table] = [...(undeletedRows[table] ?? []), { tableID: Number(sid), before }];
}

/** Gives the rows that come back their row ids again. The `strangers` are those of the received rows that are not here. */
export async function undeleteChangedRows(
  run: SyncRun,
  name: string,
  received: readonly ReceivedRow[],
  strangers: readonly ReceivedRow[],
  disputed: Disputed,
): Promise<void> {
  const table = localTable(name);
  if (!strangers.length || !canRestoreDeletedRows(table)) return;
  const deletions = await readDeletions(run, name, disputed.settledChanges);
  for (const row of strangers) {
    const deletion = deletions.find(row);
    const work = deletion ? workIn(table, row, deletion) : [];
    if (!deletion || !work.length || isCrewTime(row, work, received)) continue;
    row.tableID = deletion.sid;
    takeBack(disputed, table, deletion);
  }
}

/** Before the received rows are written into them. */
export const prepareUndeletedRows = ({ undeletedRows }: Disputed): Statement[] =>
  Object.entries(undeletedRows).flatMap(([table, rows]) =>
    rows.map(({ tableID, before }) => ({
      sql: `INSERT OR IGNORE INTO ${table} (${['tableID', ...Object.keys(before)]})
        VALUES (?${', ?'.repeat(Object.keys(before).length)})`,
      values: [tableID, ...(Object.values(before) as string[])],
    })),
  );
