/*
 * Builds the rows for everything that can be listed or used at a move: furniture, packing
 * materials, and crates or office supplies. Each group names its columns once and gives its values
 * by position, so a value can only be left out at the end of a line; in the middle it needs an
 * empty text. The groups are joined, pounds are added to the rows that have kilograms, and the
 * result serves both as a list and for the lookup by code.
 */
import { createCodes, type OfficeRow } from '../createRows';

/** Code, name, volume in m³, weight in kg, usual rooms, group, and the packing material that an item always needs. */
const furnitureLines = [
  ['SOFA3', 'Sofa, three seats', '1.85', '60', 'LIV', 'Living', 'WRAP'],
  ['SOFA2', 'Sofa, two seats', '1.20', '45', 'LIV', 'Living', 'WRAP'],
  ['ARMCH', 'Armchair', '0.60', '25', 'LIV,STU', 'Living', 'WRAP'],
  ['COFTAB', 'Coffee table', '0.25', '15', 'LIV', 'Living'],
  ['TVSTAND', 'TV stand', '0.40', '25', 'LIV', 'Living'],
  ['TV', 'Television', '0.25', '18', 'LIV,BED', 'Living', 'TVBOX'],
  ['PIANO', 'Piano, upright', '1.50', '220', 'LIV', 'Living'],
  ['RUG', 'Rug', '0.15', '12', 'LIV,DIN,BED', 'Living'],
  ['LAMP', 'Floor lamp', '0.15', '5', 'LIV,STU', 'Living'],
  ['PICTURE', 'Picture', '0.05', '4', 'LIV,HAL', 'Living', 'PICBOX'],
  ['DINTAB', 'Dining table', '0.90', '45', 'DIN,KIT', 'Living'],
  ['CHAIR', 'Chair', '0.20', '6', 'DIN,KIT,STU', 'Living'],
  ['SIDEB', 'Sideboard', '1.10', '55', 'DIN', 'Living'],
  ['FRIDGE', 'Fridge freezer', '1.10', '70', 'KIT', 'Kitchen'],
  ['WASHER', 'Washing machine', '0.50', '68', 'KIT', 'Kitchen'],
  ['DISHW', 'Dishwasher', '0.45', '45', 'KIT', 'Kitchen'],
  ['BEDDB', 'Double bed', '1.60', '60', 'BED', 'Sleeping', 'MATT'],
  ['BEDSG', 'Single bed', '0.90', '35', 'KID,BED', 'Sleeping', 'MATT'],
  ['WARDR', 'Wardrobe', '1.75', '85', 'BED,KID', 'Sleeping'],
  ['CHEST', 'Chest of drawers', '0.70', '40', 'BED,KID', 'Sleeping'],
  ['NIGHT', 'Bedside table', '0.15', '10', 'BED', 'Sleeping'],
  ['DESK', 'Desk', '0.80', '35', 'STU,KID,OFF', 'Working'],
  ['OFCHAIR', 'Office chair', '0.35', '14', 'STU,OFF', 'Working'],
  ['BOOKC', 'Bookcase', '0.95', '40', 'STU,LIV', 'Working'],
  ['CABINET', 'Filing cabinet', '0.45', '38', 'STU,OFF', 'Working'],
  ['SCREEN', 'Screen', '0.10', '6', 'OFF', 'Working', 'WRAP'],
  ['BIKE', 'Bicycle', '0.50', '14', 'GAR', 'Outside'],
  ['BENCH', 'Workbench', '0.70', '50', 'GAR', 'Outside'],
  ['MOWER', 'Lawn mower', '0.45', '28', 'GAR,GDN', 'Outside'],
  ['GTABLE', 'Garden table', '0.60', '22', 'GDN', 'Outside'],
  ['PLANT', 'Plant in a pot', '0.15', '10', 'GDN,LIV', 'Outside'],
];

/**
 * The order of the columns has to match the order of the values below. The last value becomes a
 * small list of its own: "SOFA3" needs "WRAP" and gets "WRAP,,1", while "COFTAB" has no material
 * and gets an empty text. The material has to be a code of the packing materials, the rooms are
 * codes of the "Room" list, and the group is a name from "Inv Group".
 */
const furniture = createCodes(
  'Furniture',
  ['ccode', 'cdesc', 'cmeters', 'ckgs', 'cdeftype', 'cgroup', 'cpacktypelist'],
  furnitureLines.map(([code, name, volume, weight, rooms, group, material]) => [
    code!,
    name!,
    volume!,
    weight!,
    rooms!,
    group!,
    // One piece of the material for each item.
    material ? `${material},,1` : '',
  ]),
);

/** `cmeters` is the volume, and `cpackvolused` how much of a material is needed for one unit of volume. */
const packingMaterials = createCodes(
  'Packing',
  ['ccode', 'cdesc', 'cshort', 'cmeters', 'cprice', 'ccarton', 'cwrap', 'ckgs', 'cpackvolused'],
  [
    ['CTN', 'Carton', 'Carton', '0.10', '3.20', 'Y', '', '18'],
    ['BOOK', 'Book carton', 'Books', '0.05', '2.60', 'Y', '', '22'],
    ['CRATEB', 'Crate, blue', 'Crate', '0.07', '1.50', 'Y', '', '20'],
    ['PORTA', 'Wardrobe carton', 'Hanging', '0.45', '9.80', 'Y', '', '15'],
    ['PICBOX', 'Picture carton', 'Picture', '0.08', '6.40', 'Y', '', '6'],
    ['TVBOX', 'TV carton', 'TV', '0.30', '14.00', 'Y', '', '20'],
    ['WRAP', 'Wrap', 'Wrap', '0', '1.20', '', 'Y', '', '2'],
    ['MATT', 'Mattress cover', 'Cover', '0', '4.50', '', 'Y'],
    ['TAPE', 'Tape', 'Tape', '0', '1.90'],
    ['PAPER', 'Packing paper', 'Paper', '0', '12.00'],
  ],
);

/**
 * The wooden crate is also of the type "Packing", but has a call of its own because it needs
 * columns for its measures. Its volume fits them in millimetres: 1200 × 500 × 1000 is 0.60 m³.
 */
const otherMaterials = [
  ...createCodes(
    'Packing',
    ['ccode', 'cdesc', 'cshort', 'cpacktype', 'cmeters', 'cprice', 'cdepth', 'cwidth', 'cheight'],
    [['CRT', 'Wooden crate', 'Crate', 'Crate', '0.60', '95.00', '1200', '500', '1000']],
  ),
  ...createCodes(
    'Crate',
    ['ccode', 'cdesc', 'cprice'],
    [
      ['HIRE', 'Crate, hired for a week', '1.10'],
      ['DOLLY', 'Dolly', '4.00'],
    ],
  ),
  ...createCodes(
    'Office',
    ['ccode', 'cdesc', 'cprice'],
    [
      ['LABEL', 'Labels, one roll', '5.50'],
      ['KEYBAG', 'Bag for keyboard and mouse', '0.60'],
    ],
  ),
];

/**
 * Numbers are texts in these rows, so the weight is converted, rounded to whole pounds and turned
 * into a text again: "60" kg gives 132.28 and is stored as "132". A row with a missing or empty
 * weight stays as it is and gets no `clbs`.
 */
const addPounds = ({ ckgs, ...row }: OfficeRow): OfficeRow =>
  ckgs ? { ...row, ckgs, clbs: String(Math.round(Number(ckgs) * 2.20462)) } : row;

export const catalogueCodes = [...furniture, ...packingMaterials, ...otherMaterials].map(addPounds);

/**
 * Compares only `ccode`, not the type, so a code has to be unique across all the groups; of two
 * equal ones, the first would be found. The caller gets the row of the catalogue itself and not a
 * copy, so changing it would change the catalogue too.
 */
export function findCatalogueItem(code: string): OfficeRow {
  const found = catalogueCodes.find((row) => row.ccode === code);
  // A mistyped code fails here by name, and callers needn't check for a missing row.
  if (!found) throw new Error(`No piece ${code} in the catalogue`);
  return found;
}
