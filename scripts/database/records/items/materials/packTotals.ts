import type { Remcost } from '#database/rows';
import { getBufferList } from '#session/codes';
import { varcheck } from '#values/varcheck';
import { whole } from '../adding/itemFigures';
import { grouped, isSinglePack } from '../adding/itemPacking';

/** What an inventory line says of its packing. */
export type PackedLine = Pick<
  Remcost,
  'rctype' | 'inid' | 'rcpacktype' | 'rcpackqty' | 'rcpacktypelist' | 'rcest' | 'rcactuals'
>;

/** How much of one packing material an inventory takes. */
export interface PackTotal {
  code: string;
  quantity: number;
  /** Of materials that are lines of their own: how many were estimated and how many are there. */
  estimated?: number;
  actual?: number;
}

const decimal = varcheck.getValidParseFloatValue;

/** Packing of an item; half a roll counts as a whole one. */
function addPacks(totals: Map<string, PackTotal>, code: string, quantity: number): void {
  totals.set(code, { code, quantity: Math.round((totals.get(code)?.quantity ?? 0) + quantity) });
}

function addOnePack(totals: Map<string, PackTotal>, { rcpacktype, rcpackqty }: PackedLine): void {
  const code = getBufferList('Packing').find(({ cdesc }) => cdesc === rcpacktype)?.ccode;
  if (code) addPacks(totals, code, totals.has(code) ? decimal(rcpackqty) : whole(rcpackqty));
}

function addMaterial(totals: Map<string, PackTotal>, { inid: code, rcest, rcactuals }: PackedLine): void {
  const { quantity, estimated, actual } = totals.get(code) ?? { quantity: 0, estimated: 0, actual: 0 };
  const more = whole(rcest);
  totals.set(code, {
    code,
    quantity: quantity + more,
    estimated: rcactuals === 'E' ? (estimated ?? 0) + more : estimated,
    actual: rcactuals === 'A' ? (actual ?? 0) + more : actual,
  });
}

/** Adds up the packing of inventory lines, by material. */
export function packTotals(lines: readonly PackedLine[]): PackTotal[] {
  const totals = new Map<string, PackTotal>();
  const isSingle = isSinglePack();
  for (const line of lines) {
    if (line.rctype === 'Packing') addMaterial(totals, line);
    else if (isSingle && line.rcpacktype) addOnePack(totals, line);
    else if (!isSingle && line.rcpacktypelist) {
      for (const [code, quantity] of grouped(line.rcpacktypelist, 2))
        if (code) addPacks(totals, code, decimal(quantity));
    }
  }
  return [...totals.values()];
}
