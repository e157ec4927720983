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
 * has "diary=true". This ends when the user leaves the page.
 */
export function applyDiaryMode({ params, visit }: PageEvent): boolean {
  const isDiary = params.diary === 'true';
  bb.set('isDiary', isDiary);
  visit.onEnd(() => bb.set('isDiary', false));
  return isDiary;
}

/** Reads the signatures that only this device has, because the company doesn't want them to be sent to the office. */
export async function readUnsentSignatures(): Promise<{ tableID: number; rpidnumber: string }[]> {
  if (!isKeptOnDevice({ fitype: 'Signature' })) return [];
  return database.qp({
    query: "SELECT tableID, rpidnumber FROM File WHERE fitype = 'Signature' AND fiid IN ('', '0')",
  });
}

/**
 * Creates the function that stores a new file. It remembers the current user and diary entry, because they may have
 * changed when the camera closes.
 */
export function createFileSaver(ddid = diaryIdForNewFiles()): FileSaver {
  const db = database.getDb();
  return async (row) => {
    const [savedFile] = await file.save(
      { ...row, ...(ddid && { ddid }), keep: true },
      { db, bypass: isKeptOnDevice(row) },
    );
    return savedFile.tableID;
  };
}
