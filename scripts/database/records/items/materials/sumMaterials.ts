import type { JobLine } from '#database/rows';
import { getBufferList } from '#session/codes';
import { varcheck } from '#values/varcheck';
import { isOneMaterialOnly, splitIntoGroups } from '../adding/itemPacking';
import { toInteger } from '../adding/itemValues';

/** The columns of an inventory item that say in which materials it is packed. */
export type LineWithPacking = Pick<
  JobLine,
  'rctype' | 'inid' | 'rcpacktype' | 'rcpackqty' | 'rcpacktypelist' | 'rcest' | 'rcactuals'
>;

/** The estimated and the actually used quantity of a packing material, such as cartons, for a whole inventory. */
export interface MaterialTotal {
  code: string;
  estimated: number;
  actual: number;
}

type TotalsByCode = Map<string, MaterialTotal>;

const toNumber = varcheck.getValidParseFloatValue;

/** Adds a quantity to the total of a material. The total is rounded, so that half a roll counts as a whole one. */
function addQuantity(totals: TotalsByCode, isUsed: boolean, code: string, quantity: number): void {
  const total = totals.get(code) ?? { code, estimated: 0, actual: 0 };
  const column = isUsed ? 'actual' : 'estimated';
  totals.set(code, { ...total, [column]: Math.round(total[column] + quantity) });
}

/** Adds the packing material of an item, if the company allows only one material for each item. */
function addSingleMaterial(totals: TotalsByCode, isUsed: boolean, line: LineWithPacking): void {
  const { rcpacktype: materialName, rcpackqty: quantityText } = line;
  const code = getBufferList('Packing').find(({ cdesc: name }) => name === materialName)?.ccode;
  if (!code) return;
  const quantity = totals.has(code) ? toNumber(quantityText) : toInteger(quantityText);
  addQuantity(totals, isUsed, code, quantity);
}

/**
 * Returns how much of each packing material, such as cartons, is needed for these inventory items. If there are both
 * actual and estimated items, the packing of the actual ones counts as used, and that of the others as estimated. If
 * all items are of the same kind, their packing counts as estimated.
 */
export function sumMaterials(lines: readonly LineWithPacking[], hasActualAndEstimated: boolean): MaterialTotal[] {
  const totals: TotalsByCode = new Map();
  const hasSingleMaterial = isOneMaterialOnly();
  for (const line of lines) {
    const { inid: itemCode, rcest: quantity, rcpacktype: materialName, rcpacktypelist: materials } = line;
    // An inventory item can also be a material itself, such as a packed carton. An actual one always counts as used.
    const isMaterial = line.rctype === 'Packing';
    const isUsed = line.rcactuals === 'A' && (isMaterial || hasActualAndEstimated);
    if (isMaterial) addQuantity(totals, isUsed, itemCode, toInteger(quantity));
    else if (hasSingleMaterial && materialName) addSingleMaterial(totals, isUsed, line);
    else if (!hasSingleMaterial && materials) {
      // A list such as "CTN,3,WRAP,2".
      for (const [materialCode, materialQuantity] of splitIntoGroups(materials, 2))
        if (materialCode) addQuantity(totals, isUsed, materialCode, toNumber(materialQuantity));
    }
  }
  return [...totals.values()];
}
