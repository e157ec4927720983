import type { Remcost } from '#database/rows';
import { parameter } from '#session/codes';
import { measures } from '#session/formats/measures';
import { isSinglePack } from '../adding/itemPacking';
import { pieceCount } from '../pieceCount';
import { isCarton, isCrateCode, listed, material, materialNamed, type Pack, type Packed, pairsOf } from './packList';

/** What the recalculation reads of a line. */
export type Figures = Packed & Pick<Remcost, 'rcest' | 'rccube' | 'rccubetot'>;

type Change = Partial<Figures>;
type CartonRule = (line: Figures, cartons: Pack[]) => Change;

const number = (text: string): number => Number.parseFloat(text);
const sum = (numbers: number[]): number => numbers.reduce((total, one) => total + (one || 0), 0);

/** Without a ratio, as from a quantity or a volume of 0, the amount stays. */
export function proRata(amount: string, from: string, to: string, decimals: number): string {
  const scaled = (number(amount) / number(from)) * number(to);
  return Number.isFinite(scaled) ? scaled.toFixed(decimals) : amount;
}

/** Materials follow the quantity, or else the volume; cartons and crates don't grow with the volume. */
function rescaled(line: Figures, before: Figures): Change {
  const by = (['rcest', 'rccube'] as const).find((column) => line[column] && line[column] !== before[column]);
  if (!by) return {};
  const scale = (amount: string, decimals = 2) => proRata(amount, before[by], line[by], decimals);
  if (isSinglePack()) {
    const stays =
      line.rcpacktype !== before.rcpacktype || (by === 'rccube' && isCrateCode(materialNamed(line.rcpacktype)));
    return stays ? {} : { rcpackqty: scale(line.rcpackqty) };
  }
  const packs = pairsOf(line.rcpacktypelist).map(({ code, quantity }) => {
    const row = material(code);
    if (by === 'rccube' && (isCarton(row) || isCrateCode(row))) return { code, quantity };
    return { code, quantity: scale(quantity, isCarton(row) ? 0 : 2) };
  });
  return packs.length ? listed(packs) : {};
}

function oneKindOfCarton({ rcpacktype, rcpackqty }: Figures): Change {
  const carton = materialNamed(rcpacktype);
  if (!carton || !isCarton(carton)) return {};
  const each = number(carton.cmeters);
  const total = (number(rcpackqty) > 0 ? number(rcpackqty) : 1) * each;
  return total > 0 ? { rccube: each.toFixed(2), rccubetot: total.toFixed(2) } : {};
}

/** The line is as large as all its cartons. */
const allCartons: CartonRule = (line, cartons) => {
  const total = sum(cartons.map(({ code, quantity }) => number(quantity) * number(material(code).cmeters)));
  const rccubetot = total > 0 ? total.toFixed(2) : line.rccubetot;
  return {
    rccubetot,
    ...(number(line.rccube) > 0 && { rccube: measures.volumeOf(number(rccubetot) / pieceCount(line)) }),
  };
};

/** Each piece is as large as the whole cartons that fall to it. */
const cartonsOfOnePiece: CartonRule = (line, cartons) => {
  const countOf = ({ quantity }: Pack) => Math.trunc(number(quantity) / pieceCount(line));
  const volume = sum(cartons.map((carton) => countOf(carton) * number(material(carton.code).cmeters)));
  const last = cartons.at(-1);
  const keepsOwn = parameter('DontUsePackVolIfWrapOrMoreCarton') === 'Y' && last && countOf(last) > 1;
  const rccube = volume > 0 && !keepsOwn ? volume.toFixed(2) : line.rccube;
  return number(rccube) > 0 ? { rccube, rccubetot: measures.volumeOf(rccube, pieceCount(line)) } : {};
};

function cartonVolume(line: Figures, rule: CartonRule): Change {
  if (isSinglePack()) return oneKindOfCarton(line);
  const cartons = pairsOf(line.rcpacktypelist).filter(({ code }) => isCarton(material(code)));
  return line.rcpacktypelist ? rule(line, cartons) : {};
}

const repack =
  (rule: CartonRule) =>
  <C extends Change>(change: C, before: Figures): C & Change => {
    const packing = { ...change, ...rescaled({ ...before, ...change }, before) };
    return { ...packing, ...cartonVolume({ ...before, ...packing }, rule) };
  };

/** Completes a change by the keypad or a step button with the packing and the volume that follow from it. */
export const updatePacking = repack(allCartons);

/** The same for a change that comes from a form, from counted materials or from one more tap. */
export const repackEdited = repack(cartonsOfOnePiece);
