import type { SaveRow } from '#database/database';
import type { Remcost } from '#database/rows';

/** What the list, its buttons and the sums read. A whole row has five times as many columns. */
export const lineColumns = [
  'tableID',
  'riid',
  'inid',
  'rctype',
  'rcactuals',
  'rcautocreate',
  'rcdesc',
  'rcno',
  'rclot',
  'rctag',
  'rcbarcode',
  'rcroom',
  'rcto',
  'rcest',
  'rccube',
  'rccubetot',
  'rckgs',
  'rclbs',
  'rckgstotal',
  'rclbstotal',
  'rcdepth',
  'rcwidth',
  'rcheight',
  'rcpacktype',
  'rcpackshortcut',
  'rccondition',
  'rccurrentcondition',
  'rcspecial',
  'rchasimage',
  'rcitemcolour',
  'rcclientref',
  'rcparent',
] as const satisfies (keyof Remcost)[];

/** One entry of a job's goods, as the screen holds it. */
export type Line = Pick<Remcost, (typeof lineColumns)[number]>;

/** The columns to write into one line; the others stay as they are. */
export type LineChange = SaveRow<'Remcost'> & { tableID: number };

/** The estimate of the survey, or what was really packed. */
export type InventoryMode = 'E' | 'A';

export const modeOf = ({ rcactuals }: Pick<Line, 'rcactuals'>): InventoryMode => (rcactuals === 'A' ? 'A' : 'E');

/** Furniture and cartons: vehicles and a client's assets are no part of a job's volume. */
export const isFurnitureOrPacking = ({ rctype }: Pick<Line, 'rctype'>): boolean =>
  rctype === 'Furniture' || rctype === 'Packing';

/** The good of the catalogue from which a line was made. */
export const catalogueKeyOfLine = ({ rctype, inid }: Line): string => `${rctype} ${inid}`;

/** In asset management: what the barcoded items are items of. */
export const isProduct = ({ rctype, rcactuals }: Pick<Line, 'rctype' | 'rcactuals'>): boolean =>
  rctype === 'Object' && rcactuals === 'E';

export const itemNumberOf = ({ rcno }: Pick<Line, 'rcno'>): number => Number.parseInt(rcno, 10) || 0;

export const hasDimensions = ({ rcdepth, rcwidth, rcheight }: Line): boolean =>
  Number(rcdepth) * Number(rcwidth) * Number(rcheight) > 0;
