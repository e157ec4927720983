import type { PageEvent } from '#core/view/pages/page';
import { database, type SaveRow } from '#database/database';
import { isKeptOnDevice } from '#records/files/changeFile';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { entryIdInEntryMode } from '#session/current';

/** Stores a new file; answers its row id. */
export type FileSaver = (row: SaveRow<'File'>) => Promise<number>;

/** For a page that may work on one: as its address says, files and reviews are the current entry's until it is left. */
export function applyDiaryMode({ params, visit }: PageEvent): boolean {
  const isDiary = params.diary === 'true';
  bb.set('isDiary', isDiary);
  visit.onEnd(() => bb.set('isDiary', false));
  return isDiary;
}

/** The signatures that are on this device and nowhere else. */
export async function readUnsentSignatures(): Promise<{ tableID: number; rpidnumber: string }[]> {
  if (!isKeptOnDevice({ fitype: 'Signature' })) return [];
  return database.qp({
    query: "SELECT tableID, rpidnumber FROM File WHERE fitype = 'Signature' AND fiid IN ('', '0')",
  });
}

/** Holds on to the user and the diary entry of this moment: the camera may be open for minutes. */
export function createFileSaver(ddid = entryIdInEntryMode()): FileSaver {
  const db = database.getDb();
  return async (row) => {
    const [saved] = await file.save({ ...row, ...(ddid && { ddid }), keep: true }, { db, bypass: isKeptOnDevice(row) });
    return saved.tableID;
  };
}
