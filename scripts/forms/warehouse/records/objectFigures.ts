import type { Code, File, Remcost } from '#database/rows';
import { getSetting, parameter } from '#session/codes';
import { measures } from '#session/formats/measures';
import { type Moved, showsExtraInfo } from './objectRecords';

/** Either form of an object, with what the screens and reports add to it. */
export type ShownObject = Partial<Code & Remcost> &
  Moved & {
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

/** Each side from the first source that has it, in the user's unit. */
const sizeFrom = (...sources: Size[]): string[] =>
  [0, 1, 2].map((side) => measures.calcMeasure(sources.find((size) => size[side])?.[side] ?? '0', true));

export const lineSize = (line: Partial<Remcost>): string[] => sizeFrom(ofLine(line));

export const lengthUnit = (): string => getSetting('PreferredMeasure').value;

export function weightUnit(): string {
  const { value, record } = getSetting('DisplayWeights');
  return value || (record.cvalue === 'L' ? 'lbs' : 'kgs');
}

function linksOf({ code }: ShownObject): { record?: Partial<Code>; container?: Partial<Code> } {
  if (!code) return {};
  const { record } = code as { record?: Partial<Code> };
  if (!record) return { container: code as Partial<Code> };
  // The code buffer answers a blank record for a code that it doesn't have.
  return record.ccode ? { record } : {};
}

function ownFigures(row: ShownObject) {
  const { record, container } = linksOf(row);
  if (record && row.source === 'jobObjects')
    return { size: sizeFrom(ofLine(row), ofCode(record), ofCode(row)), lbs: row.rclbs, kgs: row.rckgs };
  if (record) return { size: sizeFrom(ofCode(record), ofCode(row)), lbs: record.clbs, kgs: record.ckgs };
  return {
    size: container ? sizeFrom(ofCode(row)) : sizeFrom(ofLine(row), ofCode(row)),
    lbs: row.clbs || row.rclbs || '0',
    kgs: row.ckgs || row.rckgs || '0',
  };
}

/** What the panel has to work out: sizes, weights, volumes and the line about the packing. */
export function figuresOf(row: ShownObject) {
  const { record, container } = linksOf(row);
  const outer = sizeFrom(ofCode(container), ofLine(row), ofCode(row));
  const { code: _, ...own } = row;
  const weight = container
    ? measures.userMeasure(container, 'code')
    : measures.userMeasure(own, 'remcost') || measures.userMeasure(own, 'code');
  const packInfo = showsExtraInfo() ? ` ${outer.join('x')}${lengthUnit()} / ${weight}${weightUnit()}` : '';
  const packing = row.rcpackshortcut || row.cpackapply || '';
  const isInFeet = parameter('CF') === 'Feet';
  return {
    ...ownFigures(row),
    casing: container && showsExtraInfo() ? outer : undefined,
    /** A line's column may hold a pack method: only containers have a "P". */
    pack: /p/i.test(packing) ? (row.cpackapplymore || packing) + packInfo : '',
    metres: (isInFeet ? row.rcothervol : row.rccube) || row.cmeters || '0',
    feet: (isInFeet ? row.rccube : row.rcothervol) || row.cothervol || '0',
    owner: row.rcowner || row.ccarton || record?.ccarton,
    description: row.rcpackdesc || row.cdiaryname || record?.cdiaryname,
  };
}
