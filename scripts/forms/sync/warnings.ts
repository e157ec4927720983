import { database } from '#database/database';
import { file } from '#records/files/file';
import { columnsOfCheck, MAX_CHECKS, splitCheckNames } from '#records/items/checks/checkColumns';
import { remcost } from '#records/items/remcost';
import { VOIDED } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import type { SyncListRow } from './pending';

/**
 * SQL: the part of a query that finds the actual items ("A") of a job, which the crew has packed, and not the estimated
 * ones from the survey. The first placeholder is the job number.
 */
const FROM_ACTUAL_ITEMS =
  "FROM Remcost WHERE rpidnumber = ? AND rctype IN ('Furniture', 'Packing', 'Object') AND rcactuals = 'A'";

/**
 * Returns a warning if the last inventory check of a job, such as "Loading", was started, but some items don't have a
 * result yet, such as "found".
 */
async function findUnfinishedCheck(jobNumber: string): Promise<string | undefined> {
  // `qp` runs an SQL query. Every item has the names of all checks of its job, with commas between.
  const [firstItem] = await database.qp<{ names: string }>({
    query: `SELECT rcmarktypeall AS names ${FROM_ACTUAL_ITEMS} ORDER BY cast(rcno AS integer) LIMIT 1`,
    values: [jobNumber],
  });
  const checkNames = splitCheckNames(firstItem?.names).slice(0, MAX_CHECKS);
  if (!checkNames.length) return undefined;
  const { result: resultColumn } = columnsOfCheck(checkNames.length);
  // Finds an item whose result is empty or "N" (open). Leaves out voided items, because the check doesn't show them,
  // and items that are missing or weren't collected, because later checks can't find them.
  const query = `SELECT 1 ${FROM_ACTUAL_ITEMS} AND rcdesc != ?
    AND rcmissing IS NOT 'Y' AND rcnotcollected IS NOT 'Y'
    AND upper(${resultColumn}) IN ('', 'N') LIMIT 1`;
  const openItems = await database.qp({ query, values: [jobNumber, VOIDED] });
  if (!openItems.length) return undefined;
  const text = 'Job %1 has started check off %2 but it has not been completed. Do you wish to continue?';
  return translate(text, [jobNumber, checkNames.at(-1)]);
}

/** Returns the rows of the sync page with their warnings. The office can turn off the warnings in its settings. */
export function addSyncWarnings(rows: readonly SyncListRow[]): Promise<SyncListRow[]> {
  const hasWarnings = getSetting('CheckSyncWarnings').check('yes');
  const findWarning = (row: SyncListRow) => (row.synctype === 'AAJobs' ? findUnfinishedCheck(row.key) : row.warning);
  return Promise.all(rows.map(async (row) => ({ ...row, warning: hasWarnings ? await findWarning(row) : undefined })));
}

/**
 * Adds the server's keys of inventory items to the photos of these items. If a photo was taken before the item was sent
 * to the server, there was no key yet. Such photos have a warning on the sync page.
 */
export async function addItemKeysToPhotos(rows: readonly SyncListRow[]): Promise<void> {
  // "ZZFile" is the group of the files.
  const filesWithWarning = rows.filter(({ synctype: group, warning }) => group === 'ZZFile' && warning);
  for (const { tableID: photoId } of filesWithWarning) {
    const [photo] = await file.getByTid(photoId, { fields: ['fiitem'] });
    const itemRowId = photo?.fiitem;
    const [item] = itemRowId ? await remcost.getByTid(itemRowId) : [];
    if (!item?.riid) continue;
    const { riid: serverKey, inid: furnitureCode } = item;
    // With `keep`, the photo stays at the diary entry at which it was taken.
    await file.save({ tableID: photoId, riid: serverKey, inid: furnitureCode, fiwarning: '', keep: true });
  }
}
