import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import { isSettingOn } from '#session/codes';

/*
 * In the change log (`Sync`), `stable` and `sid` are the table and the ID of the changed row. `sstatus` is "A" if the
 * row was added, "M" if it was modified and "D" if it was deleted. Newer entries have a higher `tableID`.
 */

/**
 * If a row was deleted and then added again with the same ID, the entries up to the deletion say nothing about the new
 * row.
 */
const removeChangesBeforeReAdding: Statement = {
  sql: `DELETE FROM Sync WHERE tableID IN (
    SELECT entry.tableID FROM Sync AS entry JOIN (
      SELECT stable, sid, max(tableID) AS lastDeletion FROM (
        SELECT stable, sid, sstatus, tableID,
          max(iif(sstatus = 'A', tableID, 0)) OVER (PARTITION BY stable, sid) AS lastAddition FROM Sync
      ) WHERE sstatus = 'D' AND tableID < lastAddition GROUP BY stable, sid
    ) AS addedAgain USING (stable, sid) WHERE entry.tableID <= addedAgain.lastDeletion)`,
};

/**
 * Entries with columns also contain the values that the server had before. So they are never duplicates of each other.
 */
const HAS_NO_COLUMNS = "(sstatus != 'M' OR sdata IN ('', 'lastupdated'))";

/** The newest duplicate stays. An older entry may be on its way to the server with older values of the row. */
const removeDuplicateChanges: Statement = {
  sql: `DELETE FROM Sync WHERE ${HAS_NO_COLUMNS} AND tableID NOT IN (
    SELECT max(tableID) FROM Sync GROUP BY stable, sid, sfk, sstatus, sdata)`,
};

/** Removes entries of the change log that are outdated, or that would be sent twice. */
export async function collapseSyncList(): Promise<void> {
  const shouldRemoveDuplicates = isSettingOn('CollapseSync');
  await database.delm({
    statements: shouldRemoveDuplicates
      ? [removeChangesBeforeReAdding, removeDuplicateChanges]
      : [removeChangesBeforeReAdding],
  });
}
