import type { JobLine } from '#database/rows';
import { code } from '#records/codes/code';
import { getBuffer, getParameter } from '#session/codes';
import { config } from '#session/config';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';

let isCurrentJobFineArt = false;

/** Returns undefined if the company has no such type of job. */
export async function isFineArtType(jobType: string): Promise<boolean | undefined> {
  if (getParameter('UseFineArt').toUpperCase() === 'N') return false;
  const loadedType = getBuffer('Dom Type', jobType).record;
  if (loadedType.tableID) return loadedType.ccorporate === 'F';
  const [storedType] = await code.getByCode('Dom Type', jobType);
  return storedType && storedType.ccorporate === 'F';
}

/** Whether the current job moves the assets of a corporate client, such as office furniture, and not a household. */
export function isAssetJob(): boolean {
  const { rtype: jobType } = current.removal;
  // If this parameter is empty, the company has works of art, but no assets.
  const isOffered = !['', 'n'].includes(getParameter('UseFineArt').toLowerCase());
  if (!isOffered || !jobType) return false;
  return varcheck.match(getBuffer('Dom Type', jobType).record.ccorporate, 'C');
}

/**
 * Without an argument, returns the last result. Otherwise, checks the type of the current job again. If the job has no
 * type, the argument is used as its type.
 */
export async function isFineArt(jobType?: string | boolean): Promise<boolean> {
  if (jobType) isCurrentJobFineArt = !!(await isFineArtType(current.removal.rtype || String(jobType)));
  return isCurrentJobFineArt;
}

// The app doesn't use this function yet. Keep it and its name.
export const getIsFineArt = (): boolean => isCurrentJobFineArt;

/** Whether this is the company with its own counts and layouts for works of art. */
export function isFineArtCompany(prefix = config.fineArtPrefix): boolean {
  return !!prefix && getParameter('CompCode').toUpperCase().startsWith(prefix.toUpperCase());
}

export interface Pieces {
  artworkCount: number;
  containerCount: number;
}

/** A container with several works of art counts once. */
export function countPieces(
  lines: readonly Pick<JobLine, 'rcclientnumber' | 'rcpackshortcut' | 'rcbarcode'>[],
): Pieces {
  const works = lines.filter(({ rcclientnumber: kind }) => kind === 'Artwork' || kind === 'Component');
  const containers = lines.filter(({ rcclientnumber: kind }) => kind === 'Container');
  const containersOfWorks = works.map(({ rcpackshortcut: containerBarcode }) => containerBarcode);
  const containerBarcodes = [...containersOfWorks, ...containers.map(({ rcbarcode: barcode }) => barcode)];
  return { artworkCount: works.length, containerCount: new Set(containerBarcodes.filter(Boolean)).size };
}
