import type { JobLine } from '#database/rows';
import { getBuffer, getBufferList, isSettingOn } from '#session/codes';
import type { ReferenceRow } from '#session/rows';
import { removeZeroDecimals } from '#values/numbers';
import { varcheck } from '#values/varcheck';
import { isOneMaterialOnly, splitIntoGroups } from '../adding/itemPacking';

/*
 * An item stores its packing materials in one of two ways:
 *
 * | Each item can have …               | `rcpacktype`         | `rcpackqty` | `rcpacktypelist` |
 * | ---------------------------------- | -------------------- | ----------- | ---------------- |
 * | one material (`isOneMaterialOnly`) | Carton               | 3           |                  |
 * | several materials                  | Carton (3), Wrap (2) |             | CTN,3,WRAP,2     |
 */

export type PackingColumns = Pick<JobLine, 'rcpacktype' | 'rcpacktypelist' | 'rcpackqty'>;

export interface Pack {
  code: string;
  quantity: string;
}

export const pickPackingColumns = ({ rcpacktype, rcpacktypelist, rcpackqty }: PackingColumns): PackingColumns => ({
  rcpacktype,
  rcpacktypelist,
  rcpackqty,
});

/** Returns an empty row if there is no such material. */
export const findMaterial = (code: string): ReferenceRow => getBuffer('Packing', code).record;

export const findMaterialByName = (name: string): ReferenceRow | undefined =>
  getBufferList('Packing').find(({ cdesc: materialName }) => name && materialName === name);

export const isCarton = (material?: ReferenceRow): boolean => varcheck.match(material?.ccarton, 'Y');
export const isCrateMaterial = (material?: ReferenceRow): boolean => varcheck.match(material?.cpacktype, 'Crate');

export const parsePackList = (list: string): Pack[] =>
  splitIntoGroups(list, 2).flatMap(([code, quantity]) => (code && quantity !== undefined ? { code, quantity } : []));

/** The names in `rcpacktype` are translated when they are shown. */
export const formatPackList = (packs: readonly Pack[]): Omit<PackingColumns, 'rcpackqty'> => ({
  rcpacktypelist: packs.map(({ code, quantity }) => `${code},${quantity}`).join(','),
  rcpacktype: packs
    .map(({ code, quantity }) => `${findMaterial(code).cdesc || code} (${removeZeroDecimals(quantity)})`)
    .join(', '),
});

export function packsOf({
  rcpacktype: materialName,
  rcpacktypelist: packList,
  rcpackqty: quantity,
}: PackingColumns): Pack[] {
  if (!isOneMaterialOnly()) return parsePackList(packList);
  const material = findMaterialByName(materialName);
  return material ? [{ code: material.ccode, quantity }] : [];
}

/** If an item can have only one material, the last one is stored. */
export function formatPacking(packs: readonly Pack[]): PackingColumns {
  if (!isOneMaterialOnly()) return { ...formatPackList(packs), rcpackqty: '' };
  const lastPack = packs.at(-1);
  return {
    rcpacktype: lastPack ? findMaterial(lastPack.code).cdesc : '',
    rcpacktypelist: '',
    rcpackqty: lastPack?.quantity ?? '',
  };
}

/**
 * `before` and `after` are the packing when the user has opened and closed the dialog in which they count materials.
 *
 * A colleague may have changed the stored packing meanwhile. Therefore an increase is added to the stored quantity: if
 * the user has changed 2 cartons to 5, and 4 are stored now, the item gets 7. After a decrease, the item gets the
 * counted quantity. If several items should get the same packing (`areSame`), each gets the quantities of `after`.
 */
export function applyCountedMaterials(
  stored: PackingColumns,
  before: PackingColumns,
  after: PackingColumns,
  areSame = false,
): PackingColumns {
  const getQuantitiesByCode = (packing: PackingColumns) =>
    new Map(packsOf(packing).map(({ code, quantity }) => [code, quantity]));
  const quantitiesBefore = getQuantitiesByCode(before);
  const quantitiesAfter = getQuantitiesByCode(after);
  const newQuantities = getQuantitiesByCode(stored);
  const allCodes = new Set([...quantitiesBefore.keys(), ...quantitiesAfter.keys()]);
  const changedCodes = [...allCodes].filter((code) => quantitiesBefore.get(code) !== quantitiesAfter.get(code));
  if (!changedCodes.length) return pickPackingColumns(stored);
  for (const code of changedCodes) {
    const countedQuantity = quantitiesAfter.get(code);
    const storedQuantity = newQuantities.get(code);
    const addedQuantity = areSame ? 0 : Number(countedQuantity) - Number(quantitiesBefore.get(code));
    if (countedQuantity === undefined) {
      newQuantities.delete(code);
    } else if (storedQuantity && addedQuantity > 0) {
      const newQuantity = (Number(storedQuantity) + addedQuantity).toFixed(2);
      newQuantities.set(code, String(Number(newQuantity))); // without zeros at the end
    } else {
      newQuantities.set(code, countedQuantity);
    }
  }
  return formatPacking([...newQuantities].map(([code, quantity]) => ({ code, quantity })));
}

export const isCratePackingOff = (): boolean => isSettingOn('StopCratePacking');

/** Adds one crate of each kind that the company uses. If an item can have only one material, one crate is enough. */
export function addMissingCrates(packing: PackingColumns): PackingColumns {
  const packs = packsOf(packing);
  const crates = getBufferList('Packing')
    .filter(({ cpacktype: type }) => type === 'Crate')
    .map(({ ccode: code }) => ({ code, quantity: '1' }));
  const isInPacking = (crate: Pack) => packs.some(({ code }) => code === crate.code);
  const hasItsOnlyMaterial = isOneMaterialOnly() && crates.some(isInPacking);
  const missingCrates = hasItsOnlyMaterial ? [] : crates.filter((crate) => !isInPacking(crate));
  return isCratePackingOff() || !missingCrates.length
    ? pickPackingColumns(packing)
    : formatPacking([...packs, ...missingCrates]);
}
