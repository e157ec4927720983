import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { events } from '#session/events';
import { deleteAllFiles } from '../files/files';
import { localTables } from '../map/columns';
import { writeUnlogged } from '../writing/write';

declare module '#session/events' {
  interface AppEvents {
    /** All data of the device is gone: the app must start anew, at its first page. */
    deviceEmptied: undefined;
  }
}

/**
 * Empties the current database, if the user may or must not keep its data. Codes stay.
 * The tables themselves stay too, so that work can go on at once and no row id comes back.
 */
export async function deleteData(force = false): Promise<void> {
  if (!force && !getSetting('AllowDataSharing').check('No')) return;
  bb.set('Syncing', true);
  try {
    const tables = [...localTables().keys()].filter((table) => table !== 'Code');
    await writeUnlogged(
      undefined,
      tables.map((table) => ({ sql: `DELETE FROM ${table}` })),
    );
  } finally {
    bb.del('Syncing');
  }
}

/** Deletes the databases of all users, the codes, and everything the app keeps beside them. */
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
