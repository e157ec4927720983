import { ITEM_TYPES } from '#records/items/itemTypes';
import { remcost } from '#records/items/remcost';
import { countPieces, isFineArt, isFineArtCompany, type Pieces } from '#records/jobs/fineArt';
import { getSetting } from '#session/codes';

const fields = ['tableID', 'rcclientnumber', 'rcpackshortcut', 'rcbarcode'] as const;

/**
 * Counts the works of art and the packages of a job. Returns undefined if the current job isn't a fine art job, or if
 * the company doesn't count them.
 */
export async function readPieces(rp: string): Promise<Pieces | undefined> {
  // If the office has no such setting, `isFineArtCompany` uses the prefix of this installation.
  const { value: officePrefix, record } = getSetting('FineArtCompanyPrefix');
  if (!isFineArtCompany(record.ccode ? officePrefix : undefined) || !(await isFineArt(true))) return undefined;
  const filter = { rp, type: ITEM_TYPES, reminvent: 'Y', autocreate: 'N' };
  return countPieces(await remcost.get(filter, { fields }));
}
