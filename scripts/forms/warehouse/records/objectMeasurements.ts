import type { JobLine, ReferenceData, StoredFile } from '#database/rows';
import { getParameter, getSetting } from '#session/codes';
import { inventoryTotalUnit, lengthUnit, measures, volumeUnit } from '#session/formats/measures';
import { completeWeights, convertVolume } from '#values/units';
import { type MoveState, shouldShowExtraInfo } from './objectRecords';

export type ShownObject = Partial<ReferenceData & JobLine> &
  MoveState & {
    /** The container of a warehouse object. For a line of a job, `record` is its object in the warehouse. */
    code?: Partial<ReferenceData> | { record: Partial<ReferenceData> };
    /** Is set for a line of a job that is shown on the screen, and not in a report. */
    source?: 'jobObjects';
    /** A photo without its content is loaded when it becomes visible, so a report needs the content. */
    image?: readonly (Partial<StoredFile> & { tableID: number })[];
  };

type Size = readonly (string | undefined)[];

const sizeInJob = (row: Partial<JobLine>): Size => [row.rcdepth, row.rcwidth, row.rcheight];
const sizeInWarehouse = (row: Partial<ReferenceData> = {}): Size => [row.cdepth, row.cwidth, row.cheight];

/** The server may store "0.00" for an unknown value. */
const firstNonZero = (...values: (string | undefined)[]): string => values.find((value) => Number(value)) ?? '0';

/** Returns the sides in the user's unit. Each of them comes from the first size that has it. */
const mergeSizes = (...sizes: Size[]): string[] =>
  [0, 1, 2].map((side) => measures.calcMeasure(firstNonZero(...sizes.map((size) => size[side])), true));

function getWeightUnit(): string {
  const { value, record } = getSetting('DisplayWeights');
  // The user's choice is a unit such as "Kgs". The company's is a letter: "L" for pounds.
  if (value.length > 1) return value;
  return (value || record.cvalue) === 'L' ? 'lbs' : 'kgs';
}

/** If the user prefers volumes to weights, the weight is in the company's unit. */
function weightOfLine(line: Partial<JobLine>): [weight: string, unit: string] {
  if (inventoryTotalUnit() !== volumeUnit()) return [measures.userMeasure(line, 'remcost'), getWeightUnit()];
  const [kilograms, pounds] = completeWeights(line.rckgs, line.rclbs);
  return getParameter('DisplayWeights') === 'L' ? [pounds, 'lbs'] : [kilograms, 'kgs'];
}

function weightOf(
  object: Partial<ReferenceData & JobLine>,
  container?: Partial<ReferenceData>,
): [weight: string, unit: string] {
  if (container) return [measures.userMeasure(container, 'code'), getWeightUnit()];
  const lineWeight = weightOfLine(object);
  const [weight] = lineWeight;
  return Number(weight) ? lineWeight : [firstNonZero(measures.userMeasure(object, 'code')), getWeightUnit()];
}

/** A job stores the volume in the company's unit and in the other one, the warehouse in metres and in feet. */
function volumesOf(object: ShownObject, [length, width, height]: readonly string[]) {
  const companyUsesFeet = getParameter('CF') === 'Feet';
  const calculatedVolume = measures.calcFromDims(undefined, 'Volume', length, width, height);
  const companyUnit = { stored: object.rccube, calculated: calculatedVolume };
  const otherUnit = { stored: object.rcothervol, calculated: convertVolume(calculatedVolume, !companyUsesFeet, 2) };
  const [inMetres, inFeet] = companyUsesFeet ? [otherUnit, companyUnit] : [companyUnit, otherUnit];
  const { cmeters: warehouseMetres, cothervol: warehouseFeet } = object;
  return {
    cubicMetres: firstNonZero(inMetres.stored, warehouseMetres, inMetres.calculated),
    cubicFeet: firstNonZero(inFeet.stored, warehouseFeet, inFeet.calculated),
  };
}

/**
 * On the page of a job, the values of the job's item take precedence. In a report, those of the warehouse do. Missing
 * values are taken from the other row.
 */
export function calculateMeasurements(row: ShownObject) {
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
    casing: container && shouldShowExtraInfo() ? outerSize : undefined,
    containerText: isInContainer ? containerNumbers + (shouldShowExtraInfo() ? outerMeasurements : '') : '',
  };
}
