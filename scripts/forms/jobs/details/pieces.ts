import { ITEM_TYPES } from '#records/items/itemTypes';
import { remcost } from '#records/items/remcost';
import { countPieces, isFineArt, isFineArtCompany, type Pieces } from '#records/jobs/fineArt';
import { getSetting } from '#session/codes';

const fields = ['tableID', 'rcclientnumber', 'rcpackshortcut', 'rcbarcode'] as const;

/** For the current job; nothing unless it is one of fine art, in a company that counts this way. */
export async function readPieces(rp: string): Promise<Pieces | undefined> {
  // An office that has no such setting goes by the installation's prefix, as its diary and reports do.
  const { value, record } = getSetting('FineArtCompanyPrefix');
  if (!isFineArtCompany(record.ccode ? value : undefined) || !(await isFineArt(true))) return undefined;
  const filter = { rp, type: ITEM_TYPES, reminvent: 'Y', autocreate: 'N' };
  return countPieces(await remcost.get(filter, { fields }));
}
