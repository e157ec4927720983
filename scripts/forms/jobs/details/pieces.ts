import { isFineArt, isFineArtCompany } from '#core/app/fineArt';
import type { Remcost } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';

export interface Pieces {
  pieces: number;
  packs: number;
}

const fields = ['tableID', 'rcclientnumber', 'rcpackshortcut', 'rcbarcode'] as const;

/** A container counts once, however many works name it as their pack. */
export function countPieces(rows: readonly Pick<Remcost, 'rcclientnumber' | 'rcpackshortcut' | 'rcbarcode'>[]): Pieces {
  const works = rows.filter(({ rcclientnumber }) => rcclientnumber === 'Artwork' || rcclientnumber === 'Component');
  const containers = rows.filter(({ rcclientnumber }) => rcclientnumber === 'Container');
  const packs = [...works.map((row) => row.rcpackshortcut), ...containers.map((row) => row.rcbarcode)];
  return { pieces: works.length, packs: new Set(packs.filter(Boolean)).size };
}

/** For the current job; nothing unless it is one of fine art, in a company that counts this way. */
export async function readPieces(rp: string): Promise<Pieces | undefined> {
  // An office that has no such setting goes by the installation's prefix, as its diary and reports do.
  const { value, record } = getSetting('FineArtCompanyPrefix');
  if (!isFineArtCompany(record.ccode ? value : undefined) || !(await isFineArt(true))) return undefined;
  const filter = { rp, type: 'Furniture,Object,Packing', reminvent: 'Y', autocreate: 'N' };
  return countPieces(await remcost.get(filter, { fields }));
}
