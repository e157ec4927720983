import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import { isSettingOn } from '#session/codes';

/*
 * The change log (`Sync`) has an entry for each change of a row. `sid` is the ID of the row, and `sstatus` is "A" if it
 * was added, "M" if it was modified and "D" if it was deleted. These statements remove entries that don't have to be
 * sent.
 */

/**
 * Cleans the change log (`Sync`) if a row was deleted and then added again with the same ID. Removes the entries of
 * that row up to its deletion ("D"), because they say nothing about the row that was added ("A") afterwards. `stable`
 * and `sid` are the table and the ID of the row. Newer entries have a higher `tableID`.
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
 * The SQL condition for entries that don't name any changed columns. Entries with columns also contain the values that
 * the server had before. So they are never duplicates of each other.
 */
const HAS_NO_COLUMNS = "(sstatus != 'M' OR sdata IN ('', 'lastupdated'))";

/**
 * Removes duplicate entries, except the newest. An older entry may be on its way to the server with older values of the
 * row.
 */
const removeDuplicateChanges: Statement = {
  sql: `DELETE FROM Sync WHERE ${HAS_NO_COLUMNS} AND tableID NOT IN (
    SELECT max(tableID) FROM Sync GROUP BY stable, sid, sfk, sstatus, sdata)`,
};

/** Removes entries of the change log that are no longer needed, so that nothing is sent twice. */
export async function collapseSyncList(): Promise<void> {
  const shouldRemoveDuplicates = isSettingOn('CollapseSync');
  await database.delm({
    statements: shouldRemoveDuplicates
      ? [removeChangesBeforeReAdding, removeDuplicateChanges]
      : [removeChangesBeforeReAdding],
  });
}
