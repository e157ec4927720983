import type { PageEvent } from '#core/view/pages/page';
import { database, type SaveRow } from '#database/database';
import { isHeld } from '#records/files/changeFile';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { diaryEntry } from '#session/current';

/** Stores a new file; answers its row id. */
export type Keeper = (row: SaveRow<'File'>) => Promise<number>;

/** For a page that may work on one: as its address says, files and reviews are the current entry's until it is left. */
export function worksOnEntry({ params, visit }: PageEvent): boolean {
  const isDiary = params.diary === 'true';
  bb.set('isDiary', isDiary);
  visit.onEnd(() => bb.set('isDiary', false));
  return isDiary;
}

/** The signatures that are on this device and nowhere else. */
export async function heldSignatures(): Promise<{ tableID: number; rpidnumber: string }[]> {
  if (!isHeld({ fitype: 'Signature' })) return [];
  return database.qp({
    query: "SELECT tableID, rpidnumber FROM File WHERE fitype = 'Signature' AND fiid IN ('', '0')",
  });
}

/** Holds on to the user and the diary entry of this moment: the camera may be open for minutes. */
export function keeper(ddid = diaryEntry()): Keeper {
  const db = database.getDb();
  return async (row) => {
    const [saved] = await file.save({ ...row, ...(ddid && { ddid }), keep: true }, { db, bypass: isHeld(row) });
    return saved.tableID;
  };
}
