import { database } from '#database/database';
import { file } from '#records/files/file';
import { columnsOfCheck, MAX_CHECKS, splitCheckNames } from '#records/items/checks/checkColumns';
import { remcost } from '#records/items/remcost';
import { VOIDED } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import type { SyncListRow } from './pending';

/**
 * The end of a query for the actual items ("A") of a job, not the estimated ones. Its first value is the job's number.
 */
const fromActualItems =
  "FROM Remcost WHERE rpidnumber = ? AND rctype IN ('Furniture', 'Packing', 'Object') AND rcactuals = 'A'";

/** Returns a warning if the last check of a job, such as "Loading", has been started, but still lacks some items. */
async function findUnfinishedCheck(job: string): Promise<string | undefined> {
  const [firstItem] = await database.qp<{ names: string }>({
    query: `SELECT rcmarktypeall AS names ${fromActualItems} ORDER BY cast(rcno AS integer) LIMIT 1`,
    values: [job],
  });
  const checkNames = splitCheckNames(firstItem?.names).slice(0, MAX_CHECKS);
  if (!checkNames.length) return undefined;
  // An item lacks its result if this is empty or "N". Leave out voided items, because the check doesn't show them.
  // Missing items, and those that weren't collected, can't be found in later checks.
  const query = `SELECT 1 ${fromActualItems} AND rcdesc != ?
    AND rcmissing IS NOT 'Y' AND rcnotcollected IS NOT 'Y'
    AND upper(${columnsOfCheck(checkNames.length).result}) IN ('', 'N') LIMIT 1`;
  if (!(await database.qp({ query, values: [job, VOIDED] })).length) return undefined;
  const text = 'Job %1 has started check off %2 but it has not been completed. Do you wish to continue?';
  return translate(text, [job, checkNames.at(-1)]);
}

/** Returns the rows of the sync page with their warnings. Some offices want none. */
export function addSyncWarnings(rows: readonly SyncListRow[]): Promise<SyncListRow[]> {
  const hasWarnings = getSetting('CheckSyncWarnings').check('yes');
  const findWarning = (row: SyncListRow) => (row.synctype === 'AAJobs' ? findUnfinishedCheck(row.key) : row.warning);
  return Promise.all(rows.map(async (row) => ({ ...row, warning: hasWarnings ? await findWarning(row) : undefined })));
}

/**
 * Adds the office's keys of items to their photos. If a photo was taken before the office had its item, there was no
 * key yet. Such photos have a warning in the sync list.
 */
export async function addItemKeysToPhotos(rows: readonly SyncListRow[]): Promise<void> {
  for (const { tableID } of rows.filter(({ synctype, warning }) => synctype === 'ZZFile' && warning)) {
    const [photo] = await file.getByTid(tableID, { fields: ['fiitem'] });
    const [item] = photo?.fiitem ? await remcost.getByTid(photo.fiitem) : [];
    if (item?.riid) await file.save({ tableID, riid: item.riid, inid: item.inid, fiwarning: '', keep: true });
  }
}
