import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { events } from '#session/events';
import { deleteAllFiles } from '../files/files';
import { localTables } from '../map/columns';
import { writeUnlogged } from '../writing/write';

declare module '#session/events' {
  interface AppEvents {
    /** All data of the device was deleted, so the app has to start again with its first page. */
    deviceEmptied: undefined;
  }
}

/**
 * Deletes all rows of the current user's database. Without `force`, this is only done if the office doesn't allow that
 * data stays on the device. The tables stay, so that the user can continue to work and no row ID is used twice.
 */
export async function deleteData(force = false): Promise<void> {
  const mustNotKeepData = getSetting('AllowDataSharing').check('No');
  if (!force && !mustNotKeepData) return;
  bb.set('Syncing', true); // marks the app as busy, as during a synchronisation
  try {
    // Reference data (`Code`) is in another database, which all users share.
    const tables = [...localTables().keys()].filter((table) => table !== 'Code');
    await writeUnlogged(
      undefined,
      tables.map((table) => ({ sql: `DELETE FROM ${table}` })),
    );
  } finally {
    bb.del('Syncing');
  }
}

export async function deleteDb(): Promise<void> {
  bb.set('Syncing', true);
  try {
    await deleteAllFiles();
    storage.clear();
  } finally {
    bb.del('Syncing');
  }
  events.emit('deviceEmptied');
}
