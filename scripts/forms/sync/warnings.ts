import { database } from '#database/database';
import { file } from '#records/files/file';
import { columnsOfCheck, MAX_CHECKS, splitCheckNames } from '#records/items/checks/checkColumns';
import { remcost } from '#records/items/remcost';
import { VOIDED } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import type { SyncListRow } from './pending';

const actualItems =
  "FROM Remcost WHERE rpidnumber = ? AND rctype IN ('Furniture', 'Packing', 'Object') AND rcactuals = 'A'";

/** The check-off that was started last, while an item still lacks its mark. */
async function checkCheckoff(job: string): Promise<string | undefined> {
  const [first] = await database.qp<{ names: string }>({
    query: `SELECT rcmarktypeall AS names ${actualItems} ORDER BY cast(rcno AS integer) LIMIT 1`,
    values: [job],
  });
  const names = splitCheckNames(first?.names).slice(0, MAX_CHECKS);
  if (!names.length) return undefined;
  // A voided line has no tile, so nobody could give it its mark. What has stayed behind can't be found at the new house.
  const query = `SELECT 1 ${actualItems} AND rcdesc != ?
    AND rcmissing IS NOT 'Y' AND rcnotcollected IS NOT 'Y'
    AND upper(${columnsOfCheck(names.length).result}) IN ('', 'N') LIMIT 1`;
  if (!(await database.qp({ query, values: [job, VOIDED] })).length) return undefined;
  const text = 'Job %1 has started check off %2 but it has not been completed. Do you wish to continue?';
  return translate(text, [job, names.at(-1)]);
}

/** The same rows with their warnings, or without any where the office wants none. */
export function addSyncWarnings(rows: readonly SyncListRow[]): Promise<SyncListRow[]> {
  const isWanted = getSetting('CheckSyncWarnings').check('yes');
  const warningOf = (row: SyncListRow) => (row.synctype === 'AAJobs' ? checkCheckoff(row.key) : row.warning);
  return Promise.all(rows.map(async (row) => ({ ...row, warning: isWanted ? await warningOf(row) : undefined })));
}

/** A photo that was taken before the office knew its item gets the item's key as soon as there is one. */
export async function addItemKeysToPhotos(rows: readonly SyncListRow[]): Promise<void> {
  for (const { tableID } of rows.filter(({ synctype, warning }) => synctype === 'ZZFile' && warning)) {
    const [photo] = await file.getByTid(tableID, { fields: ['fiitem'] });
    const [item] = photo?.fiitem ? await remcost.getByTid(photo.fiitem) : [];
    if (item?.riid) await file.save({ tableID, riid: item.riid, inid: item.inid, fiwarning: '', keep: true });
  }
}
