import { type Numeric, toMillimetres } from '#values/units';
import { varcheck } from '#values/varcheck';
import { getBuffer, getBufferList, getParameter, getSetting } from '../codes';
import type { CodeRow } from '../rows';

/** What an inventory line says of its packing and its volume. */
export interface CrateLine {
  /** Pairs of a packing code and its quantity. */
  rcpacktypelist?: string;
  rcpacktype?: string;
  rccube?: string;
}

const allThree = (padding: Numeric): Numeric[] => [padding, padding, padding];

/** By its name, or where that is in the company's own language, by its kind. */
const isCrateCode = ({ cdesc, cpacktype }: CodeRow): boolean => /crate/i.test(`${cdesc} ${cpacktype}`);

const cratesOf = (line: CrateLine): CodeRow[] =>
  (line.rcpacktypelist ?? '')
    .split(',')
    .filter((_, place) => place % 2 === 0)
    .map((code) => getBuffer('Packing', code.trim()).record)
    .filter(isCrateCode);

export function isCrate(line?: CrateLine | null): boolean {
  if (!line) return false;
  if (line.rcpacktypelist) return cratesOf(line).length > 0;
  const crates = getBufferList('Packing').filter(isCrateCode);
  return /crate/i.test(line.rcpacktype ?? '') || crates.some(({ cdesc }) => cdesc && cdesc === line.rcpacktype);
}

/** The sizes of the first crate whose sizes are all known: one company pads each dimension by its own. */
const crateSizes = (line: CrateLine): Numeric[] | undefined =>
  cratesOf(line)
    .map(({ cdepth, cwidth, cheight }) => [cdepth, cwidth, cheight])
    .find((sizes) => sizes.every(varcheck.getValidParseFloatValue));

function usualPadding(line: CrateLine, unit: string): Numeric[] {
  const isImperial = unit === 'in' || unit === 'feet';
  const company = getParameter('CompCode').toLowerCase();
  if (company === 'borvi') return allThree(isImperial ? 50.8 : 50);
  const sizes = company === 'yeq' && crateSizes(line);
  if (sizes) return sizes;
  const padding = getSetting('CratePadding').value;
  if (varcheck.isNum(padding)) return allThree(toMillimetres(padding, unit));
  return allThree(isImperial ? 101.6 : 100);
}

/** The millimetres that length, width and height of a line gain by its crate. The unit is the user's. */
export function cratePadding(line: CrateLine | null | undefined, unit: string, given?: Numeric): Numeric[] {
  if (!line || !isCrate(line)) return allThree(0);
  return varcheck.isNum(given) ? allThree(given) : usualPadding(line, unit);
}
