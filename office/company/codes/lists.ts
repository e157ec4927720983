/*
 * Provides the choices for jobs, for the working day and for the accounts, as three flat arrays of
 * rows. The job types are also exported on their own, but are already part of the job lists, so
 * joining both would give them twice. The same column can mean different things: `ccost` is "Yes"
 * or "No" for a job type, a percentage for a tax and an amount in the two price lists. Those price
 * lists refer to a tax by its code, so "MOVE" with "VAT" leads to the row with "20".
 */
import { createCodes, createNamedCodes } from '../createRows';

/**
 * Some pages of the app differ for asset management ("C") and fine art ("F"). With "Yes" in `ccost`, the customers are
 * companies, which can have their own rooms and destinations.
 */
export const jobTypes = createCodes(
  'Dom Type',
  ['ccode', 'cdesc', 'ccost', 'ccorporate'],
  [
    ['DOM', 'Household', 'No'],
    ['OFF', 'Office', 'No'],
    ['STO', 'Storage', 'No'],
    ['COR', 'Asset management', 'Yes', 'C'],
    ['ART', 'Fine art', 'No', 'F'],
  ],
);

/**
 * A code is only unique within its list: "STO" is both a job type and a method here, and a
 * destination in the inventory lists. A search therefore needs the type as well as the code; by
 * code alone, it would find the job type first. `cdefaultview` of a method has to be an existing
 * destination, so "ROAD" leads to "RES", the residence. Where an entry has an equals sign, as in
 * "W=Won", the part before it is the code, so a name can be reworded without touching the code.
 * The languages have their order in `csort`, which isn't alphabetical.
 */
export const jobLists = [
  ...jobTypes,
  // Each method has the code of its usual destination.
  ...createCodes(
    'Method',
    ['ccode', 'cdesc', 'cdefaultview'],
    [
      ['ROAD', 'Road', 'RES'],
      ['SEA', 'Sea', 'SEA'],
      ['AIR', 'Air', 'AIR'],
      ['STO', 'Storage', 'STO'],
    ],
  ),
  ...createNamedCodes('Status', [
    'W=Won',
    'P=Pending',
    'I=Inquiry',
    'S=In store',
    'F=Finished',
    'L=Lost',
    'C=Cancelled',
  ]),
  ...createNamedCodes('Title', ['Mr', 'Mrs', 'Ms', 'Mx', 'Dr', 'Prof']),
  ...createNamedCodes('Country', [
    'GB=United Kingdom',
    'IE=Ireland',
    'FR=France',
    'DE=Germany',
    'NL=Netherlands',
    'ES=Spain',
  ]),
  ...createNamedCodes('Address', ['Uplift', 'Delivery', 'Storage', 'Second Uplift', 'Second Delivery']),
  ...createNamedCodes('People', ['Partner', 'Neighbour', 'Caretaker', 'Agent', 'Cleaner']),
  ...createNamedCodes('Access', ['Stairs', 'Lift', 'Long carry', 'Parking permit needed', 'Low bridge', 'Narrow road']),
  ...createNamedCodes('Building', ['House', 'Flat', 'Office', 'Warehouse']),
  ...createNamedCodes('Floor', ['Basement', 'Ground', '1', '2', '3', '4', '5 or higher']),
  ...createNamedCodes('Carry', ['Under 10 m', '10 to 30 m', 'Over 30 m']),
  ...createNamedCodes('Size', ['1 bedroom', '2 bedrooms', '3 bedrooms', '4 bedrooms', 'Office up to 20 desks']),
  ...createNamedCodes('Int Type', ['Domestic', 'Export', 'Import']),
  ...createNamedCodes('Im Service', ['Full service', 'Load and deliver', 'Packing only']),
  ...createNamedCodes('Load Type', ['Whole load', 'Part load', 'Container']),
  ...createNamedCodes('Pack Type', ['We pack all', 'We pack fragile goods', 'Customer packs']),
  ...createNamedCodes('Insured By', ['Us', 'Customer', 'Not insured']),
  ...createNamedCodes('Quotes To', ['Customer', 'Employer', 'Agent']),
  ...createNamedCodes('Confidential', ['Yes', 'No']),
  ...createNamedCodes('Competitors', ['None', 'One other quote', 'Several quotes']),
  ...createNamedCodes('Promos', ['Recommended', 'Came back', 'Web page', 'Saw a truck']),
  ...createNamedCodes('YN', ['Y=Yes', 'N=No']),
  ...createNamedCodes('YesNo', ['Yes', 'No']),
  ...createCodes(
    'Notes',
    ['ccode', 'cdesc', 'ccomments'],
    [
      ['KEYS', 'Keys', 'Keys are with the neighbour.'],
      ['PETS', 'Pets', 'There is a pet in the house: keep the doors closed.'],
      ['PARK', 'Parking', 'Parking is kept free from 7:30.'],
    ],
  ),
  ...createNamedCodes('Special Notes', ['Call 30 minutes before', 'Cover the floors', 'Take shoe covers']),
  ...createNamedCodes('Internal Notes', ['Pays on the day', 'Second survey needed', 'Regular customer']),
  ...createCodes(
    'Language',
    ['ccode', 'cdesc', 'csort'],
    [
      ['English', 'English', '1'],
      ['German', 'German', '2'],
      ['Spanish', 'Spanish', '3'],
      ['French', 'French', '4'],
    ],
  ),
];

/**
 * `cdiary` holds one or more codes of the "Diary" list below, separated by commas: a survey with
 * "O,A" belongs to operations and appointments, crating with "W" to the warehouse. A new diary
 * code has to be added in both places. `ckeyaction` is the kind of work and may occur twice:
 * "PACKUP" and "UPLIFT" both have "Uplift", so only `ccode` tells them apart. In "Status Update",
 * the values are given by position too, and "Delayed" is the one row that fills all eight columns;
 * the others stop after the last value they need.
 */
export const dayLists = [
  ...createCodes(
    'Action',
    ['ccode', 'cdesc', 'ckeyaction', 'cdiary', 'cisappt', 'cistask'],
    [
      ['SURVEY', 'Survey', 'Survey', 'O,A', 'Y', 'N'],
      ['PACK', 'Pack', 'Pack', 'O', 'N', 'N'],
      ['PACKUP', 'Pack and uplift', 'Uplift', 'O', 'N', 'N'],
      ['UPLIFT', 'Uplift', 'Uplift', 'O', 'N', 'N'],
      ['DELIVER', 'Delivery', 'Delivery', 'O', 'N', 'N'],
      ['UNPACK', 'Unpack', 'Unpack', 'O', 'N', 'N'],
      ['CRATE', 'Crating', 'Crating', 'W', 'N', 'N'],
      ['CHECK', 'Vehicle check', 'Check', 'O', 'N', 'Y'],
      ['CALL', 'Call the customer', 'Contact', 'A', 'N', 'Y'],
    ],
  ),
  ...createNamedCodes('Diary', ['O=Operations', 'A=Appointments', 'W=Warehouse', 'F=Fine art']),
  ...createNamedCodes('Timesheet', ['TRAIN=Training', 'DEPOT=Depot work', 'TRAVEL=Travel']),
  ...createNamedCodes('Claim Type', ['DAMAGE=Damage', 'LOSS=Loss', 'DELAY=Delay']),
  ...createNamedCodes('Claim Category', ['Furniture', 'Carton', 'Building']),
  ...createNamedCodes('Claim Cause', ['PACKING=Packing', 'LOADING=Loading', 'DRIVING=On the road']),
  ...createNamedCodes('Property Type', ['House=House', 'Flat=Flat', 'Office=Office']),
  ...createNamedCodes('Corp Service', ['Cleaning', 'Storage', 'Unpacking']),
  ...createNamedCodes('Leave', ['Holiday', 'Sick leave', 'Training day']),
  // The level ("1" is high), whether the event belongs to the job, and the message that an event of level "1" sends.
  ...createCodes(
    'Status Update',
    ['ccode', 'cdesc', 'cdefault', 'cex', 'cprogram', 'cprogramtype', 'cdefaultview', 'ccomments'],
    [
      ['Arrived', 'Arrived at the address', '2', 'Job'],
      ['Loading finished', 'Loading finished', '2', 'Job'],
      ['Delayed', 'We are delayed', '1', 'Job', 'Yes', 'Message', 'OFFICE', 'We are running late.'],
      ['Damage', 'Something was damaged: note it on the piece too', '1', 'Job'],
      ['Break', 'Break', '3'],
    ],
  ),
  ...createCodes(
    'SMSTemplate',
    ['ccode', 'cdesc', 'ccomments'],
    [['TimesheetStart', 'Crew is on its way', 'Hello <ClientName>, your crew is on its way.']],
  ),
];

/** "Remprod" is the price list for charges, "Credprod" the one for costs. */
export const accountLists = [
  ...createCodes(
    'Tax',
    ['ccode', 'cdesc', 'ccost'],
    [
      ['VAT', 'VAT 20%', '20'],
      ['ZERO', 'No tax', '0'],
    ],
  ),
  ...createCodes(
    'Remprod',
    ['ccode', 'cdesc', 'cdisplaycode', 'ctax', 'ccost'],
    [
      ['MOVE', 'Removal', 'I', 'VAT', '1200.00'],
      ['PACKING', 'Packing service', 'I', 'VAT', '260.00'],
      ['PIANO', 'Piano', 'I', 'VAT', '120.00'],
      ['STORE', 'Storage, one week', 'I', 'VAT', '38.00'],
      ['INSURE', 'Insurance', 'I', 'ZERO', '65.00'],
    ],
  ),
  ...createCodes(
    'Credprod',
    ['ccode', 'cdesc', 'cdisplaycode', 'ctax', 'ccost'],
    [
      ['FERRY', 'Ferry', 'I', 'ZERO', '310.00'],
      ['LIFT', 'Outside lift', 'I', 'VAT', '180.00'],
      ['PERMIT', 'Parking permit', 'I', 'ZERO', '25.00'],
      ['FUEL', 'Fuel', 'I', 'VAT', '60.00'],
    ],
  ),
  ...createNamedCodes('Pay Method', ['Card', 'Bank transfer', 'Cash']),
  ...createNamedCodes('Pay Codes', ['DEP=Deposit', 'BAL=Balance']),
  ...createNamedCodes('TYPE OF JOB', ['LOCAL=Local move', 'LONG=Long distance', 'STORE=Into storage']),
];
