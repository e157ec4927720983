import { database, type TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { groupBy } from '#values/lists';
import type { Run } from '../engine/run';
import { ByKey, localTable } from '../receiving/keys';
import type { ReceivedRow } from '../receiving/reply';
import type { ChangeRow } from '../sending/changes';

/** A row that was changed here, with what comes of it from the office. */
interface Met<C> {
  changes: readonly C[];
  own: ReceivedRow;
  theirs: ReceivedRow;
}

/** When somebody has edited a row, as his phone says. */
export const timeOf = ({ lastupdated }: ReceivedRow): number => Date.parse(String(lastupdated));

/** The stored rows of these changes that come again, each with what came. */
export async function readMet<C extends Pick<ChangeRow, 'stable' | 'sid'>>(
  run: Run,
  name: string,
  sent: readonly C[],
  rows: readonly ReceivedRow[],
): Promise<Met<C>[]> {
  const table = localTable(name);
  const changes = groupBy(
    sent.filter(({ stable }) => stable === table),
    ({ sid }) => sid,
  );
  const { status } = syncTables[name] ?? {};
  const strangers = rows.filter((row) => !row.tableID && row[status ?? ''] !== 'D');
  if (!changes.size || !strangers.length) return [];
  const received = new ByKey<ReceivedRow>(name);
  for (const row of strangers) received.add(row, row);
  const conditions = [{ name: 'tableID', op: 'in', val: [...changes.keys()] }] as const;
  const stored = (await database.q({ table: table as TableName, conditions, db: run.db })) as object[] as ReceivedRow[];
  return stored.flatMap((own) => {
    const isOfName = table !== 'Remcost' || (own.rcinvent === 'Y') === (name === 'Reminvent');
    const theirs = isOfName && received.find(own);
    return theirs ? { changes: changes.get(String(own.tableID)) ?? [], own, theirs } : [];
  });
}

/** What the office or this device knew of a cell before it was changed here, by the change log; nothing where that doesn't say. */
export function saidBefore(sbefore: string, column: string): readonly unknown[] {
  const said = JSON.parse(sbefore || '{}')[column];
  return said === undefined || said === null ? [] : [said].flat();
}
