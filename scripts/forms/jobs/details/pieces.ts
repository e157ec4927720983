import { ITEM_TYPES } from '#records/items/itemTypes';
import { remcost } from '#records/items/remcost';
import { countPieces, isFineArt, isFineArtCompany, type Pieces } from '#records/jobs/fineArt';
import { getSetting } from '#session/codes';

const fields = ['tableID', 'rcclientnumber', 'rcpackshortcut', 'rcbarcode'] as const;

export async function readPieces(jobNumber: string): Promise<Pieces | undefined> {
  const { value: officePrefix, record: storedSetting } = getSetting('FineArtCompanyPrefix');
  // If the office has no such setting, `isFineArtCompany` uses the prefix of this installation.
  const prefix = storedSetting.ccode ? officePrefix : undefined;
  if (!isFineArtCompany(prefix) || !(await isFineArt(true))) return undefined;
  // The items of the inventory (`reminvent`), without materials that the app has calculated (`autocreate`).
  const filter = { rp: jobNumber, type: ITEM_TYPES, reminvent: 'Y', autocreate: 'N' };
  return countPieces(await remcost.get(filter, { fields }));
}
