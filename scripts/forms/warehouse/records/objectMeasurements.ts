import type { JobLine, ReferenceData, StoredFile } from '#database/rows';
import { getParameter, getSetting } from '#session/codes';
import { inventoryTotalUnit, lengthUnit, measures, volumeUnit } from '#session/formats/measures';
import { completeWeights, convertVolume } from '#values/units';
import { type MoveState, shouldShowExtraInfo } from './objectRecords';

/** A work of art in the warehouse or in a job, with what the screens and reports add to it. */
export type ShownObject = Partial<ReferenceData & JobLine> &
  MoveState & {
    /** The container of a warehouse object. For a line of a job, `record` is its object in the warehouse. */
    code?: Partial<ReferenceData> | { record: Partial<ReferenceData> };
    /** Is set for a line of a job that is shown on the screen, and not in a report. */
    source?: 'jobObjects';
    /** Photos. A photo without its content is loaded when it becomes visible, so a report needs the content. */
    image?: readonly (Partial<StoredFile> & { tableID: number })[];
  };

/** Length, width and height. */
type Size = readonly (string | undefined)[];

const sizeInJob = (row: Partial<JobLine>): Size => [row.rcdepth, row.rcwidth, row.rcheight];
const sizeInWarehouse = (row: Partial<ReferenceData> = {}): Size => [row.cdepth, row.cwidth, row.cheight];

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

/** Returns the weight of a job's item. If the user prefers volumes to weights, it is in the company's unit. */
function weightOfLine(line: Partial<JobLine>): [weight: string, unit: string] {
  if (inventoryTotalUnit() !== volumeUnit()) return [measures.userMeasure(line, 'remcost'), getWeightUnit()];
  const [kilograms, pounds] = completeWeights(line.rckgs, line.rclbs);
  return getParameter('DisplayWeights') === 'L' ? [pounds, 'lbs'] : [kilograms, 'kgs'];
}

/** Returns the weight of the container if the object is packed. Otherwise returns the weight of the object itself. */
function weightOf(
  object: Partial<ReferenceData & JobLine>,
  container?: Partial<ReferenceData>,
): [weight: string, unit: string] {
  if (container) return [measures.userMeasure(container, 'code'), getWeightUnit()];
  const lineWeight = weightOfLine(object);
  const [weight] = lineWeight;
  return Number(weight) ? lineWeight : [firstNonZero(measures.userMeasure(object, 'code')), getWeightUnit()];
}

/**
 * Returns the volume of a work of art in cubic metres and in cubic feet. The stored volumes take precedence over those
 * that are calculated from its size. An item of a job stores the volume in the company's unit (`rccube`) and in the
 * other one (`rcothervol`). The warehouse has a column for metres and one for feet.
 */
function volumesOf(object: ShownObject, [length, width, height]: readonly string[]) {
  const companyUsesFeet = getParameter('CF') === 'Feet';
  const calculatedVolume = measures.calcFromDims(undefined, 'Volume', length, width, height);
  const companyUnit = { stored: object.rccube, calculated: calculatedVolume };
  // Metres are converted to feet if the company uses metres, and the other way round.
  const otherUnit = { stored: object.rcothervol, calculated: convertVolume(calculatedVolume, !companyUsesFeet, 2) };
  const [inMetres, inFeet] = companyUsesFeet ? [otherUnit, companyUnit] : [companyUnit, otherUnit];
  const { cmeters: warehouseMetres, cothervol: warehouseFeet } = object;
  return {
    cubicMetres: firstNonZero(inMetres.stored, warehouseMetres, inMetres.calculated),
    cubicFeet: firstNonZero(inFeet.stored, warehouseFeet, inFeet.calculated),
  };
}

/**
 * Returns the size, weight, volume and container of a work of art, as its panel shows them. On the page of a job, the
 * values of the job's item take precedence. In a report, those of the warehouse do. In both cases, missing values are
 * taken from the other row.
 */
export function calculateMeasurements(row: ShownObject) {
  // For an item of a job, `code.record` is its row in the warehouse. Otherwise, `code` is the container of the object.
  const isItemOfJob = !!row.code && 'record' in row.code;
  const container = isItemOfJob ? undefined : (row.code as Partial<ReferenceData> | undefined);
  const prefersItemValues = !row.code || row.source === 'jobObjects';
  const byPriority = <T>(itemValue: T, warehouseValue: T): T[] =>
    prefersItemValues ? [itemValue, warehouseValue] : [warehouseValue, itemValue];
  const size = mergeSizes(...byPriority(sizeInJob(row), sizeInWarehouse(row)));
  const outerSize = mergeSizes(sizeInWarehouse(container), sizeInJob(row), sizeInWarehouse(row));
  const [weight, weightUnit] = weightOf(row, container);
  const outerMeasurements = ` ${outerSize.join('x')}${lengthUnit()} / ${weight}${weightUnit}`;
  const containerNumber = row.rcpackshortcut || row.cpackapply || '';
  // Numbers of containers contain a "P", such as "30001P". For an item of a job, this may be a pack method instead.
  const isInContainer = /p/i.test(containerNumber);
  const containerNumbers = row.cpackapplymore || containerNumber;
  return {
    size,
    weight,
    weightUnit,
    ...volumesOf(row, size),
    lbs: firstNonZero(...byPriority(row.rclbs, row.clbs)),
    kgs: firstNonZero(...byPriority(row.rckgs, row.ckgs)),
    /** The size of the container, if the office has turned on more details. */
    casing: container && shouldShowExtraInfo() ? outerSize : undefined,
    /** The number of the container, or several if containers are packed in each other. May include the outer size. */
    containerText: isInContainer ? containerNumbers + (shouldShowExtraInfo() ? outerMeasurements : '') : '',
  };
}
