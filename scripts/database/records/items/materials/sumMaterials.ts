import type { Remcost } from '#database/rows';
import { getBufferList } from '#session/codes';
import { varcheck } from '#values/varcheck';
import { toInteger } from '../adding/itemFigures';
import { isOneMaterialOnly, splitIntoGroups } from '../adding/itemPacking';

/** What an inventory line says of its packing. */
export type LineWithPacking = Pick<
  Remcost,
  'rctype' | 'inid' | 'rcpacktype' | 'rcpackqty' | 'rcpacktypelist' | 'rcest' | 'rcactuals'
>;

/** How much of one packing material an inventory takes: by the survey, and by what the crew has packed. */
export interface MaterialTotal {
  code: string;
  estimated: number;
  actual: number;
}

type Totals = Map<string, MaterialTotal>;

const decimal = varcheck.getValidParseFloatValue;

/** Half a roll counts as a whole one. */
function add(totals: Totals, isUsed: boolean, code: string, quantity: number): void {
  const total = totals.get(code) ?? { code, estimated: 0, actual: 0 };
  const figure = isUsed ? 'actual' : 'estimated';
  totals.set(code, { ...total, [figure]: Math.round(total[figure] + quantity) });
}

function addOnePack(totals: Totals, isUsed: boolean, line: LineWithPacking): void {
  const code = getBufferList('Packing').find(({ cdesc }) => cdesc === line.rcpacktype)?.ccode;
  if (code) add(totals, isUsed, code, totals.has(code) ? decimal(line.rcpackqty) : toInteger(line.rcpackqty));
}

/**
 * Adds up the packing of inventory lines, by material. What goods are packed in is what they need; with `both` inventories,
 * the survey tells that, and the crew's packing is what was used.
 */
export function sumMaterials(lines: readonly LineWithPacking[], both: boolean): MaterialTotal[] {
  const totals: Totals = new Map();
  const isSingle = isOneMaterialOnly();
  for (const line of lines) {
    const isLoose = line.rctype === 'Packing';
    const isUsed = line.rcactuals === 'A' && (isLoose || both);
    if (isLoose) add(totals, isUsed, line.inid, toInteger(line.rcest));
    else if (isSingle && line.rcpacktype) addOnePack(totals, isUsed, line);
    else if (!isSingle && line.rcpacktypelist) {
      for (const [code, quantity] of splitIntoGroups(line.rcpacktypelist, 2))
        if (code) add(totals, isUsed, code, decimal(quantity));
    }
  }
  return [...totals.values()];
}
