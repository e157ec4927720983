import type { Diary } from '#database/rows';
import { createRows, type OfficeRow } from '../createRows';
import { fillerJobs } from './fillerJobs';

const entries = createRows<Diary>(
  ['ddid', 'dddate', 'ddtime', 'dddesc', 'ddtype', 'ddkeyaction', 'dddiary', 'rpidnumber', 'ddassigned', 'ddcomment'],
  [
    ['3001', '@0', '08:00', 'Pack and uplift', 'PACKUP', 'Uplift', 'O', 'R10234', 'JS,KB', 'Lift booked for 9:15'],
    ['3002', '@0', '13:30', 'Survey', 'SURVEY', 'Survey', 'O,A', 'R10251', 'JS', 'Second visitor parking is free'],
    ['3003', '@0', '16:00', 'Vehicle check', 'CHECK', 'Check', 'O', '', 'JS', 'Truck 7 has its yearly check tomorrow'],
    ['3004', '@0', '16:30', 'Call the customer', 'CALL', 'Contact', 'O,A', 'R10260', 'JS', 'Ask for the floor plan'],
    ['3005', '@0', '17:00', 'Load crates for tomorrow', 'CRATE', 'Load', 'O', '', 'JS,KB', '40 blue crates'],
    ['3006', '@0', '14:00', 'Crating', 'CRATE', 'Crating', 'W', 'R10272', 'KB', 'Crate for the bronze'],
    ['3007', '@1', '09:00', 'Delivery', 'DELIVER', 'Delivery', 'O', 'R10234', 'JS,KB', 'Keys are with the neighbour'],
    ['3008', '@1', '13:00', 'Pack and uplift', 'PACKUP', 'Uplift', 'O,F', 'R10272', 'KB,AB', 'Gloves'],
    ['3009', '@2', '07:30', 'Uplift', 'UPLIFT', 'Uplift', 'O', 'R10260', 'JS,KB,AB', 'Service lift from 7:30 to 12:00'],
    ['3010', '@3', '08:00', 'Pack and uplift', 'PACKUP', 'Uplift', 'O', 'R10267', 'JS,AB', 'Container 20 ft'],
    ['3011', '@-1', '10:00', 'Pack', 'PACK', 'Pack', 'O', 'R10234', 'JS', 'Kitchen and pictures'],
    ['3012', '@-60', '08:00', 'Uplift', 'UPLIFT', 'Uplift', 'O', 'R10102', 'JS,KB'],
  ],
);

/** Every job of the weeks around is surveyed by Jo; two crews take turns at moving. */
const visits = fillerJobs.flatMap((job, place): OfficeRow[] => {
  const { rnumber: rpidnumber = '', rsminspection = '', rsmtime = '', rdtuplift = '' } = job;
  const surveyed = {
    dddate: rsminspection,
    ddtime: rsmtime,
    dddesc: 'Survey',
    ddtype: 'SURVEY',
    ddkeyaction: 'Survey',
  };
  const moved = {
    dddate: rdtuplift,
    ddtime: '08:00',
    dddesc: 'Pack and uplift',
    ddtype: 'PACKUP',
    ddkeyaction: 'Uplift',
  };
  return [
    { ddid: String(3200 + place * 2), rpidnumber, ...surveyed, dddiary: 'O,A', ddassigned: 'JS' },
    { ddid: String(3201 + place * 2), rpidnumber, ...moved, dddiary: 'O', ddassigned: place % 2 ? 'JS,KB' : 'KB,AB' },
  ].filter(({ dddate }) => dddate);
});

/** Entries that were finished before today, and those that are appointments or tasks rather than a crew's work. */
const state = (row: OfficeRow): OfficeRow => ({
  ...(row.dddate!.startsWith('@-') && { ddcompleted: 'Y', ddcompletedby: 'JS' }),
  ddisappt: row.ddtype === 'SURVEY' ? 'Y' : 'N',
  ddistask: row.ddtype === 'CHECK' || row.ddtype === 'CALL' ? 'Y' : 'N',
});

/** What only some entries have: a formatted text, or places of their own. */
const extras: Record<string, OfficeRow> = {
  3001: { ddonsite: '08:30', ddhours: '4', dddebrief: 'Park in the <b>yard</b>, not in the lane.' },
  3005: { ddfrom: 'Depot, bay 2', ddto: 'Truck 7' },
  3006: {
    ddhours: '2',
    dddebrief: 'Use <b>screws</b>, no nails:<ul><li>foam on all sides</li><li>arrows up</li></ul>',
  },
};

const work = [...entries, ...visits].map((row) => ({
  ...row,
  ...state(row),
  dddateiso: row.dddate!,
  ddlabact: row.ddassigned!,
  ddonsite: row.ddtime!,
  ddbranch: 'HAL',
  ddhoursest: '4',
  ...extras[row.ddid!],
}));

/** News goes to everybody. The newest comes last: devices take the last one received for the newest. */
const news = createRows<Diary>(
  ['ddid', 'dddate', 'dddateiso', 'ddtime', 'ddcomment', 'dddebrief'],
  [
    [
      '3101',
      '@-6',
      '@-6',
      '12:00',
      'First aid course',
      'Eight places are left for the course on the &ltb&gtlast Friday&lt/b&gt of the month.\nTell the office if you want one.',
    ],
    ['3102', '@-1', '@-1', '17:10', 'New crates in the depot', 'Take the blue ones for pictures.'],
  ],
).map((row) => ({ ...row, ddtype: 'News', dddesc: row.ddcomment! }));

const deposit: OfficeRow = {
  ddid: '3103',
  rpidnumber: 'R10234',
  dddate: '@-5',
  dddateiso: '@-5',
  ddtime: '11:20',
  ddtype: 'Payment',
  dddesc: 'Deposit',
  ddcompleted: 'Y',
  ddcompletedby: 'JS',
  dddebrief: 'Crew Member: Jo Smith\nReceived From: Mrs Ines Hartmann\nPayment Type: Cash\nAmount: 500.00',
};

export const diaryRows = [...work, deposit, ...news];
