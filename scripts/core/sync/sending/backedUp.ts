import { type Db, database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { storage } from '#device/storage';
import type { Run } from '../engine/run';
import type { ChangeRow } from './changes';

/*
 * What waits here when a backup is made or read may wait on another device as well, and may have been sent from there.
 */

const keyOf = ({ alias }: Db): string => `backedUp-${alias}`;

/** To be called after a backup of the database was made, or read into it. */
export async function noteBackup(db: Db): Promise<void> {
  const [log] = await database.qp<{ last: number | null }>({ query: 'SELECT max(tableID) AS last FROM Sync', db });
  storage.set(keyOf(db), String(log?.last ?? 0));
}

/** Whether this is a new row, known by its mark, that the office may have had from another device. */
export const isInBackup = ({ db }: Run, { tableID, stable, sstatus }: ChangeRow): boolean =>
  sstatus === 'A' && !!syncTables[stable]?.unique && tableID <= Number(storage.get(keyOf(db)) ?? 0);
