import type { Remcost } from '#database/rows';
import { getBufferList } from '#session/codes';
import { varcheck } from '#values/varcheck';
import { isOneMaterialOnly, splitIntoGroups } from '../adding/itemPacking';
import { toInteger } from '../adding/itemValues';

/** The columns of an inventory line that say in which materials it is packed. */
export type LineWithPacking = Pick<
  Remcost,
  'rctype' | 'inid' | 'rcpacktype' | 'rcpackqty' | 'rcpacktypelist' | 'rcest' | 'rcactuals'
>;

/** How much of a packing material an inventory needs by the estimate, and how much the crew has used. */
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

/** Adds the material of an item that can have only one. */
function addSingleMaterial(totals: TotalsByCode, isUsed: boolean, line: LineWithPacking): void {
  const code = getBufferList('Packing').find(({ cdesc }) => cdesc === line.rcpacktype)?.ccode;
  if (!code) return;
  const quantity = totals.has(code) ? toNumber(line.rcpackqty) : toInteger(line.rcpackqty);
  addQuantity(totals, isUsed, code, quantity);
}

/**
 * Returns how much of each packing material these inventory lines need. If `both` the estimated and the actual
 * inventory are given, the packing of actual items counts as used, and that of estimated items as needed.
 */
export function sumMaterials(lines: readonly LineWithPacking[], both: boolean): MaterialTotal[] {
  const totals: TotalsByCode = new Map();
  const hasSingleMaterial = isOneMaterialOnly();
  for (const line of lines) {
    const isMaterial = line.rctype === 'Packing';
    const isUsed = line.rcactuals === 'A' && (isMaterial || both);
    if (isMaterial) addQuantity(totals, isUsed, line.inid, toInteger(line.rcest));
    else if (hasSingleMaterial && line.rcpacktype) addSingleMaterial(totals, isUsed, line);
    else if (!hasSingleMaterial && line.rcpacktypelist) {
      for (const [code, quantity] of splitIntoGroups(line.rcpacktypelist, 2))
        if (code) addQuantity(totals, isUsed, code, toNumber(quantity));
    }
  }
  return [...totals.values()];
}
