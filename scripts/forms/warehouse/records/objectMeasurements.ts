import type { Code, File, Remcost } from '#database/rows';
import { getParameter, getSetting } from '#session/codes';
import { lengthUnit, measures, measureUnit, volumeUnit } from '#session/formats/measures';
import { completeWeights, convertVolume } from '#values/units';
import { type MoveState, shouldShowExtraInfo } from './objectRecords';

/** Either form of an object, with what the screens and reports add to it. */
export type ShownObject = Partial<Code & Remcost> &
  MoveState & {
    /** For a job's line the entry of its own Object code, for a warehouse object its container. */
    code?: Partial<Code> | { record: Partial<Code> };
    source?: 'jobObjects';
    /** A file without its content is loaded while it is in sight, which never happens on paper. */
    image?: readonly (Partial<File> & { tableID: number })[];
  };

/** Length, width and height. */
type Size = readonly (string | undefined)[];

const ofLine = (row: Partial<Remcost>): Size => [row.rcdepth, row.rcwidth, row.rcheight];
const ofCode = (row: Partial<Code> = {}): Size => [row.cdepth, row.cwidth, row.cheight];

const firstFigure = (...figures: (string | undefined)[]): string => figures.find((figure) => Number(figure)) ?? '0';

/** Each side from the first source that has it, in the user's unit. */
const sizeFrom = (...sources: Size[]): string[] =>
  [0, 1, 2].map((side) => measures.calcMeasure(firstFigure(...sources.map((size) => size[side])), true));

function usualUnit(): string {
  const { value, record } = getSetting('DisplayWeights');
  // Where the user has no preference, the company's letter stands there.
  return value.length > 1 ? value : (value || record.cvalue) === 'L' ? 'lbs' : 'kgs';
}

/** What a line itself weighs; where lists show volumes, in the company's unit. */
function ownWeight(line: Partial<Remcost>): [weight: string, unit: string] {
  if (measureUnit() !== volumeUnit()) return [measures.userMeasure(line, 'remcost'), usualUnit()];
  const [kilograms, pounds] = completeWeights(line.rckgs, line.rclbs);
  return getParameter('DisplayWeights') === 'L' ? [pounds, 'lbs'] : [kilograms, 'kgs'];
}

/** Of what is in a case, the case's; else the line's own, or what the warehouse knows. */
function weightOf(object: Partial<Code & Remcost>, container?: Partial<Code>): [weight: string, unit: string] {
  if (container) return [measures.userMeasure(container, 'code'), usualUnit()];
  const own = ownWeight(object);
  return Number(own[0]) ? own : [firstFigure(measures.userMeasure(object, 'code')), usualUnit()];
}

/** In cubic metres and in cubic feet, as it is stored or follows from the sides. */
function volumesOf(row: ShownObject, [length, width, height]: readonly string[]) {
  const isInFeet = getParameter('CF') === 'Feet';
  const box = measures.calcFromDims(undefined, 'Volume', length, width, height);
  const figures = [[row.rccube, box] as const, [row.rcothervol, convertVolume(box, !isInFeet, 2)] as const];
  const [[metres, boxMetres] = [], [feet, boxFeet] = []] = isInFeet ? figures.toReversed() : figures;
  return { metres: firstFigure(metres, row.cmeters, boxMetres), feet: firstFigure(feet, row.cothervol, boxFeet) };
}

/** What has to be worked out for the panel: sizes, weights, volumes and the line about the packing. */
export function calculateMeasurements(row: ShownObject) {
  const isLine = !!row.code && 'record' in row.code;
  const container = isLine ? undefined : (row.code as Partial<Code> | undefined);
  const isLineFirst = !row.code || row.source === 'jobObjects';
  const inOrder = <T>(line: T, object: T): T[] => (isLineFirst ? [line, object] : [object, line]);
  const size = sizeFrom(...inOrder(ofLine(row), ofCode(row)));
  const outer = sizeFrom(ofCode(container), ofLine(row), ofCode(row));
  const [weight, weightUnit] = weightOf(row, container);
  const packInfo = shouldShowExtraInfo() ? ` ${outer.join('x')}${lengthUnit()} / ${weight}${weightUnit}` : '';
  const packing = row.rcpackshortcut || row.cpackapply || '';
  return {
    size,
    weight,
    weightUnit,
    ...volumesOf(row, size),
    lbs: firstFigure(...inOrder(row.rclbs, row.clbs)),
    kgs: firstFigure(...inOrder(row.rckgs, row.ckgs)),
    casing: container && shouldShowExtraInfo() ? outer : undefined,
    /** A line's column may hold a pack method: only containers have a "P". */
    pack: /p/i.test(packing) ? (row.cpackapplymore || packing) + packInfo : '',
  };
}
