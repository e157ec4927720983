import type { SaveRow } from '#database/database';
import type { JobLine } from '#database/rows';

/**
 * The list only reads what it needs, because a job may have thousands of items, and a whole row has five times as many
 * columns.
 */
export const itemListColumns = [
  'tableID',
  'riid', // the key of the item on the server
  'inid', // the key of the catalogue entry
  'rctype', // "Furniture", "Packing", "Vehicle" or "Object"
  'rcactuals', // "A" for an actual item, "E" for an estimated one
  'rcautocreate', // "Y" for a packing material that the app has calculated
  'rcdesc', // the name
  'rcno', // the item number
  'rclot', // the colour of the lot
  'rctag', // the number of the lot
  'rcbarcode',
  'rcroom',
  'rcto', // the destination, such as "Store"
  'rcest', // the quantity
  'rccube', // the volume of one piece
  'rccubetot', // the volume of all pieces
  'rckgs', // the weight of one piece
  'rclbs',
  'rckgstotal', // the weight of all pieces
  'rclbstotal',
  'rcdepth',
  'rcwidth',
  'rcheight',
  'rcpacktype', // the packing materials, as text
  'rcpackshortcut', // the codes of the pack methods
  'rccondition', // the condition at the origin
  'rccurrentcondition', // the condition at the destination
  'rcspecial', // the codes for special care, such as "FRA" (fragile)
  'rchasimage', // "Yes" if the server has photos of the item
  'rcitemcolour',
  'rcclientref',
  'rcparent', // in asset management, the product to which the item belongs
] as const satisfies (keyof JobLine)[];

export type InventoryItem = Pick<JobLine, (typeof itemListColumns)[number]>;

export type ItemChange = SaveRow<'Remcost'> & { tableID: number };

/**
 * "E" for items that were estimated in the survey, "A" for actual ones, which were packed and labelled. In asset
 * management, a product has "E", and its items have "A".
 */
export type InventoryMode = 'E' | 'A';

export const modeOf = ({ rcactuals }: Pick<InventoryItem, 'rcactuals'>): InventoryMode =>
  rcactuals === 'A' ? 'A' : 'E';

/** Only furniture and cartons count towards a job's volume. Vehicles and a client's assets don't. */
export const isFurnitureOrPacking = ({ rctype }: Pick<InventoryItem, 'rctype'>): boolean =>
  rctype === 'Furniture' || rctype === 'Packing';

/** The inventory hides the packing materials that the app has calculated, because nobody has added them. */
export const isCalculatedMaterial = ({ rcautocreate }: Pick<InventoryItem, 'rcautocreate'>): boolean =>
  rcautocreate === 'Y';

/** The key of the catalogue entry from which the item was added, such as "Furniture SOFA3". */
export const catalogueKeyOfItem = ({ rctype: type, inid: code }: InventoryItem): string => `${type} ${code}`;

/** A product is "Office chair", for example. Its items are single chairs with barcodes. */
export const isProduct = ({ rctype, rcactuals }: Pick<InventoryItem, 'rctype' | 'rcactuals'>): boolean =>
  rctype === 'Object' && rcactuals === 'E';

export const itemNumberOf = ({ rcno }: Pick<InventoryItem, 'rcno'>): number => Number.parseInt(rcno, 10) || 0;

/** If this is true, the volume is calculated from the dimensions. */
export const hasDimensions = ({ rcdepth: length, rcwidth: width, rcheight: height }: InventoryItem): boolean =>
  Number(length) * Number(width) * Number(height) > 0;
