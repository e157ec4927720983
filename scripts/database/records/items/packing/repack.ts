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
  isCrateCode,
  type Pack,
  type PackingColumns,
  parsePackList,
} from './packList';

/** What the recalculation reads of a line. */
export type PackingValues = PackingColumns & Pick<Remcost, 'rcest' | 'rccube' | 'rccubetot'>;

type Change = Partial<PackingValues>;
type CartonRule = (line: PackingValues, cartons: Pack[]) => Change;

const number = (text: string): number => Number.parseFloat(text);
const sum = (numbers: number[]): number => numbers.reduce((total, one) => total + (one || 0), 0);

/** Without a ratio, as from a quantity or a volume of 0, the amount stays. */
export function proRata(amount: string, from: string, to: string, decimals: number): string {
  const scaled = (number(amount) / number(from)) * number(to);
  return Number.isFinite(scaled) ? scaled.toFixed(decimals) : amount;
}

/** Materials follow the quantity, or else the volume; cartons and crates don't grow with the volume. */
function rescaled(line: PackingValues, before: PackingValues): Change {
  const by = (['rcest', 'rccube'] as const).find((column) => line[column] && line[column] !== before[column]);
  if (!by) return {};
  const scale = (amount: string, decimals = 2) => proRata(amount, before[by], line[by], decimals);
  if (isOneMaterialOnly()) {
    const stays =
      line.rcpacktype !== before.rcpacktype || (by === 'rccube' && isCrateCode(findMaterialByName(line.rcpacktype)));
    return stays ? {} : { rcpackqty: scale(line.rcpackqty) };
  }
  const packs = parsePackList(line.rcpacktypelist).map(({ code, quantity }) => {
    const row = findMaterial(code);
    if (by === 'rccube' && (isCarton(row) || isCrateCode(row))) return { code, quantity };
    return { code, quantity: scale(quantity, isCarton(row) ? 0 : 2) };
  });
  return packs.length ? formatPackList(packs) : {};
}

function oneKindOfCarton({ rcpacktype, rcpackqty }: PackingValues): Change {
  const carton = findMaterialByName(rcpacktype);
  if (!carton || !isCarton(carton)) return {};
  const each = number(carton.cmeters);
  const total = (number(rcpackqty) > 0 ? number(rcpackqty) : 1) * each;
  return total > 0 ? { rccube: each.toFixed(2), rccubetot: total.toFixed(2) } : {};
}

/** The line is as large as all its cartons. */
const allCartons: CartonRule = (line, cartons) => {
  const total = sum(cartons.map(({ code, quantity }) => number(quantity) * number(findMaterial(code).cmeters)));
  const rccubetot = total > 0 ? total.toFixed(2) : line.rccubetot;
  return {
    rccubetot,
    ...(number(line.rccube) > 0 && { rccube: measures.totalVolume(number(rccubetot) / quantityOf(line)) }),
  };
};

/** Each piece is as large as the whole cartons that fall to it. */
const cartonsOfOnePiece: CartonRule = (line, cartons) => {
  const countOf = ({ quantity }: Pack) => Math.trunc(number(quantity) / quantityOf(line));
  const volume = sum(cartons.map((carton) => countOf(carton) * number(findMaterial(carton.code).cmeters)));
  const last = cartons.at(-1);
  const keepsOwn = getParameter('DontUsePackVolIfWrapOrMoreCarton') === 'Y' && last && countOf(last) > 1;
  const rccube = volume > 0 && !keepsOwn ? volume.toFixed(2) : line.rccube;
  return number(rccube) > 0 ? { rccube, rccubetot: measures.totalVolume(rccube, quantityOf(line)) } : {};
};

function cartonVolume(line: PackingValues, rule: CartonRule): Change {
  if (isOneMaterialOnly()) return oneKindOfCarton(line);
  const cartons = parsePackList(line.rcpacktypelist).filter(({ code }) => isCarton(findMaterial(code)));
  return line.rcpacktypelist ? rule(line, cartons) : {};
}

const repack =
  (rule: CartonRule) =>
  <C extends Change>(change: C, before: PackingValues): C & Change => {
    const packing = { ...change, ...rescaled({ ...before, ...change }, before) };
    return { ...packing, ...cartonVolume({ ...before, ...packing }, rule) };
  };

/** Completes a change by the keypad or a step button with the packing and the volume that follow from it. */
export const updatePacking = repack(allCartons);

/** The same for a change that comes from a form, from counted materials or from one more tap. */
export const repackEdited = repack(cartonsOfOnePiece);
