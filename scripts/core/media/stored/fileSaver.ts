import type { PageEvent } from '#core/view/pages/page';
import { database, type SaveRow } from '#database/database';
import { isKeptOnDevice } from '#records/files/changeFile';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { diaryIdForNewFiles } from '#session/current';

/** Stores a new file and returns its row id. */
export type FileSaver = (row: SaveRow<'File'>) => Promise<number>;

/**
 * Makes new files and reviews belong to the current diary entry instead of the whole job, if the address of the page
 * has "diary=true". This ends when the user leaves the page. Returns whether the address has it.
 */
export function setOwnerOfNewFiles({ params, visit }: PageEvent): boolean {
  const isDiary = params.diary === 'true';
  bb.set('isDiary', isDiary);
  visit.onEnd(() => bb.set('isDiary', false));
  return isDiary;
}

/**
 * Reads the signatures that are only on this device, because the office has turned off their upload. Returns the row ID
 * and the job number of each signature.
 */
export async function readUnsentSignatures(): Promise<{ tableID: number; rpidnumber: string }[]> {
  if (!isKeptOnDevice({ fitype: 'Signature' })) return [];
  // `fiid` is the server's key of a file. It is empty or "0" until the file is uploaded.
  return database.qp({
    query: "SELECT tableID, rpidnumber FROM File WHERE fitype = 'Signature' AND fiid IN ('', '0')",
  });
}

/**
 * Creates the function that stores a new photo or signature. The file belongs to the user and the diary entry that are
 * current now, even if somebody else signs in before the camera closes.
 */
export function createFileSaver(diaryEntryId = diaryIdForNewFiles()): FileSaver {
  const db = database.getDb();
  return async (row) => {
    const diaryEntry = diaryEntryId ? { ddid: diaryEntryId } : {};
    // `keep`: store the row without adding the current diary entry. `bypass`: don't log the file, so that it isn't
    // sent.
    const [savedFile] = await file.save({ ...row, ...diaryEntry, keep: true }, { db, bypass: isKeptOnDevice(row) });
    return savedFile.tableID;
  };
}
