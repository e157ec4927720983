/*
 * Builds the rows that surround the jobs of the practice company: contacts, messages, materials,
 * hours, accounts, waybills, events and a file. All are constants, computed once when the module
 * loads from `jobRows`, `inventoryRows`, `catalogueCodes` and literal tables. The tables match
 * values to columns by position, and a `map` after many of them adds what their rows have in
 * common. Job numbers such as R10234 are the link between the tables. Invoice totals are typed and
 * not summed, so a changed charge needs a changed total: 1440.00, 312.00 and 120.00 make the
 * 1872.00 of invoice 6001.
 */
import type {
  Charge,
  Contact,
  CostLine,
  CostOption,
  InvoiceHeader,
  JobLine,
  StoredEvent,
  StoredFile,
  StoredMessage,
  Waybill,
} from '#database/rows';
import { catalogueCodes } from '../codes/catalogue';
import { createRows, type OfficeRow } from '../createRows';
import { inventoryRows } from './inventory';
import { jobRows } from './jobs';
import { createPdf } from './pdf';

/** `side` is the letter in the job's columns: "f" for the origin (from), "t" for the destination (to). */
const createAddress = (job: OfficeRow, cctype: string, side: 'f' | 't'): OfficeRow => ({
  rpidnumber: job.rnumber!,
  cctype,
  cctype1: 'Addresses',
  ccisdsp: 'N',
  cctitle: job.rtitle!,
  ccfirst: job.rfirst!,
  ccname: job.rlast!,
  ccfullname: job.rname!,
  ccemail: job.remail!,
  ccadd1: job[`r${side}add1`]!,
  ccsuburb: job[`r${side}sub`]!,
  ccpost: job[`r${side}post`]!,
  cccountry: job[`r${side}country`]!,
  ccaccess: job[`r${side}access`] ?? '',
  ccmobile: job.rfmobile!,
});

/**
 * Each job yields two rows, first the uplift and then the delivery address, both with the same
 * mobile number from `rfmobile`. The literal rows name their job by number, so R10234 also has a
 * storage unit and a neighbour. Only these literal rows get the fixed country, because
 * `createAddress` reads the country from the job.
 */
export const contactRows = [
  ...jobRows.flatMap((job) => [createAddress(job, 'Uplift', 'f'), createAddress(job, 'Delivery', 't')]),
  ...createRows<Contact>(
    ['rpidnumber', 'cctype', 'cctype1', 'ccisdsp', 'ccname', 'ccadd1', 'ccsuburb', 'ccpost', 'ccmobile', 'cccoment'],
    [
      [
        'R10234',
        'Storage',
        'Addresses',
        'N',
        'Self Store Kingsmere',
        'Unit 14, Dock Road',
        'Kingsmere',
        'KM3 3DS',
        '',
        'Code 4417',
      ],
      [
        'R10234',
        'Neighbour',
        'People',
        'Y',
        'Mr Hale',
        '14 Mill Lane',
        'Hallbrook',
        'HB3 1RT',
        '07700 900555',
        'Has the keys',
      ],
      [
        'R10260',
        'Caretaker',
        'People',
        'Y',
        'Ms Ford',
        'Harbour Office',
        'Westerby',
        'WY2 7LN',
        '07700 900556',
        'Lift key',
      ],
    ],
  ).map((row) => ({ ...row, cccountry: 'United Kingdom' })),
];

/** "@-2" is the day before yesterday. */
export const messageRows = createRows<StoredMessage>(
  ['chdate', 'chtime', 'chsubject', 'chmessage', 'rpidnumber', 'chto', 'chtoname', 'chtopayid'],
  [
    [
      '@-2',
      '16:20',
      'Timesheets until Friday',
      'Please send your hours of this week until Friday noon.',
      '',
      'JS',
      'Jo Smith',
      '104',
    ],
    [
      '@-1',
      '15:05',
      'Parking permit attached',
      'The permit for 12 Mill Lane is among the files of the job.',
      'R10234',
      'JS',
      'Jo Smith',
      '104',
    ],
    [
      '@0',
      '07:42',
      'Lift booked for 9:15',
      'The caretaker unlocks the lift at 9:15. You have it for two hours.',
      'R10234',
      'JS',
      'Jo Smith',
      '104',
    ],
    [
      '@-3',
      '09:05',
      'Days off in summer',
      'Please tell us your days off until the end of the month.',
      '',
      'KB',
      'Karim Bell',
      '105',
    ],
    [
      '@-1',
      '14:10',
      'Gloves for the museum',
      'The white gloves for all three works are in the box beside the crates.',
      'R10272',
      'KB',
      'Karim Bell',
      '105',
    ],
    [
      '@0',
      '07:30',
      'You drive truck 7',
      'Jo is with you until noon. The keys are in the box.',
      'R10234',
      'KB',
      'Karim Bell',
      '105',
    ],
  ],
).map((row) => ({
  ...row,
  chtype: 'Message',
  chtable: 'Message',
  chfolder: 'inbox',
  chread: 'N',
  chnumber: row.rpidnumber ?? '',
  chfrom: 'OFFICE',
  chfromname: 'Office',
  chfrompayid: '100',
  chdateiso: row.chdate!,
  chtimeint: row.chtime!.replace(':', ''),
}));

/** A quantity of 0 is stored as an empty text, because nobody has entered it. */
function createMaterial(rpidnumber: string, inid: string, estimatedQuantity: number, usedQuantity = 0): OfficeRow {
  // An `inid` without a row in `catalogueCodes` makes this destructuring throw while the module
  // loads, since the `!` only silences the type check. A new kind of carton in the inventory
  // therefore needs a catalogue row first.
  const { ctype, cdesc, cprice } = catalogueCodes.find((row) => row.ccode === inid)!;
  // The price follows the used quantity, and the estimate only counts while nothing is used. The
  // tape, with 6 estimated and 4 used, costs 4 times `cprice`; with 0 used it would cost 6 times
  // `cprice`. If both are 0, the price is "0.00" beside two empty quantities.
  return {
    rpidnumber,
    inid,
    rctype: ctype!,
    rcdesc: cdesc!,
    rcest: String(estimatedQuantity || ''),
    rcact: String(usedQuantity || ''),
    rcactrate: cprice!,
    rcprice: (Number(cprice) * (usedQuantity || estimatedQuantity)).toFixed(2),
  };
}

/**
 * Furniture and other inventory rows with a different `rctype` never become materials. The order
 * of the inventory is kept, and `cartonMaterials` relies on it to pick the first row of each
 * group.
 */
const cartonItems = inventoryRows.filter(({ rctype }) => rctype === 'Packing');

/** `rcautocreate` marks calculated materials. Otherwise the app would add its own ones beside them. */
const cartonMaterials = cartonItems.flatMap((item) => {
  const { rpidnumber, inid } = item;
  // A group is one kind of carton in one job, so the same `inid` in two jobs gives two materials.
  // The group contains `item` itself and is never empty.
  const sameCartons = cartonItems.filter((other) => other.rpidnumber === rpidnumber && other.inid === inid);
  // Only the first row of a group produces a material; `flatMap` drops the empty arrays of the
  // others. Three rows with the same job and `inid` thus become one material. The comparison is by
  // object identity, so two rows with equal values still count as different.
  if (item !== sameCartons[0]) return [];
  // Both stages read their number from `rcest`, and `rcactuals` alone decides to which sum a row
  // belongs. Two "E" rows with 10 and 5 and one "A" row with 12 give 15 estimated and 12 used. An
  // empty `rcest` counts as 0, but a missing one would turn the sum into NaN.
  const countCartons = (stage: 'E' | 'A') =>
    sameCartons.filter(({ rcactuals }) => rcactuals === stage).reduce((total, { rcest }) => total + Number(rcest), 0);
  // A group without "A" rows has a used sum of 0, which leaves `rcact` empty and bases the price
  // on the estimate.
  const material = createMaterial(rpidnumber!, inid!, countCartons('E'), countCartons('A'));
  const isUsedToday = rpidnumber === 'R10234';
  // Spreading `false` adds nothing, so the cartons of other jobs have no `rcdate` at all, and not
  // an empty one.
  return { ...material, rcautocreate: 'Y', ...(isUsedToday && { rcdate: '@0', rcdateiso: '@0' }) };
});

/**
 * The tape does not come from the inventory and has no `rcautocreate`, so it is not marked as
 * calculated.
 */
const materials = [...cartonMaterials, createMaterial('R10234', 'TAPE', 6, 4)];

/**
 * All of this work is today. Jo Smith is on both jobs without an overlap: four hours from 08:00
 * end at 12:00, before the hour at 13:30. `payid` has the same numbers as `chtopayid` in the
 * messages, and the truck has none. Only the last row fills `rcconfirmed`; the others end one
 * column earlier.
 */
const hours = createRows<JobLine>(
  ['rpidnumber', 'ddid', 'rctype', 'inid', 'rcno', 'rcdesc', 'payid', 'rcstart', 'rcest', 'rcconfirmed'],
  [
    ['R10234', '3001', 'Labour', '501', 'Jo Smith', 'Jo Smith', '104', '08:00', '4'],
    ['R10234', '3001', 'Labour', '502', 'Karim Bell', 'Karim Bell', '105', '08:00', '4'],
    ['R10234', '3001', 'Vehicle', '701', 'T7', 'Truck 7, 45 m³', '', '08:00', '4'],
    ['R10251', '3002', 'Labour', '501', 'Jo Smith', 'Jo Smith', '104', '13:30', '1', 'Unconfirmed'],
  ],
).map((row) => ({ ...row, rcdate: '@0', rcdateiso: '@0' }));

/**
 * Materials and working hours share one table, and `rctype` tells them apart: "Labour" or
 * "Vehicle" for the hours, the `ctype` of the catalogue for the materials.
 */
export const costRows: OfficeRow[] = [...materials, ...hours];

/**
 * The invoices (`Custinvh`) with their charges (`Custinvd`), and the quotes (`Costsh`) with their lines (`Costs`).
 * Amounts include the tax in the column after them.
 */
export const accountTables = {
  Custinvh: createRows<InvoiceHeader>(
    ['ciinv', 'rpidnumber', 'cihname', 'cihtotal', 'cihtotaltax', 'cihdeposit', 'cihupdated'],
    [
      ['6001', 'R10234', 'Mrs Ines Hartmann', '1872.00', '312.00', '500.00', 'N'],
      ['6002', 'R10260', 'Harbour Design Ltd', '5760.00', '960.00', '', 'N'],
      ['6003', 'R10251', 'Mr Tom Okafor', '996.00', '166.00', '', 'N'],
    ],
  ).map((row) => ({
    ...row,
    cihinvoice: `INV-${row.ciinv}`,
    cihonedesc: 'Removal, door to door',
    cihdate: '@-5',
    cihdateiso: '@-5',
  })),
  Custinvd: createRows<Charge>(
    ['ciinv', 'rpidnumber', 'ciddesc', 'cidqty', 'cidrate', 'cidratetax', 'cidvalue', 'cidtax', 'rpdid', 'cidone'],
    [
      ['6001', 'R10234', 'Removal', '1', '1440.00', '240.00', '1440.00', '240.00', 'MOVE', 'yes'],
      ['6001', 'R10234', 'Packing service', '1', '312.00', '52.00', '312.00', '52.00', 'PACKING'],
      ['6001', 'R10234', 'Piano', '1', '120.00', '20.00', '120.00', '20.00', 'PIANO'],
      ['6001', 'R10234', 'Storage, one week', '2', '', '', '', '', 'STORE'],
      ['6002', 'R10260', 'Removal', '1', '5760.00', '960.00', '5760.00', '960.00', 'MOVE'],
      ['6003', 'R10251', 'Removal', '1', '936.00', '156.00', '936.00', '156.00', 'MOVE'],
      ['6003', 'R10251', 'Packing service', '1', '60.00', '10.00', '60.00', '10.00', 'PACKING'],
    ],
  ).map((row, index) => ({
    ...row,
    cidseq: String(index + 1),
    cidtype: 'I',
    gstcode: 'VAT',
    cidtaxrate: '20',
    ciddate: '@-5',
    ciddateiso: '@-5',
  })),
  Costsh: createRows<CostOption>(
    ['chid', 'rpidnumber', 'chdesc', 'choption', 'chstatus', 'chprice', 'chpricetax'],
    [
      ['7001', 'R10251', 'Two people, one day', '1', 'A', '936.00', '156.00'],
      ['7002', 'R10251', 'Three people, half a day', '2', 'A', '1020.00', '170.00'],
      ['7003', 'R10267', 'Shared container', '1', 'A', '2160.00', '360.00'],
      ['7004', 'R10267', 'Own container', '2', 'A', '3840.00', '640.00'],
    ],
  ),
  Costs: createRows<CostLine>(
    [
      'chid',
      'rpidnumber',
      'costsdesc',
      'costsqtyest',
      'costspricerate',
      'costspriceratetax',
      'costspriceest',
      'costspricetax',
    ],
    [
      ['7001', 'R10251', 'Crew, hours', '16', '45.00', '7.50', '720.00', '120.00'],
      ['7001', 'R10251', 'Van', '1', '216.00', '36.00', '216.00', '36.00'],
      ['7002', 'R10251', 'Crew, hours', '15', '45.00', '7.50', '675.00', '112.50'],
      ['7002', 'R10251', 'Truck', '1', '345.00', '57.50', '345.00', '57.50'],
      ['7003', 'R10267', 'Freight, m³', '28', '77.14', '12.86', '2160.00', '360.00'],
      ['7004', 'R10267', 'Container 20 ft', '1', '3840.00', '640.00', '3840.00', '640.00'],
    ],
  ).map((row) => ({ ...row, coststype: 'I', gstcode: 'VAT', costspricegstcode: 'VAT', costspricetaxrate: '20' })),
};

export const waybillRows = createRows<Waybill>(
  [
    'rpidnumber',
    'wdesc',
    'wtype',
    'wstatus',
    'wmethod',
    'wnumber',
    'woriginagent',
    'wdestagent',
    'wpackages',
    'wcontainers',
  ],
  [
    [
      'R10267',
      'Household goods to Utrecht',
      'Export',
      'Booked',
      'SEA',
      'WB-5512',
      'Lantern Removals',
      'Van Dijk Verhuizingen',
      '112',
      'LNTU 448120-3',
    ],
  ],
).map((row) => ({ ...row, wdtdep: '@5', weta: '@7', wvesselnumber: 'Merel', wnm: '28.00' }));

/**
 * The meaning of `enumber` depends on `etype`: a job number for "Removals", and for "Employee" the
 * number that is `payid` in the hours. `edateiso` repeats the relative date, so both columns
 * resolve to the same day.
 */
export const eventRows = createRows<StoredEvent>(
  ['edate', 'enumber', 'etype', 'erep', 'etime', 'ebrief', 'edetails', 'elevel'],
  [
    ['@-1', 'R10234', 'Removals', 'KB', '15:40:00', 'Loading finished', 'Kitchen and pictures are packed', '2'],
    ['@-1', '104', 'Employee', 'JS', '16:35:00', 'Damage', 'Scratch on the tail lift of truck 7', '1'],
    ['@0', '104', 'Employee', 'JS', '07:20:00', 'Delayed', 'Road works on Depot Way, ten minutes', '1'],
  ],
).map((row) => ({ ...row, edateiso: row.edate! }));

/**
 * The PDF is created while the module loads and stored as base64 text. Its two lines fit on one
 * page, and the address is the origin of R10234. The time is one minute before the message of
 * 15:05 that announces the permit, so the file exists when the message refers to it.
 */
export const fileRows = createRows<StoredFile>(
  ['rpidnumber', 'fitable', 'firef', 'fifilename', 'fidesc', 'fitype', 'fiencoding'],
  [['R10234', 'Removal', 'Permit', 'ParkingPermit.pdf', 'Parking permit', 'File', 'application/pdf']],
).map((row) => ({
  ...row,
  fidate: '@-1',
  fidateiso: '@-1',
  fitime: '15:04:00',
  fidata: createPdf('Parking permit', ['12 Mill Lane, Hallbrook', 'One truck, 7:30 to 17:00']).toString('base64'),
}));
