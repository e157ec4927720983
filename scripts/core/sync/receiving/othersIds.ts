import { database, type TableName } from '#database/database';
import { canSync, syncTables } from '#database/map/syncTables';
import type { Run } from '../engine/run';
import type { ChangeRow } from '../sending/changes';
import { keyColumn, keyOf, localTable } from './keys';
import type { ReceivedRow, ReceivedTables } from './reply';
import { foldedKey } from './spelling';

/** What names a record that was sent: of a new one, only its mark, for its answer may bring another key. */
interface Own {
  key: string;
  mark: string;
}

const isAlike = (one: string, other: string): boolean => !one || !other || foldedKey(one) === foldedKey(other);

const markOf = (name: string, row: ReceivedRow): string => String(row[syncTables[name]!.unique ?? ''] ?? '');

/** By row id. */
async function readOwn({ db }: Run, name: string, sent: readonly ChangeRow[]): Promise<Map<string, Own>> {
  const changes = sent.filter(({ stable }) => stable === localTable(name));
  const added = new Set(changes.flatMap(({ sid, sstatus }) => (sstatus === 'A' ? [sid] : [])));
  const own = new Map(changes.map(({ sid }): [string, Own] => [sid, { key: '', mark: '' }]));
  const fields = ['tableID', keyColumn(name), syncTables[name]!.unique ?? []].flat() as never;
  const conditions = [{ name: 'tableID', op: 'in', val: [...own.keys()] }] as const;
  const rows = own.size ? await database.q({ table: localTable(name) as TableName, fields, conditions, db }) : [];
  for (const row of rows as unknown as ReceivedRow[]) {
    const id = String(row.tableID);
    own.set(id, { key: name === 'Removal' || added.has(id) ? '' : keyOf(name, row), mark: markOf(name, row) });
  }
  return own;
}

/**
 * A row id names a record on the phone that has sent it. An office may hand on a colleague's record with his id, under
 * which there is another one here: then it is news like any other. What it has made anew after a deletion has another
 * key than before, and is the answer all the same.
 */
export async function forgetOthersIds(run: Run, sent: readonly ChangeRow[], updates: ReceivedTables): Promise<void> {
  for (const [name, rows] of Object.entries(updates)) {
    const answers = canSync(name) ? rows.filter(({ tableID }) => tableID) : [];
    if (!answers.length) continue;
    const own = await readOwn(run, name, sent);
    const isNamed = (row: ReceivedRow) => {
      const key = own.get(String(row.tableID))?.key;
      return !!key && isAlike(key, keyOf(name, row));
    };
    const named = new Set(answers.filter(isNamed).map(({ tableID }) => String(tableID)));
    for (const row of answers) {
      const id = String(row.tableID);
      const known = own.get(id);
      if (known && isAlike(known.mark, markOf(name, row)) && (!named.has(id) || isNamed(row))) {
        // Of two records under one id, the answer stands before the news.
        own.set(id, { key: keyOf(name, row), mark: known.mark });
        named.add(id);
      } else delete row.tableID;
    }
  }
}
