import type { JobLine } from '#database/rows';
import { varcheck } from '#values/varcheck';
import { isOneMaterialOnly, splitIntoGroups } from '../adding/itemPacking';
import { toInteger } from '../adding/itemValues';
import { findMaterialByName, isCarton, isCrateMaterial } from '../packing/packList';

export type LineWithPacking = Pick<
  JobLine,
  'rctype' | 'inid' | 'rcpacktype' | 'rcpackqty' | 'rcpacktypelist' | 'rcest' | 'rcactuals'
>;

export interface MaterialTotal {
  code: string;
  estimated: number;
  actual: number;
}

type TotalsByCode = Map<string, MaterialTotal>;

const toNumber = varcheck.getValidParseFloatValue;

/** Half a roll counts as a whole one. */
function addQuantity(totals: TotalsByCode, isUsed: boolean, code: string, quantity: number): void {
  const total = totals.get(code) ?? { code, estimated: 0, actual: 0 };
  const column = isUsed ? 'actual' : 'estimated';
  totals.set(code, { ...total, [column]: Math.round(total[column] + quantity) });
}

function addSingleMaterial(totals: TotalsByCode, isUsed: boolean, line: LineWithPacking): void {
  const { rcpacktype: materialName, rcpackqty: quantityText } = line;
  const material = findMaterialByName(materialName);
  if (!material?.ccode) return;
  const storedQuantity = toNumber(quantityText);
  // If 6 glasses are in one carton, 5 are in 0.83 cartons, which is still one.
  const isContainer = isCarton(material) || isCrateMaterial(material);
  const isPartOfOne = isContainer && storedQuantity > 0 && storedQuantity < 1;
  const quantity = isPartOfOne ? 1 : storedQuantity;
  addQuantity(totals, isUsed, material.ccode, totals.has(material.ccode) ? quantity : Math.trunc(quantity));
}

/** If `hasActualAndEstimated` is set, the packing of actual items counts as used, otherwise as estimated. */
export function sumMaterials(lines: readonly LineWithPacking[], hasActualAndEstimated: boolean): MaterialTotal[] {
  const totals: TotalsByCode = new Map();
  const hasSingleMaterial = isOneMaterialOnly();
  for (const line of lines) {
    const { inid: itemCode, rcest: quantity, rcpacktype: materialName, rcpacktypelist: materials } = line;
    // An item can also be a material itself, such as a packed carton. An actual one always counts as used.
    const isMaterial = line.rctype === 'Packing';
    const isUsed = line.rcactuals === 'A' && (isMaterial || hasActualAndEstimated);
    if (isMaterial) addQuantity(totals, isUsed, itemCode, toInteger(quantity));
    else if (hasSingleMaterial && materialName) addSingleMaterial(totals, isUsed, line);
    else if (!hasSingleMaterial && materials) {
      for (const [materialCode, materialQuantity] of splitIntoGroups(materials, 2))
        if (materialCode) addQuantity(totals, isUsed, materialCode, toNumber(materialQuantity));
    }
  }
  return [...totals.values()];
}
