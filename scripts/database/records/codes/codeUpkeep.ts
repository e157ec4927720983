import { type BulkQuery, type ChangeSet, database, type SaveRow } from '#database/database';
import type { Code } from '#database/rows';
import { getSetting } from '#session/codes';
import { codeTable } from './codeTable';

/** Prepares the deletion of the codes that are replaced by received ones. With `true`, all codes are deleted. */
export function deleteCodes(changes: true | ChangeSet): BulkQuery {
  const db = database.getDb('code');
  if (changes === true) return { db, statements: [{ sql: 'DELETE FROM Code' }] };
  const receivedCodes = (changes.Code ?? []).filter(({ ctype }) => ctype);
  return {
    db,
    statements: receivedCodes.map(({ ctype, ccode }) => ({
      sql: `DELETE FROM Code WHERE ctype = ?${ccode ? ' AND ccode = ?' : ''}`,
      values: ccode ? [ctype as string, ccode] : [ctype as string],
    })),
  };
}

/** Replaces received settings by the values that the user has set on this device. */
export function preserveSettings<C extends ChangeSet>(received: C): C {
  for (const row of received.Code ?? []) {
    const userValue = row.ctype === 'Setting' && getSetting(String(row.ccode)).record.cvalue;
    if (userValue) row.cvalue = userValue;
  }
  return received;
}

/** Stores a changed copy of a code. It is only sent to the office with `keepForSync`. */
export async function updateObject(changedCode: Partial<Code>, keepForSync = false): Promise<void> {
  const { tableID: _, ...columns } = changedCode;
  const storedRows = await codeTable.getByCode(String(changedCode.ctype), String(changedCode.ccode));
  const changedRows = storedRows
    // The query also finds codes that differ in upper and lower case.
    .filter((row) => row.ccode === changedCode.ccode)
    .flatMap((row): SaveRow<'Code'>[] => {
      const changedValues = Object.entries(columns).filter(([column, value]) => row[column as keyof Code] !== value);
      return changedValues.length ? [{ tableID: row.tableID, ...Object.fromEntries(changedValues) }] : [];
    });
  if (changedRows.length) await codeTable.save(changedRows, { bypass: !keepForSync });
}
