import type { Remcost } from '#database/rows';
import { getBuffer, getBufferList, isSettingOn } from '#session/codes';
import type { CodeRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { isOneMaterialOnly, splitIntoGroups } from '../adding/itemPacking';

/**
 * The columns that say in which materials an item is packed. Some offices allow only one material for each item: then
 * `rcpacktype` is its name and `rcpackqty` its quantity. Otherwise `rcpacktypelist` lists the codes with their
 * quantities, and `rcpacktype` describes them for people.
 */
export type PackingColumns = Pick<Remcost, 'rcpacktype' | 'rcpacktypelist' | 'rcpackqty'>;

/** The quantity of one packing material, such as 3 cartons. */
export interface Pack {
  code: string;
  quantity: string;
}

export const pickPackingColumns = ({ rcpacktype, rcpacktypelist, rcpackqty }: PackingColumns): PackingColumns => ({
  rcpacktype,
  rcpacktypelist,
  rcpackqty,
});

/** Returns a packing material. If the office doesn't have this code, the returned row is empty. */
export const findMaterial = (code: string): CodeRow => getBuffer('Packing', code).record;

/** Finds a material by its name, which is what an item stores if it can have only one material. */
export const findMaterialByName = (name: string): CodeRow | undefined =>
  getBufferList('Packing').find(({ cdesc }) => name && cdesc === name);

export const isCarton = (material?: CodeRow): boolean => varcheck.match(material?.ccarton, 'Y');
export const isCrateMaterial = (material?: CodeRow): boolean => varcheck.match(material?.cpacktype, 'Crate');

/** Parses a stored list of materials, such as "CTN,3,WRAP,2.50". */
export const parsePackList = (list: string): Pack[] =>
  splitIntoGroups(list, 2).flatMap(([code, quantity]) => (code && quantity !== undefined ? { code, quantity } : []));

/**
 * Returns the list of materials as it is stored, such as "CTN,3,WRAP,2.50", and as people read it, such as "Carton (3),
 * Wrap (2.50)". The names are those of the office, and are translated when they are shown.
 */
export const formatPackList = (packs: readonly Pack[]): Omit<PackingColumns, 'rcpackqty'> => ({
  rcpacktypelist: packs.map(({ code, quantity }) => `${code},${quantity}`).join(','),
  rcpacktype: packs
    .map(({ code, quantity }) => `${findMaterial(code).cdesc || code} (${quantity.replace(/\.0+$/, '')})`)
    .join(', '),
});

/** Returns the materials in which an item is packed. */
export function packsOf({ rcpacktype, rcpacktypelist, rcpackqty }: PackingColumns): Pack[] {
  if (!isOneMaterialOnly()) return parsePackList(rcpacktypelist);
  const material = findMaterialByName(rcpacktype);
  return material ? [{ code: material.ccode, quantity: rcpackqty }] : [];
}

/** Returns the columns that store these materials. If the office allows only one material, the last one is stored. */
export function formatPacking(packs: readonly Pack[]): PackingColumns {
  if (!isOneMaterialOnly()) return { ...formatPackList(packs), rcpackqty: '' };
  const last = packs.at(-1);
  return { rcpacktype: last ? findMaterial(last.code).cdesc : '', rcpacktypelist: '', rcpackqty: last?.quantity ?? '' };
}

/**
 * Returns an item's packing after the user has counted materials in a dialog. `before` and `after` are the packing when
 * the dialog was opened and closed. The stored packing may have changed meanwhile, so what the user has added is added
 * to it: if they have counted from 2 to 5 cartons, and 4 are stored now, the item gets 7. If several items should have
 * the same packing (`areSame`), each gets the quantities of `after`.
 */
export function applyCountedMaterials(
  stored: PackingColumns,
  before: PackingColumns,
  after: PackingColumns,
  areSame = false,
): PackingColumns {
  const quantitiesByCode = (packing: PackingColumns) =>
    new Map(packsOf(packing).map(({ code, quantity }) => [code, quantity]));
  const quantitiesBefore = quantitiesByCode(before);
  const quantitiesAfter = quantitiesByCode(after);
  const newQuantities = quantitiesByCode(stored);
  const allCodes = new Set([...quantitiesBefore.keys(), ...quantitiesAfter.keys()]);
  const changedCodes = [...allCodes].filter((code) => quantitiesBefore.get(code) !== quantitiesAfter.get(code));
  if (!changedCodes.length) return pickPackingColumns(stored);
  for (const code of changedCodes) {
    const quantity = quantitiesAfter.get(code);
    const storedQuantity = newQuantities.get(code);
    const addedQuantity = areSame ? 0 : Number(quantity) - Number(quantitiesBefore.get(code));
    if (quantity === undefined) newQuantities.delete(code);
    else if (storedQuantity && addedQuantity > 0)
      newQuantities.set(code, String(Number((Number(storedQuantity) + addedQuantity).toFixed(2))));
    else newQuantities.set(code, quantity);
  }
  return formatPacking([...newQuantities].map(([code, quantity]) => ({ code, quantity })));
}

export const isCratePackingOff = (): boolean => isSettingOn('StopCratePacking');

/**
 * Returns the packing of an item that goes into a crate: one of each kind of crate is added, unless it is there
 * already.
 */
export function addMissingCrates(packing: PackingColumns): PackingColumns {
  const packs = packsOf(packing);
  const crates = getBufferList('Packing')
    .filter(({ cpacktype }) => cpacktype === 'Crate')
    .map(({ ccode }) => ({ code: ccode, quantity: '1' }));
  const isInPacking = (crate: Pack) => packs.some(({ code }) => code === crate.code);
  const hasOnlyCrate = isOneMaterialOnly() && crates.some(isInPacking);
  const missingCrates = hasOnlyCrate ? [] : crates.filter((crate) => !isInPacking(crate));
  return isCratePackingOff() || !missingCrates.length
    ? pickPackingColumns(packing)
    : formatPacking([...packs, ...missingCrates]);
}
