import { type Numeric, toMillimetres } from '#values/units';
import { varcheck } from '#values/varcheck';
import { getBuffer, getBufferList, getParameter, getSetting } from '../codes';
import type { ReferenceRow } from '../rows';

export interface CrateLine {
  /** The keys of the packing materials, each followed by its quantity: "CR1,1,BOX,2". */
  rcpacktypelist?: string;
  /** The description of the packing, if there is no list. */
  rcpacktype?: string;
  /** The volume. */
  rccube?: string;
}

const forAllDimensions = (padding: Numeric): Numeric[] => [padding, padding, padding];

/** The description may be in another language than English, so the type also counts. */
const isCrateCode = ({ cdesc: description, cpacktype: packingType }: ReferenceRow): boolean =>
  /crate/i.test(`${description} ${packingType}`);

const cratesOf = ({ rcpacktypelist: materialList }: CrateLine): ReferenceRow[] =>
  (materialList ?? '')
    .split(',')
    .filter((_, index) => index % 2 === 0)
    .map((materialCode) => getBuffer('Packing', materialCode.trim()).record)
    .filter(isCrateCode);

export function isCrate(line?: CrateLine | null): boolean {
  if (!line) return false;
  const { rcpacktypelist: materialList, rcpacktype: packing } = line;
  if (materialList) return cratesOf(line).length > 0;
  const allCrates = getBufferList('Packing').filter(isCrateCode);
  const isNameOfCrate = ({ cdesc: crateName }: ReferenceRow) => crateName && crateName === packing;
  return /crate/i.test(packing ?? '') || allCrates.some(isNameOfCrate);
}

const sizesOfFirstCrate = (line: CrateLine): Numeric[] | undefined =>
  cratesOf(line)
    .map(({ cdepth: length, cwidth: width, cheight: height }) => [length, width, height])
    .find((sizes) => sizes.every(varcheck.getValidParseFloatValue));

/** The space that a crate needs in addition to the item, in millimetres for length, width and height. */
function defaultPadding(line: CrateLine, unit: string): Numeric[] {
  const isImperial = unit === 'in' || unit === 'feet';
  const company = getParameter('CompCode').toLowerCase();
  if (company === 'borvi') return forAllDimensions(isImperial ? 50.8 : 50);
  // At "yeq", the sizes of a crate in the reference data are its padding.
  const sizes = company === 'yeq' && sizesOfFirstCrate(line);
  if (sizes) return sizes;
  const paddingSetting = getSetting('CratePadding').value;
  if (varcheck.isNum(paddingSetting)) return forAllDimensions(toMillimetres(paddingSetting, unit));
  return forAllDimensions(isImperial ? 101.6 : 100);
}

/**
 * Returns zeros if the item has no crate. `givenPadding` (in millimetres) replaces the padding from the settings.
 * `unit` is the unit in which the settings give it.
 */
export function cratePaddingOfLine(
  line: CrateLine | null | undefined,
  unit: string,
  givenPadding?: Numeric,
): Numeric[] {
  if (!line || !isCrate(line)) return forAllDimensions(0);
  return varcheck.isNum(givenPadding) ? forAllDimensions(givenPadding) : defaultPadding(line, unit);
}
