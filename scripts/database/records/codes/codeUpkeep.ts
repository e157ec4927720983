import { type BulkQuery, type ChangeSet, database, type SaveRow } from '#database/database';
import type { Code } from '#database/rows';
import { getSetting } from '#session/codes';
import { codeTable } from './codeTable';

/** Prepares the deletes of a code refresh: every code, or those that the received ones replace. */
export function deleteCodes(changes: true | ChangeSet): BulkQuery {
  const db = database.getDb('code');
  if (changes === true) return { db, statements: [{ sql: 'DELETE FROM Code' }] };
  const replaced = (changes.Code ?? []).filter(({ ctype }) => ctype);
  return {
    db,
    statements: replaced.map(({ ctype, ccode }) => ({
      sql: `DELETE FROM Code WHERE ctype = ?${ccode ? ' AND ccode = ?' : ''}`,
      values: ccode ? [ctype as string, ccode] : [ctype as string],
    })),
  };
}

/** What a user has set stays set, whatever the office sends. */
export function preserveSettings<C extends ChangeSet>(received: C): C {
  for (const row of received.Code ?? []) {
    const own = row.ctype === 'Setting' && getSetting(String(row.ccode)).record.cvalue;
    if (own) row.cvalue = own;
  }
  return received;
}

/** Writes a changed copy of a code back over its stored rows; the office hears of it only on demand. */
export async function updateObject(update: Partial<Code>, keepForSync = false): Promise<void> {
  const { tableID: _, ...columns } = update;
  const stored = await codeTable.getByCode(String(update.ctype), String(update.ccode));
  const changed = stored
    .filter((row) => row.ccode === update.ccode)
    .flatMap((row): SaveRow<'Code'>[] => {
      const changed = Object.entries(columns).filter(([name, value]) => row[name as keyof Code] !== value);
      return changed.length ? [{ tableID: row.tableID, ...Object.fromEntries(changed) }] : [];
    });
  if (changed.length) await codeTable.save(changed, { bypass: !keepForSync });
}
