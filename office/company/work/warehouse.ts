/*
 * Builds the code rows of the warehouse: locations, stored objects, furniture of a customer, and
 * lists of containers, groups and artists. Everything is computed while the module loads. Objects
 * get pounds and a converted volume from their metric columns, and then pass through a second step
 * that merges rarely used columns from `additionalValues`. Rows refer to each other by text:
 * `clocation` is the code of a location, and `cpackapply` and `cdeftype` are a `cnumber` of
 * another object.
 */
import { convertVolume, kgsToPounds } from '#values/units';
import { createCodes, type OfficeRow } from '../createRows';

/** The label on a location has its code, so `cnumber` is the same. */
const locations = createCodes(
  'Location',
  ['ccode', 'cnumber', 'cdesc', 'cbranch'],
  [
    ['A-01', 'A-01', 'Aisle A, bay 1', 'HAL'],
    ['A-02', 'A-02', 'Aisle A, bay 2', 'HAL'],
    ['B-01', 'B-01', 'Aisle B, bay 1', 'HAL'],
    ['ART-1', 'ART-1', 'Art store, rack 1', 'HAL'],
    ['ART-2', 'ART-2', 'Art store, rack 2', 'HAL'],
    ['DOCK', 'DOCK', 'Loading dock', 'HAL'],
  ],
);

/**
 * The letter in `cnumber` is the kind: "A" for a work of art, "B" for a component of one, "P" for a container.
 * `cpackapply` is the container of an object, and `cdeftype` the work of art to which a component belongs.
 */
const objects = createCodes(
  'Object',
  [
    'ccode',
    'cnumber',
    'cextra',
    'cdesc',
    'cpacktypelist',
    'cspecial',
    'ciso',
    'clocation',
    'cdepth',
    'cwidth',
    'cheight',
    'cmeters',
    'ckgs',
    'ccondition',
    'cpackapply',
    'cdeftype',
  ],
  [
    [
      '9001',
      '20001A',
      'Artwork',
      'Harbour at dawn',
      'M. Tessler',
      'Oil on canvas',
      'WM-17',
      'ART-1',
      '6',
      '120',
      '90',
      '0.06',
      '9',
      'Good',
    ],
    [
      '9002',
      '20002A',
      'Artwork',
      'Seated figure',
      'R. Olawe',
      'Bronze',
      'WM-21',
      'ART-2',
      '45',
      '40',
      '95',
      '0.17',
      '64',
      'Good',
    ],
    [
      '9003',
      '20002B',
      'Component',
      'Plinth of Seated figure',
      'R. Olawe',
      'Oak',
      'WM-21',
      'ART-2',
      '50',
      '50',
      '60',
      '0.15',
      '18',
      'Scratched',
      '',
      '20002A',
    ],
    [
      '9004',
      '20003A',
      'Artwork',
      'Map of the coast',
      'Unknown',
      'Ink on paper',
      'WM-30',
      'ART-1',
      '4',
      '80',
      '60',
      '0.02',
      '3',
      'Faded',
      '30001P',
    ],
    ['9005', '30001P', 'Container', 'Flat case, blue', 'Flat case', '', '', 'ART-1', '20', '140', '110', '0.31', '22'],
    ['9006', '30002P', 'Container', 'Crate, lined', 'Crate', '', '', 'DOCK', '80', '80', '120', '0.77', '40'],
  ],
).map((row): OfficeRow => ({ ...row, clbs: kgsToPounds(row.ckgs), cothervol: convertVolume(row.cmeters, true, 2) }));

/**
 * The keys are `cnumber` and not `ccode`, and a key without such an object is ignored silently.
 * `chire` must equal the `fifilename` of the painting in `photos.ts`, because the picture is
 * requested by this name. R10272 is the job of the museum in `jobs.ts`.
 */
const additionalValues: Record<string, OfficeRow> = {
  '20001A': {
    chire: 'Harbour at dawn.png',
    cshowbrch: '1911',
    ccarton: 'Westerby Museum',
    projnolabel: 'Exhibition',
    cprojno: 'Northern light',
    clastusedref: 'R10272',
    clastuseddateISO: '@-4',
    ckeyaction: 'R10272',
  },
  '20003A': { cpacktype: 'Flat case' },
};

/** The company manages this furniture for a customer. The jobs of this customer have `ccustid` in `rcorpid`. */
const managedFurniture = createCodes(
  'Object',
  ['ccode', 'cnumber', 'cdesc', 'cextra', 'cdefault', 'ccustid', 'cgroup', 'cmeters'],
  [
    ['9101', '40001', 'Desk, adjustable', 'Product', 'Y', '4001', 'Desks', '0.85'],
    ['9102', '40002', 'Office chair, mesh', 'Product', 'Y', '4001', 'Chairs', '0.35'],
  ],
);

/**
 * Objects with a `ciso` repeat it as `cshort`, so 20001A gets "WM-17". The two containers have an
 * empty `ciso`, and spreading an empty text adds no column. Spreading a missing entry of
 * `additionalValues` adds nothing either, and an existing one comes last and wins. The containers
 * 9005 and 9006 are listed twice, as "Object" and as "Container", so a change to their number or
 * description belongs in both places.
 */
export const warehouseCodes = [
  ...locations,
  ...objects.map((row) => ({ ...row, ...(row.ciso && { cshort: row.ciso }), ...additionalValues[row.cnumber!] })),
  ...managedFurniture,
  ...createCodes(
    'Object Container',
    ['ccode', 'cdesc'],
    [
      ['FLAT', 'Flat case'],
      ['CRATE', 'Crate'],
      ['TUBE', 'Tube'],
    ],
  ),
  ...createCodes(
    'Object Group',
    ['ccode', 'cdesc'],
    [
      ['PAINT', 'Paintings'],
      ['SCULPT', 'Sculptures'],
    ],
  ),
  ...createCodes(
    'Artist',
    ['ccode', 'cdesc'],
    [
      ['TESSLER', 'M. Tessler'],
      ['OLAWE', 'R. Olawe'],
    ],
  ),
  ...createCodes(
    'Container',
    ['ccode', 'cnumber', 'cdesc'],
    [
      ['9005', '30001P', 'Flat case, blue'],
      ['9006', '30002P', 'Crate, lined'],
    ],
  ),
];
