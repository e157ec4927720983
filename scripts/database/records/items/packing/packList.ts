import type { Remcost } from '#database/rows';
import { getBuffer, getBufferList, isYes } from '#session/codes';
import type { CodeRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { grouped, isSinglePack } from '../adding/itemPacking';

/** The three columns in which a line says how it is packed. */
export type Packed = Pick<Remcost, 'rcpacktype' | 'rcpacktypelist' | 'rcpackqty'>;

/** So much of one material. */
export interface Pack {
  code: string;
  quantity: string;
}

export const packingOf = ({ rcpacktype, rcpacktypelist, rcpackqty }: Packed): Packed => ({
  rcpacktype,
  rcpacktypelist,
  rcpackqty,
});

/** A blank row for a code that the office doesn't list. */
export const material = (code: string): CodeRow => getBuffer('Packing', code).record;

/** Where an item has one material only, the line names it by its description. */
export const materialNamed = (description: string): CodeRow | undefined =>
  getBufferList('Packing').find(({ cdesc }) => description && cdesc === description);

export const isCarton = (row?: CodeRow): boolean => varcheck.match(row?.ccarton, 'Y');
export const isCrateCode = (row?: CodeRow): boolean => varcheck.match(row?.cpacktype, 'Crate');

/** "CTN,3,WRAP,2.50" */
export const pairsOf = (list: string): Pack[] =>
  grouped(list, 2).flatMap(([code, quantity]) => (code && quantity !== undefined ? { code, quantity } : []));

/** The text is stored in the office's own words: it is translated where it is shown. */
export const listed = (packs: readonly Pack[]): Omit<Packed, 'rcpackqty'> => ({
  rcpacktypelist: packs.map(({ code, quantity }) => `${code},${quantity}`).join(','),
  rcpacktype: packs
    .map(({ code, quantity }) => `${material(code).cdesc || code} (${quantity.replace(/\.0+$/, '')})`)
    .join(', '),
});

export function packsOf({ rcpacktype, rcpacktypelist, rcpackqty }: Packed): Pack[] {
  if (!isSinglePack()) return pairsOf(rcpacktypelist);
  const one = materialNamed(rcpacktype);
  return one ? [{ code: one.ccode, quantity: rcpackqty }] : [];
}

/** The columns for these materials; where the office allows one only, for the last. */
export function packed(packs: readonly Pack[]): Packed {
  if (!isSinglePack()) return { ...listed(packs), rcpackqty: '' };
  const last = packs.at(-1);
  return { rcpacktype: last ? material(last.code).cdesc : '', rcpacktypelist: '', rcpackqty: last?.quantity ?? '' };
}

/**
 * The stored packing with what was counted from one list to the other. It may have changed meanwhile: what was counted on
 * adds to that, unless every line is to have the same.
 */
export function recounted(stored: Packed, before: Packed, after: Packed, areSame = false): Packed {
  const quantities = (packing: Packed) => new Map(packsOf(packing).map(({ code, quantity }) => [code, quantity]));
  const [was, is, packs] = [quantities(before), quantities(after), quantities(stored)];
  const counted = [...new Set([...was.keys(), ...is.keys()])].filter((code) => was.get(code) !== is.get(code));
  if (!counted.length) return packingOf(stored);
  for (const code of counted) {
    const quantity = is.get(code);
    const more = areSame ? 0 : Number(quantity) - Number(was.get(code));
    const now = packs.get(code);
    if (quantity === undefined) packs.delete(code);
    else packs.set(code, now && more > 0 ? String(Number((Number(now) + more).toFixed(2))) : quantity);
  }
  return packed([...packs].map(([code, quantity]) => ({ code, quantity })));
}

export const stopsCratePacking = (): boolean => isYes('StopCratePacking');

/** The packing with one of each kind of crate that it lacks. */
export function withCrates(packing: Packed): Packed {
  const packs = packsOf(packing);
  const crates = getBufferList('Packing')
    .filter(({ cpacktype }) => cpacktype === 'Crate')
    .map(({ ccode }) => ({ code: ccode, quantity: '1' }));
  const isThere = (crate: Pack) => packs.some(({ code }) => code === crate.code);
  const lacking = isSinglePack() && crates.some(isThere) ? [] : crates.filter((crate) => !isThere(crate));
  return stopsCratePacking() || !lacking.length ? packingOf(packing) : packed([...packs, ...lacking]);
}
