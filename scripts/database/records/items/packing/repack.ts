import type { Remcost } from '#database/rows';
import { getParameter } from '#session/codes';
import { measures } from '#session/formats/measures';
import { isOneMaterialOnly } from '../adding/itemPacking';
import { quantityOf } from '../quantityOf';
import {
  findMaterial,
  findMaterialByName,
  formatPackList,
  isCarton,
  isCrateMaterial,
  type Pack,
  type PackingColumns,
  parsePackList,
} from './packList';

/*
 * When the quantity or the volume of an item changes, its packing materials change in proportion. When its cartons
 * change, its volume follows from them.
 */

/** The columns that an item needs for this. */
export type PackingValues = PackingColumns & Pick<Remcost, 'rcest' | 'rccube' | 'rccubetot'>;

type PackingChange = Partial<PackingValues>;

/** Returns the volume that an item has because of its cartons. */
type CartonRule = (line: PackingValues, cartons: Pack[]) => PackingChange;

const toNumber = (text: string): number => Number.parseFloat(text);
const sum = (numbers: number[]): number => numbers.reduce((total, number) => total + (number || 0), 0);

/**
 * Scales an amount as a quantity or a volume changes: 4 cartons for 2 chairs are 6 for 3 chairs. If there is no ratio,
 * because the old value was 0 or empty, the amount stays as it is.
 */
export function scaleProportionally(amount: string, oldValue: string, newValue: string, decimals: number): string {
  const scaledAmount = (toNumber(amount) / toNumber(oldValue)) * toNumber(newValue);
  return Number.isFinite(scaledAmount) ? scaledAmount.toFixed(decimals) : amount;
}

/**
 * Returns the packing materials after the item's quantity has changed or, if it hasn't, its volume. The number of
 * cartons and crates doesn't depend on the volume.
 */
function scaleMaterials(line: PackingValues, before: PackingValues): PackingChange {
  const changedColumn = (['rcest', 'rccube'] as const).find(
    (column) => line[column] && line[column] !== before[column],
  );
  if (!changedColumn) return {};
  const isVolume = changedColumn === 'rccube';
  const scale = (amount: string, decimals = 2) =>
    scaleProportionally(amount, before[changedColumn], line[changedColumn], decimals);
  if (isOneMaterialOnly()) {
    const isOtherMaterial = line.rcpacktype !== before.rcpacktype;
    const isCrate = isCrateMaterial(findMaterialByName(line.rcpacktype));
    return isOtherMaterial || (isVolume && isCrate) ? {} : { rcpackqty: scale(line.rcpackqty) };
  }
  const packs = parsePackList(line.rcpacktypelist).map(({ code, quantity }) => {
    const material = findMaterial(code);
    if (isVolume && (isCarton(material) || isCrateMaterial(material))) return { code, quantity };
    return { code, quantity: scale(quantity, isCarton(material) ? 0 : 2) };
  });
  return packs.length ? formatPackList(packs) : {};
}

/** Returns the volume of an item that can have only one material, if this is a carton. */
function getVolumeOfOnlyCarton({ rcpacktype, rcpackqty }: PackingValues): PackingChange {
  const material = findMaterialByName(rcpacktype);
  if (!material || !isCarton(material)) return {};
  const cartonVolume = toNumber(material.cmeters);
  const totalVolume = (toNumber(rcpackqty) > 0 ? toNumber(rcpackqty) : 1) * cartonVolume;
  return totalVolume > 0 ? { rccube: cartonVolume.toFixed(2), rccubetot: totalVolume.toFixed(2) } : {};
}

/** The total volume of the item is that of all its cartons, and each piece gets an equal share. */
const getVolumeOfAllCartons: CartonRule = (line, cartons) => {
  const cartonVolume = sum(
    cartons.map(({ code, quantity }) => toNumber(quantity) * toNumber(findMaterial(code).cmeters)),
  );
  const rccubetot = cartonVolume > 0 ? cartonVolume.toFixed(2) : line.rccubetot;
  return {
    rccubetot,
    ...(toNumber(line.rccube) > 0 && { rccube: measures.totalVolume(toNumber(rccubetot) / quantityOf(line)) }),
  };
};

/**
 * The volume of a piece is that of the whole cartons that it needs: with 5 cartons for 2 lamps, each lamp needs 2. Some
 * offices let an item with several cartons keep its own volume.
 */
const getVolumeOfCartonsPerPiece: CartonRule = (line, cartons) => {
  const countForOnePiece = ({ quantity }: Pack) => Math.trunc(toNumber(quantity) / quantityOf(line));
  const cartonVolume = sum(
    cartons.map((carton) => countForOnePiece(carton) * toNumber(findMaterial(carton.code).cmeters)),
  );
  const lastCarton = cartons.at(-1);
  const keepsOwnVolume =
    getParameter('DontUsePackVolIfWrapOrMoreCarton') === 'Y' && lastCarton && countForOnePiece(lastCarton) > 1;
  const rccube = cartonVolume > 0 && !keepsOwnVolume ? cartonVolume.toFixed(2) : line.rccube;
  return toNumber(rccube) > 0 ? { rccube, rccubetot: measures.totalVolume(rccube, quantityOf(line)) } : {};
};

function getVolumeOfCartons(line: PackingValues, rule: CartonRule): PackingChange {
  if (isOneMaterialOnly()) return getVolumeOfOnlyCarton(line);
  const cartons = parsePackList(line.rcpacktypelist).filter(({ code }) => isCarton(findMaterial(code)));
  return line.rcpacktypelist ? rule(line, cartons) : {};
}

/**
 * Returns a function that completes a change of an item: its materials follow from the new quantity or volume, and its
 * volume follows from the cartons, by the given rule.
 */
const createRepacking =
  (rule: CartonRule) =>
  <C extends PackingChange>(change: C, before: PackingValues): C & PackingChange => {
    const changeWithMaterials = { ...change, ...scaleMaterials({ ...before, ...change }, before) };
    return { ...changeWithMaterials, ...getVolumeOfCartons({ ...before, ...changeWithMaterials }, rule) };
  };

/** Adds the new packing and volume to a change that the user has made with the keypad or the step buttons. */
export const addKeypadPackingChange = createRepacking(getVolumeOfAllCartons);

/** Does the same for a change that comes from a form, from counted materials or from a tap on the catalogue. */
export const addPackingChange = createRepacking(getVolumeOfCartonsPerPiece);
