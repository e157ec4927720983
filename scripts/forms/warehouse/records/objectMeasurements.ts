import type { Code, File, Remcost } from '#database/rows';
import { getParameter, getSetting } from '#session/codes';
import { inventoryTotalUnit, lengthUnit, measures, volumeUnit } from '#session/formats/measures';
import { completeWeights, convertVolume } from '#values/units';
import { type MoveState, shouldShowExtraInfo } from './objectRecords';

/** An object of the warehouse or of a job, with what the screens and reports add to it. */
export type ShownObject = Partial<Code & Remcost> &
  MoveState & {
    /** The container of a warehouse object. For a line of a job, `record` is its object in the warehouse. */
    code?: Partial<Code> | { record: Partial<Code> };
    /** Is set for a line of a job that is shown on the screen, and not in a report. */
    source?: 'jobObjects';
    /** Photos. A photo without its content is loaded when it becomes visible, so a report needs the content. */
    image?: readonly (Partial<File> & { tableID: number })[];
  };

/** Length, width and height. */
type Size = readonly (string | undefined)[];

const sizeOfLine = (row: Partial<Remcost>): Size => [row.rcdepth, row.rcwidth, row.rcheight];
const sizeOfCode = (row: Partial<Code> = {}): Size => [row.cdepth, row.cwidth, row.cheight];

/** Returns the first value that is a number other than 0, or else "0". */
const firstNonZero = (...values: (string | undefined)[]): string => values.find((value) => Number(value)) ?? '0';

/** Returns length, width and height in the user's unit. Each of them comes from the first size that has it. */
const mergeSizes = (...sizes: Size[]): string[] =>
  [0, 1, 2].map((side) => measures.calcMeasure(firstNonZero(...sizes.map((size) => size[side])), true));

/** Returns the unit in which the user reads weights. If they haven't chosen any, it is the unit of the company. */
function getWeightUnit(): string {
  const { value, record } = getSetting('DisplayWeights');
  // This is the unit that the user has chosen, such as "Kgs", or else a letter from the company: "L" for pounds.
  if (value.length > 1) return value;
  return (value || record.cvalue) === 'L' ? 'lbs' : 'kgs';
}

/** Returns the weight of a job's line. If the user prefers volumes to weights, it is in the company's unit. */
function weightOfLine(line: Partial<Remcost>): [weight: string, unit: string] {
  if (inventoryTotalUnit() !== volumeUnit()) return [measures.userMeasure(line, 'remcost'), getWeightUnit()];
  const [kilograms, pounds] = completeWeights(line.rckgs, line.rclbs);
  return getParameter('DisplayWeights') === 'L' ? [pounds, 'lbs'] : [kilograms, 'kgs'];
}

/**
 * Returns the weight of the container if the object is packed. Otherwise returns the weight of the line or of the
 * object.
 */
function weightOf(object: Partial<Code & Remcost>, container?: Partial<Code>): [weight: string, unit: string] {
  if (container) return [measures.userMeasure(container, 'code'), getWeightUnit()];
  const lineWeight = weightOfLine(object);
  const [weight] = lineWeight;
  return Number(weight) ? lineWeight : [firstNonZero(measures.userMeasure(object, 'code')), getWeightUnit()];
}

/**
 * Returns the volume of an object in cubic metres and in cubic feet. If it isn't stored, it is calculated from the
 * size. A job's line has two columns for the volume: `rccube` in the company's unit and `rcothervol` in the other one.
 */
function volumesOf(row: ShownObject, [length, width, height]: readonly string[]) {
  const isInFeet = getParameter('CF') === 'Feet';
  const calculated = measures.calcFromDims(undefined, 'Volume', length, width, height);
  const companyVolumes = { stored: row.rccube, calculated };
  const otherVolumes = { stored: row.rcothervol, calculated: convertVolume(calculated, !isInFeet, 2) };
  const [inMetres, inFeet] = isInFeet ? [otherVolumes, companyVolumes] : [companyVolumes, otherVolumes];
  return {
    metres: firstNonZero(inMetres.stored, row.cmeters, inMetres.calculated),
    feet: firstNonZero(inFeet.stored, row.cothervol, inFeet.calculated),
  };
}

/**
 * Returns size, weight, volume and packing of an object, as its panel shows them. On the screen of a job, the values of
 * its line come first. In a report, those of the warehouse do. The other ones fill in what is missing.
 */
export function calculateMeasurements(row: ShownObject) {
  const isLine = !!row.code && 'record' in row.code;
  const container = isLine ? undefined : (row.code as Partial<Code> | undefined);
  const isLineFirst = !row.code || row.source === 'jobObjects';
  const byPriority = <T>(lineValue: T, objectValue: T): T[] =>
    isLineFirst ? [lineValue, objectValue] : [objectValue, lineValue];
  const size = mergeSizes(...byPriority(sizeOfLine(row), sizeOfCode(row)));
  const outerSize = mergeSizes(sizeOfCode(container), sizeOfLine(row), sizeOfCode(row));
  const [weight, weightUnit] = weightOf(row, container);
  const packInfo = shouldShowExtraInfo() ? ` ${outerSize.join('x')}${lengthUnit()} / ${weight}${weightUnit}` : '';
  const packing = row.rcpackshortcut || row.cpackapply || '';
  return {
    size,
    weight,
    weightUnit,
    ...volumesOf(row, size),
    lbs: firstNonZero(...byPriority(row.rclbs, row.clbs)),
    kgs: firstNonZero(...byPriority(row.rckgs, row.ckgs)),
    casing: container && shouldShowExtraInfo() ? outerSize : undefined,
    /** The container. Its number contains a "P", as in "3P". For a line, the column may hold a pack method instead. */
    pack: /p/i.test(packing) ? (row.cpackapplymore || packing) + packInfo : '',
  };
}
