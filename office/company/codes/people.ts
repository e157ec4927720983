import { createCodes } from '../createRows';

export const initialPassword = 'practice';

/** Staff code, name, payroll ID, ID as labour, e-mail address, phone and branch. */
const crew = [
  ['JS', 'Jo Smith', '104', '501', 'jo.smith@lantern-removals.example', '07700 900104', 'HAL'],
  ['KB', 'Karim Bell', '105', '502', 'karim.bell@lantern-removals.example', '07700 900105', 'HAL'],
  ['AB', 'Ann Brown', '106', '503', 'ann.brown@lantern-removals.example', '07700 900106', 'WES'],
];

/** Each person of the crew has two codes: "Payemp" for the user account, and "Labour" for the timesheets. */
export const peopleCodes = [
  ...createCodes(
    'Payemp',
    ['ccode', 'cdesc', 'payid', 'inid', 'cemail', 'cphone', 'cbranch', 'cnumber', 'cshort', 'cdiaryname', 'cstatus'],
    crew.map((line) => [...line, line[0]!, line[0]!, line[0]!, 'W']),
  ),
  ...createCodes(
    'Payemp',
    ['ccode', 'cnumber', 'cdesc', 'payid', 'cemail', 'cbranch', 'cshort', 'cstatus'],
    [['OFFICE', 'OFFICE', 'Office', '100', 'office@lantern-removals.example', 'HAL', 'Office', 'W']],
  ),
  ...createCodes(
    'Labour',
    ['ccode', 'inid', 'cnumber', 'cdesc', 'cshort', 'cdiaryname', 'payid', 'cbranch'],
    crew.map(([code, name, payid, inid, , , branch]) => [inid!, inid!, name!, name!, code!, code!, payid!, branch!]),
  ),
  // With "Y" in `ctemplate`, the catalogue also offers the vehicle as an item of the inventory.
  ...createCodes(
    'Vehicle',
    ['ccode', 'inid', 'cnumber', 'cdesc', 'cbranch', 'cmake', 'cmodel', 'cyear', 'ctemplate'],
    [
      ['701', '701', 'T7', 'Truck 7, 45 m³', 'HAL', 'Norvik', 'Atlas 18', '2021', 'Y'],
      ['702', '702', 'T9', 'Truck 9, 30 m³', 'HAL', 'Norvik', 'Atlas 12', '2019', 'Y'],
      ['703', '703', 'V3', 'Van 3, 12 m³', 'WES', 'Brell', 'Courier', '2023', 'Y'],
    ],
  ),
  ...createCodes(
    'Branch',
    ['ccode', 'cdesc', 'cadd1', 'csuburb', 'cpost', 'cphone'],
    [
      ['HAL', 'Hallbrook', '1 Depot Way', 'Hallbrook', 'HB1 4QT', '01632 960100'],
      ['WES', 'Westerby', '22 Quay Street', 'Westerby', 'WY2 7LN', '01632 960200'],
    ],
  ),
];
