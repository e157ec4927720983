import type { Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { getBuffer, getParameter } from '#session/codes';
import { config } from '#session/config';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';

let fineArt = false;

/** Whether the company handles jobs of this type as fine art; unknown when no code says so. */
export async function isFineArtType(type: string): Promise<boolean | undefined> {
  if (getParameter('UseFineArt').toUpperCase() === 'N') return false;
  const known = getBuffer('Dom Type', type).record;
  if (known.tableID) return known.ccorporate === 'F';
  const [row] = await code.getByCode('Dom Type', type);
  return row && row.ccorporate === 'F';
}

/** Whether the current job looks after a corporate client's assets, and moves no household. */
export function isAssetJob(): boolean {
  const { rtype } = current.removal;
  const isOffered = !['', 'n'].includes(getParameter('UseFineArt').toLowerCase());
  return isOffered && !!rtype && varcheck.match(getBuffer('Dom Type', rtype).record.ccorporate, 'C');
}

/**
 * Works out whether the current job is one of fine art, and keeps the answer; without an argument it answers
 * what it has kept. The type given stands in when the job has none. A job of an unknown type is no fine art, whatever
 * the one before it was.
 */
export async function isFineArt(type?: string | boolean): Promise<boolean> {
  if (type) fineArt = !!(await isFineArtType(current.removal.rtype || String(type)));
  return fineArt;
}

// Offered by name; the app itself has no caller.
export const getIsFineArt = (): boolean => fineArt;

/** One customer has counts and layouts of its own. It is known by the beginning of its company code. */
export function isFineArtCompany(prefix = config.fineArtPrefix): boolean {
  return !!prefix && getParameter('CompCode').toUpperCase().startsWith(prefix.toUpperCase());
}

export interface Pieces {
  pieces: number;
  packs: number;
}

/** A container counts once, however many works name it as their pack. */
export function countPieces(rows: readonly Pick<Remcost, 'rcclientnumber' | 'rcpackshortcut' | 'rcbarcode'>[]): Pieces {
  const works = rows.filter(({ rcclientnumber }) => rcclientnumber === 'Artwork' || rcclientnumber === 'Component');
  const containers = rows.filter(({ rcclientnumber }) => rcclientnumber === 'Container');
  const packs = [...works.map((row) => row.rcpackshortcut), ...containers.map((row) => row.rcbarcode)];
  return { pieces: works.length, packs: new Set(packs.filter(Boolean)).size };
}
