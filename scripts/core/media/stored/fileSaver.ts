import type { PageEvent } from '#core/view/pages/page';
import { database, type SaveRow } from '#database/database';
import { isKeptOnDevice } from '#records/files/changeFile';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { diaryIdForNewFiles } from '#session/current';

/** Returns the row ID of the new file. */
export type FileSaver = (row: SaveRow<'File'>) => Promise<number>;

/**
 * If the address of the page has "diary=true", new files and reviews belong to the current diary entry instead of the
 * whole job, until the user leaves the page.
 */
export function setOwnerOfNewFiles({ params, visit }: PageEvent): boolean {
  const isDiary = params.diary === 'true';
  bb.set('isDiary', isDiary);
  visit.onEnd(() => bb.set('isDiary', false));
  return isDiary;
}

/** Signatures that are only on this device, because the office has turned off their upload. */
export async function readUnsentSignatures(): Promise<{ tableID: number; rpidnumber: string }[]> {
  if (!isKeptOnDevice({ fitype: 'Signature' })) return [];
  // `fiid`, the server's key, is empty or "0" until the file is uploaded.
  return database.qp({
    query: "SELECT tableID, rpidnumber FROM File WHERE fitype = 'Signature' AND fiid IN ('', '0')",
  });
}

/**
 * The file belongs to the user and the diary entry that are current now, even if somebody else signs in before the
 * camera closes.
 */
export function createFileSaver(diaryEntryId = diaryIdForNewFiles()): FileSaver {
  const db = database.getDb();
  return async (row) => {
    const diaryEntry = diaryEntryId ? { ddid: diaryEntryId } : {};
    // `keep` prevents `save` from adding the diary entry that is current by then.
    const [savedFile] = await file.save({ ...row, ...diaryEntry, keep: true }, { db, bypass: isKeptOnDevice(row) });
    return savedFile.tableID;
  };
}
