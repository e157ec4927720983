/*
 * Provides the choices for describing an inventory, from rooms and destinations to conditions,
 * packing methods and customs codes. All lists are joined into one flat array, in which the first
 * argument of each call tells the lists apart. Simple lists are written as plain names or as
 * "code=name", and lists with further columns as rows of values.
 */
import { createCodes, createNamedCodes } from '../createRows';

/**
 * Some values refer to other lists and have to change with them: the default inventory of "DIN" is
 * "DINTAB,CHAIR", two furniture codes of the catalogue, and the methods of a job name a
 * destination such as "SEA". The meaning of a column depends on its list. A colour is in `cex` for
 * "Colour", but in `cpackfilter` for "ImageEditorLabels", and `ckeyaction` holds the second unit
 * in "Schedule B".
 */
export const inventoryLists = [
  ...createCodes(
    'Room',
    ['ccode', 'cdesc', 'cdefaultinventory'],
    [
      ['LIV', 'Living room'],
      ['DIN', 'Dining room', 'DINTAB,CHAIR'],
      ['KIT', 'Kitchen'],
      ['BED', 'Bedroom'],
      ['KID', "Children's room"],
      ['STU', 'Study'],
      ['HAL', 'Hall'],
      ['GAR', 'Garage'],
      ['GDN', 'Garden'],
      ['OFF', 'Office', 'DESK,OFCHAIR'],
    ],
  ),
  ...createCodes(
    'Destination',
    ['ccode', 'cdesc'],
    [
      ['RES', 'Residence'],
      ['STO', 'Store'],
      ['SEA', 'Sea Freight'],
      ['AIR', 'Air Freight'],
      ['NOT', 'Not Going'],
    ],
  ),
  ...createNamedCodes('Inv Checklist', ['Loading', 'Delivery', 'Into store', 'Out of store']),
  ...createNamedCodes('Inv Group', ['Living', 'Sleeping', 'Kitchen', 'Working', 'Outside']),
  ...createNamedCodes('Inv Condition', [
    'SC=Scratched',
    'DE=Dented',
    'CH=Chipped',
    'ST=Stained',
    'LO=Loose',
    'FA=Faded',
  ]),
  ...createNamedCodes('Inv Location', ['top', 'left side', 'right side', 'front', 'back', 'leg', 'corner']),
  // An item has a button that switches between the methods with "M".
  ...createCodes(
    'Pack Method',
    ['ccode', 'cdesc', 'cdefault'],
    [
      ['DIS', 'Disassemble', 'M'],
      ['ASM', 'Assemble', 'M'],
      ['PBO', 'Packed by owner'],
      ['CP', 'Carrier packed'],
    ],
  ),
  ...createNamedCodes('Contents', ['Books', 'Kitchenware', 'Glass', 'Clothes', 'Toys', 'Pictures', 'Papers', 'Tools']),
  ...createNamedCodes('Details', ['Front of truck', 'Middle of truck', 'Rear of truck']),
  ...createNamedCodes('Special Items', ['FRA=Fragile', 'HEA=Heavy', 'VAL=Valuable', 'UP=This side up']),
  // The customs codes of vehicles. Those of "Schedule B" have one or two units, such as "NO" (number) and "KG".
  ...createNamedCodes('EIC', ['OS', 'HH', 'TE']),
  ...createNamedCodes('LIC', ['C33', 'C30']),
  ...createCodes(
    'Schedule B',
    ['ccode', 'cdesc', 'cprogramtype', 'ckeyaction'],
    [
      ['8703', 'Cars', 'NO', 'KG'],
      ['8711', 'Motorcycles', 'NO'],
    ],
  ),
  ...createNamedCodes('Material', ['Wood', 'Glass', 'Metal', 'Canvas', 'Paper', 'Stone']),
  ...createCodes(
    'ImageEditorLabels',
    ['ccode', 'cdesc', 'cpackfilter'],
    [
      ['S', 'Scratch', '#cc0000'],
      ['D', 'Dent', '#0b66c3'],
      ['C', 'Chip', '#8a4b00'],
    ],
  ),
  ...createCodes(
    'Colour',
    ['ccode', 'cdesc', 'cex'],
    [
      ['RED', 'Red', '#cc0000'],
      ['BLUE', 'Blue', '#0b66c3'],
      ['GREEN', 'Green', '#1e7d4b'],
      ['YELLOW', 'Yellow', '#ffd23e'],
    ],
  ),
];
