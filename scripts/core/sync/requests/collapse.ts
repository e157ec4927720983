import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import { isSettingOn } from '#session/codes';

/** What happened to a record before it was deleted and made anew says nothing about the new one. */
const dropOldLives: Statement = {
  sql: `DELETE FROM Sync WHERE tableID IN (
    SELECT old.tableID FROM Sync AS old JOIN (
      SELECT stable, sid, max(tableID) AS last FROM (
        SELECT stable, sid, sstatus, tableID,
          max(iif(sstatus = 'A', tableID, 0)) OVER (PARTITION BY stable, sid) AS added FROM Sync
      ) WHERE sstatus = 'D' AND tableID < added GROUP BY stable, sid
    ) AS ended USING (stable, sid) WHERE old.tableID <= ended.last)`,
};

/** A change of cells remembers of each what the office had: no two of them are equal. */
const SAYS_NO_CELL = "(sstatus != 'M' OR sdata IN ('', 'lastupdated'))";

/** The newest of equal entries stays: an older one may be on its way with what the row held before. */
const dropDoubles: Statement = {
  sql: `DELETE FROM Sync WHERE ${SAYS_NO_CELL} AND tableID NOT IN (
    SELECT max(tableID) FROM Sync GROUP BY stable, sid, sfk, sstatus, sdata)`,
};

/** Tidies the change log: the same change is not sent twice. */
export async function collapseSyncList(): Promise<void> {
  const collapses = isSettingOn('CollapseSync');
  await database.delm({ statements: collapses ? [dropOldLives, dropDoubles] : [dropOldLives] });
}
