import type { Remcost } from '#database/rows';
import { getBuffer, getBufferList, isSettingOn } from '#session/codes';
import type { CodeRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { isOneMaterialOnly, splitIntoGroups } from '../adding/itemPacking';

/** The three columns in which a line says how it is packed. */
export type PackingColumns = Pick<Remcost, 'rcpacktype' | 'rcpacktypelist' | 'rcpackqty'>;

/** So much of one material. */
export interface Pack {
  code: string;
  quantity: string;
}

export const pickPackingColumns = ({ rcpacktype, rcpacktypelist, rcpackqty }: PackingColumns): PackingColumns => ({
  rcpacktype,
  rcpacktypelist,
  rcpackqty,
});

/** A blank row for a code that the office doesn't list. */
export const findMaterial = (code: string): CodeRow => getBuffer('Packing', code).record;

/** Where an item has one material only, the line names it by its description. */
export const findMaterialByName = (description: string): CodeRow | undefined =>
  getBufferList('Packing').find(({ cdesc }) => description && cdesc === description);

export const isCarton = (row?: CodeRow): boolean => varcheck.match(row?.ccarton, 'Y');
export const isCrateCode = (row?: CodeRow): boolean => varcheck.match(row?.cpacktype, 'Crate');

/** "CTN,3,WRAP,2.50" */
export const parsePackList = (list: string): Pack[] =>
  splitIntoGroups(list, 2).flatMap(([code, quantity]) => (code && quantity !== undefined ? { code, quantity } : []));

/** The text is stored in the office's own words: it is translated where it is shown. */
export const formatPackList = (packs: readonly Pack[]): Omit<PackingColumns, 'rcpackqty'> => ({
  rcpacktypelist: packs.map(({ code, quantity }) => `${code},${quantity}`).join(','),
  rcpacktype: packs
    .map(({ code, quantity }) => `${findMaterial(code).cdesc || code} (${quantity.replace(/\.0+$/, '')})`)
    .join(', '),
});

export function packsOf({ rcpacktype, rcpacktypelist, rcpackqty }: PackingColumns): Pack[] {
  if (!isOneMaterialOnly()) return parsePackList(rcpacktypelist);
  const one = findMaterialByName(rcpacktype);
  return one ? [{ code: one.ccode, quantity: rcpackqty }] : [];
}

/** The columns for these materials; where the office allows one only, for the last. */
export function formatPacking(packs: readonly Pack[]): PackingColumns {
  if (!isOneMaterialOnly()) return { ...formatPackList(packs), rcpackqty: '' };
  const last = packs.at(-1);
  return { rcpacktype: last ? findMaterial(last.code).cdesc : '', rcpacktypelist: '', rcpackqty: last?.quantity ?? '' };
}

/**
 * The stored packing with what was counted from one list to the other. It may have changed meanwhile: what was counted on
 * adds to that, unless every line is to have the same.
 */
export function applyCounts(
  stored: PackingColumns,
  before: PackingColumns,
  after: PackingColumns,
  areSame = false,
): PackingColumns {
  const quantities = (packing: PackingColumns) =>
    new Map(packsOf(packing).map(({ code, quantity }) => [code, quantity]));
  const [was, is, packs] = [quantities(before), quantities(after), quantities(stored)];
  const counted = [...new Set([...was.keys(), ...is.keys()])].filter((code) => was.get(code) !== is.get(code));
  if (!counted.length) return pickPackingColumns(stored);
  for (const code of counted) {
    const quantity = is.get(code);
    const more = areSame ? 0 : Number(quantity) - Number(was.get(code));
    const now = packs.get(code);
    if (quantity === undefined) packs.delete(code);
    else packs.set(code, now && more > 0 ? String(Number((Number(now) + more).toFixed(2))) : quantity);
  }
  return formatPacking([...packs].map(([code, quantity]) => ({ code, quantity })));
}

export const isCratePackingOff = (): boolean => isSettingOn('StopCratePacking');

/** The packing with one of each kind of crate that it lacks. */
export function addMissingCrates(packing: PackingColumns): PackingColumns {
  const packs = packsOf(packing);
  const crates = getBufferList('Packing')
    .filter(({ cpacktype }) => cpacktype === 'Crate')
    .map(({ ccode }) => ({ code: ccode, quantity: '1' }));
  const isThere = (crate: Pack) => packs.some(({ code }) => code === crate.code);
  const lacking = isOneMaterialOnly() && crates.some(isThere) ? [] : crates.filter((crate) => !isThere(crate));
  return isCratePackingOff() || !lacking.length ? pickPackingColumns(packing) : formatPacking([...packs, ...lacking]);
}
