import type { SaveRow } from '#database/database';
import type { Remcost } from '#database/rows';

/**
 * The columns of a line that the inventory screen reads for its list, buttons and totals. A job may have thousands of
 * lines, and a whole row has five times as many columns.
 */
export const lineColumns = [
  'tableID',
  'riid', // the line's key at the office
  'inid', // the key of the catalogue entry
  'rctype', // "Furniture", "Packing", "Vehicle" or "Object"
  'rcactuals', // "A" for an actual line, "E" for an estimated one
  'rcautocreate', // "Y" for a packing material that the app has calculated
  'rcdesc',
  'rcno', // the item number
  'rclot', // the colour of the lot
  'rctag', // the number of the lot
  'rcbarcode',
  'rcroom',
  'rcto', // the destination, such as "Store"
  'rcest', // the quantity
  'rccube', // the volume of one piece
  'rccubetot', // the volume of all pieces
  'rckgs',
  'rclbs',
  'rckgstotal',
  'rclbstotal',
  'rcdepth',
  'rcwidth',
  'rcheight',
  'rcpacktype', // the packing materials, as text
  'rcpackshortcut', // the codes of the pack methods
  'rccondition', // the condition at the origin
  'rccurrentcondition', // the condition at the destination
  'rcspecial',
  'rchasimage',
  'rcitemcolour',
  'rcclientref',
  'rcparent',
] as const satisfies (keyof Remcost)[];

/** A line of the inventory, as the screen holds it in memory. */
export type InventoryLine = Pick<Remcost, (typeof lineColumns)[number]>;

/** The columns to write into one line. All other columns stay as they are. */
export type LineChange = SaveRow<'Remcost'> & { tableID: number };

/** "E" for the estimate of the survey, "A" for the actual items that were packed. */
export type InventoryMode = 'E' | 'A';

export const modeOf = ({ rcactuals }: Pick<InventoryLine, 'rcactuals'>): InventoryMode =>
  rcactuals === 'A' ? 'A' : 'E';

/** Only furniture and cartons count towards a job's volume. Vehicles and a client's assets don't. */
export const isFurnitureOrPacking = ({ rctype }: Pick<InventoryLine, 'rctype'>): boolean =>
  rctype === 'Furniture' || rctype === 'Packing';

/**
 * Whether the app itself has added the line, for a material in which items are packed. The inventory hides such lines.
 */
export const isCalculatedMaterial = ({ rcautocreate }: Pick<InventoryLine, 'rcautocreate'>): boolean =>
  rcautocreate === 'Y';

/** Identifies the catalogue entry from which the line was added. */
export const catalogueKeyOfLine = ({ rctype, inid }: InventoryLine): string => `${rctype} ${inid}`;

/** Whether the line is a product of asset management, such as "Office chair". Its items are chairs with barcodes. */
export const isProduct = ({ rctype, rcactuals }: Pick<InventoryLine, 'rctype' | 'rcactuals'>): boolean =>
  rctype === 'Object' && rcactuals === 'E';

export const itemNumberOf = ({ rcno }: Pick<InventoryLine, 'rcno'>): number => Number.parseInt(rcno, 10) || 0;

export const hasDimensions = ({ rcdepth, rcwidth, rcheight }: InventoryLine): boolean =>
  Number(rcdepth) * Number(rcwidth) * Number(rcheight) > 0;
