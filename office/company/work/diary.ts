/*
 * Builds the sample diary from three sources: work entries written by hand, a survey and a move
 * derived from each filler job, and a few payment and news rows. The work entries pass through one
 * mapping that adds status and shared values, then the exceptions for single entries. The payment
 * and the news skip that mapping, so they carry their own ISO date and type. Dates stay relative
 * throughout.
 */
import type { DiaryEntry } from '#database/rows';
import { createRows, type OfficeRow } from '../createRows';
import { fillerJobs } from './fillerJobs';

/** Dates are relative: "@0" is today. */
const mainEntries = createRows<DiaryEntry>(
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

/** Some jobs have no day for the move, so they only have a survey. */
const entriesOfFillerJobs = fillerJobs.flatMap((job, index): OfficeRow[] => {
  // A filler job without a move has no `rdtuplift`, so the empty default gives the move an empty
  // date, which the filter below relies on.
  const { rnumber: rpidnumber = '', rsminspection: surveyDay = '', rsmtime: surveyTime = '', rdtuplift = '' } = job;
  // Surveys take the even numbers from 3200 and moves the odd ones, so the job at index 3 gets
  // 3206 and 3207. This keeps them clear of the entries written by hand and of the 3100 range used
  // for news and the payment.
  const survey = {
    ddid: String(3200 + index * 2),
    rpidnumber,
    dddate: surveyDay,
    ddtime: surveyTime,
    dddesc: 'Survey',
    ddtype: 'SURVEY',
    ddkeyaction: 'Survey',
    dddiary: 'O,A',
    ddassigned: 'JS',
  };
  const move = {
    ddid: String(3201 + index * 2),
    rpidnumber,
    dddate: rdtuplift,
    ddtime: '08:00',
    dddesc: 'Pack and uplift',
    ddtype: 'PACKUP',
    ddkeyaction: 'Uplift',
    dddiary: 'O',
    ddassigned: index % 2 ? 'JS,KB' : 'KB,AB',
  };
  // Drops an entry whose date is empty. Its number is not given to another entry: R10219, at index
  // 4, keeps survey 3208 and leaves 3209 unused.
  return [survey, move].filter(({ dddate }) => dddate);
});

/** All entries of earlier days are completed. */
const createStatus = (row: OfficeRow): OfficeRow => ({
  ...(row.dddate!.startsWith('@-') && { ddcompleted: 'Y', ddcompletedby: 'JS' }),
  ddisappt: row.ddtype === 'SURVEY' ? 'Y' : 'N',
  ddistask: row.ddtype === 'CHECK' || row.ddtype === 'CALL' ? 'Y' : 'N',
});

/**
 * Exceptions by entry number. They are spread last in `workEntries`, so they win over the shared
 * values: entry 3001 is planned for 08:00 but gets 08:30 as `ddonsite`.
 */
const additionalValues: Record<string, OfficeRow> = {
  3001: { ddonsite: '08:30', ddhours: '4', dddebrief: 'Park in the <b>yard</b>, not in the lane.' },
  3005: { ddfrom: 'Depot, bay 2', ddto: 'Truck 7' },
  3006: {
    ddhours: '2',
    dddebrief: 'Use <b>screws</b>, no nails:<ul><li>foam on all sides</li><li>arrows up</li></ul>',
  },
};

/**
 * The order of the spreads matters: the row, its status, the shared values, then the exceptions.
 * `ddlabact` and `ddonsite` repeat the assigned people and the planned time unless an exception
 * replaces them. An entry without exceptions spreads `undefined`, which adds nothing.
 */
const workEntries = [...mainEntries, ...entriesOfFillerJobs].map((row) => ({
  ...row,
  ...createStatus(row),
  dddateiso: row.dddate!,
  ddlabact: row.ddassigned!,
  ddonsite: row.ddtime!,
  ddbranch: 'HAL',
  ddhoursest: '4',
  ...additionalValues[row.ddid!],
}));

/** The newest must be the last one, because the app takes the order of the rows for that of time. */
const news = createRows<DiaryEntry>(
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

/**
 * This row does not go through `createStatus`, so its completion is written out here. The debrief
 * holds one "label: value" pair per line.
 */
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

export const diaryRows = [...workEntries, deposit, ...news];
