import { type BulkQuery, type ChangeSet, database, type SaveRow } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { getSetting } from '#session/codes';
import { codeTable } from './codeTable';

/** Only returns the statements. A received row without a code (`ccode`) replaces all rows of its type. */
export function deleteCodes(changes: true | ChangeSet): BulkQuery {
  const db = database.getDb('code');
  if (changes === true) return { db, statements: [{ sql: 'DELETE FROM Code' }] };
  const receivedRows = (changes.Code ?? []).filter(({ ctype: type }) => type);
  return {
    db,
    statements: receivedRows.map(({ ctype: type, ccode: code }) => ({
      sql: `DELETE FROM Code WHERE ctype = ?${code ? ' AND ccode = ?' : ''}`,
      values: code ? [type as string, code] : [type as string],
    })),
  };
}

/** The values that the user has chosen on this device replace the received ones. Changes `received` itself. */
export function preserveSettings<C extends ChangeSet>(received: C): C {
  for (const row of received.Code ?? []) {
    const userValue = row.ctype === 'Setting' && getSetting(String(row.ccode)).record.cvalue;
    if (userValue) row.cvalue = userValue;
  }
  return received;
}

/** The stored row is found by its type and code, and not by the given row ID. */
export async function updateObject(changedRow: Partial<ReferenceData>, shouldSend = false): Promise<void> {
  const { tableID: _, ...newValues } = changedRow;
  const storedRows = await codeTable.getByCode(String(changedRow.ctype), String(changedRow.ccode));
  const changedRows = storedRows
    // The query also finds codes that differ in upper and lower case.
    .filter(({ ccode }) => ccode === changedRow.ccode)
    .flatMap((storedRow): SaveRow<'Code'>[] => {
      const changes = Object.entries(newValues).filter(
        ([column, value]) => storedRow[column as keyof ReferenceData] !== value,
      );
      return changes.length ? [{ tableID: storedRow.tableID, ...Object.fromEntries(changes) }] : [];
    });
  if (changedRows.length) await codeTable.save(changedRows, { bypass: !shouldSend });
}
