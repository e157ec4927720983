import type { JobLine } from '#database/rows';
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

/** The columns of an item with its packing materials, its quantity and its volume. */
export type PackingValues = PackingColumns & Pick<JobLine, 'rcest' | 'rccube' | 'rccubetot'>;

type PackingChange = Partial<PackingValues>;

/** A rule that returns the volume of an item from the cartons in which it is packed. */
type CartonRule = (line: PackingValues, cartons: Pack[]) => PackingChange;

const toNumber = (text: string): number => Number.parseFloat(text);
const sum = (numbers: number[]): number => numbers.reduce((total, number) => total + (number || 0), 0);

/**
 * Scales an amount in proportion to a value that has changed. For example, if 2 chairs need 4 cartons, 3 chairs need 6.
 * If the old value was 0 or empty, the amount doesn't change.
 */
export function scaleProportionally(amount: string, oldValue: string, newValue: string, decimals: number): string {
  const scaledAmount = (toNumber(amount) / toNumber(oldValue)) * toNumber(newValue);
  return Number.isFinite(scaledAmount) ? scaledAmount.toFixed(decimals) : amount;
}

/**
 * Returns the packing materials of an item after its quantity or its volume has changed. Their quantities change in
 * proportion: twice as many chairs need twice as much wrap. If only the volume has changed, the number of cartons and
 * crates stays the same. `before` is the item before the change.
 */
function scaleMaterials(line: PackingValues, before: PackingValues): PackingChange {
  const changedColumn = (['rcest', 'rccube'] as const).find(
    (column) => line[column] && line[column] !== before[column],
  );
  if (!changedColumn) return {};
  const isVolumeChanged = changedColumn === 'rccube';
  const scale = (amount: string, decimals = 2) =>
    scaleProportionally(amount, before[changedColumn], line[changedColumn], decimals);
  if (isOneMaterialOnly()) {
    const { rcpacktype: materialName, rcpackqty: quantity } = line;
    const isOtherMaterial = materialName !== before.rcpacktype;
    const isCrate = isCrateMaterial(findMaterialByName(materialName));
    return isOtherMaterial || (isVolumeChanged && isCrate) ? {} : { rcpackqty: scale(quantity) };
  }
  const packs = parsePackList(line.rcpacktypelist).map(({ code, quantity }) => {
    const material = findMaterial(code);
    if (isVolumeChanged && (isCarton(material) || isCrateMaterial(material))) return { code, quantity };
    return { code, quantity: scale(quantity, isCarton(material) ? 0 : 2) };
  });
  return packs.length ? formatPackList(packs) : {};
}

/** Returns the volume of an item that can have only one packing material, if this is a carton. */
function getVolumeOfOnlyCarton({ rcpacktype: materialName, rcpackqty }: PackingValues): PackingChange {
  const material = findMaterialByName(materialName);
  if (!material || !isCarton(material)) return {};
  const cartonVolume = toNumber(material.cmeters);
  const cartonCount = toNumber(rcpackqty) > 0 ? toNumber(rcpackqty) : 1;
  const totalVolume = cartonCount * cartonVolume;
  return totalVolume > 0 ? { rccube: cartonVolume.toFixed(2), rccubetot: totalVolume.toFixed(2) } : {};
}

/**
 * Returns the volume of an item that is packed in cartons. The total volume is the volume of all cartons, and each
 * piece of the item gets an equal share: with 5 cartons for 2 lamps, each lamp has the volume of 2.5 cartons.
 */
const getVolumeOfAllCartons: CartonRule = (line, cartons) => {
  const cartonVolume = sum(
    cartons.map(({ code, quantity }) => toNumber(quantity) * toNumber(findMaterial(code).cmeters)),
  );
  const totalVolume = cartonVolume > 0 ? cartonVolume.toFixed(2) : line.rccubetot;
  const hasVolume = toNumber(line.rccube) > 0;
  return {
    rccubetot: totalVolume,
    ...(hasVolume && { rccube: measures.totalVolume(toNumber(totalVolume) / quantityOf(line)) }),
  };
};

/**
 * Returns the volume of an item that is packed in cartons. The volume of each piece is that of its cartons, whose
 * number is rounded down: 5 cartons for 2 lamps count as 2 for each lamp. With a certain parameter, an item keeps its
 * own volume if each piece needs several cartons.
 */
const getVolumeOfCartonsPerPiece: CartonRule = (line, cartons) => {
  const countForOnePiece = ({ quantity }: Pack) => Math.trunc(toNumber(quantity) / quantityOf(line));
  const cartonVolume = sum(
    cartons.map((carton) => countForOnePiece(carton) * toNumber(findMaterial(carton.code).cmeters)),
  );
  const lastCarton = cartons.at(-1);
  const keepsOwnVolume =
    getParameter('DontUsePackVolIfWrapOrMoreCarton') === 'Y' && lastCarton && countForOnePiece(lastCarton) > 1;
  const volume = cartonVolume > 0 && !keepsOwnVolume ? cartonVolume.toFixed(2) : line.rccube;
  return toNumber(volume) > 0 ? { rccube: volume, rccubetot: measures.totalVolume(volume, quantityOf(line)) } : {};
};

/** Returns the volume of an item from its cartons, by the given rule. Without cartons, the volume may stay. */
function getVolumeOfCartons(line: PackingValues, rule: CartonRule): PackingChange {
  if (isOneMaterialOnly()) return getVolumeOfOnlyCarton(line);
  const cartons = parsePackList(line.rcpacktypelist).filter(({ code }) => isCarton(findMaterial(code)));
  return line.rcpacktypelist ? rule(line, cartons) : {};
}

/**
 * Returns a function that completes a change of an item, such as a new quantity. First the packing materials are scaled
 * to the new quantity or volume. Then the volume is calculated from the cartons by the given rule, because the keypad
 * and the forms divide the cartons among the pieces in different ways.
 */
const createPackingUpdater =
  (rule: CartonRule) =>
  <C extends PackingChange>(change: C, before: PackingValues): C & PackingChange => {
    const changeWithMaterials = { ...change, ...scaleMaterials({ ...before, ...change }, before) };
    return { ...changeWithMaterials, ...getVolumeOfCartons({ ...before, ...changeWithMaterials }, rule) };
  };

/**
 * Adds the new packing and volume of an item to a change that the user has made with the keypad or the step buttons.
 * The total volume is that of all cartons.
 */
export const withUpdatedPackingFromKeypad = createPackingUpdater(getVolumeOfAllCartons);

/**
 * Adds the new packing and volume of an item to a change that the user has made in a form, by counting materials, or by
 * tapping an entry of the catalogue. Each piece has the volume of its whole cartons.
 */
export const addPackingChange = createPackingUpdater(getVolumeOfCartonsPerPiece);
