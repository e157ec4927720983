/*
 * Defines the sample jobs by hand and joins them with `fillerJobs` into `jobRows`, the list from
 * which other tables of the practice company are derived. Each job combines its own columns with
 * groups of columns from the helpers in `jobParts`. Where two sources set the same column, the
 * later one wins, so the order inside a job matters. A last step puts common defaults beneath
 * every job. Contacts, invoices, photos and warehouse objects refer to these jobs by number, so a
 * changed `rnumber` breaks those links.
 */
import type { OfficeRow } from '../createRows';
import { fillerJobs } from './fillerJobs';
import { customerDetails, destinationAddress, moveDates, originAddress, type SampleJob, surveyDates } from './jobParts';

// In all data of the practice company, dates are relative: "@0" is today, "@-1" yesterday (`resolveRelativeDates`).

/** Most tests use this job. */
const hartmann: SampleJob = {
  rnumber: 'R10234',
  rtype: 'DOM',
  rstatus: 'W',
  rmeters: '42.50',
  rsize: '3 bedrooms',
  ...customerDetails('Mrs', 'Ines', 'Hartmann', '07700 900234'),
  ...originAddress('12 Mill Lane', 'Hallbrook', 'HB3 1RT', 'Stairs,Parking permit needed'),
  ...destinationAddress('8 Orchard Rise', 'Kingsmere', 'KM1 9QD', 'Long carry'),
  ...surveyDates('@0', '08:00'),
  ...moveDates('@0', '@1'),
  rsmspecial: 'Lift booked for 9:15.\nThe piano goes last on the truck.\nCover the oak floor in the hall.',
  rsmcomments: 'Paid the deposit. Balance on delivery.',
  rpacktype: 'We pack fragile goods',
  rbillname: 'Ines Hartmann',
  rbilladd1: '8 Orchard Rise',
  rbillsub: 'Kingsmere',
  rbillpost: 'KM1 9QD',
  rinsval: '45000',
  rinsby: 'Us',
};

/**
 * The survey today at 13:30 is the same appointment as the labour row of R10251 in
 * `jobRecords.ts`, so both times must change together. This job also has two quotes to choose
 * from, 7001 and 7002.
 */
const okafor: SampleJob = {
  rnumber: 'R10251',
  rtype: 'DOM',
  rstatus: 'P',
  rmeters: '21.00',
  rsize: '2 bedrooms',
  ...customerDetails('Mr', 'Tom', 'Okafor', '07700 900251'),
  ...originAddress('3 Station Road', 'Westerby', 'WY1 4AA', 'Lift'),
  ...destinationAddress('41 Canal View', 'Hallbrook', 'HB2 6ND'),
  ...surveyDates('@0', '13:30'),
  ...moveDates('@21'),
  rsmspecial: 'Ring at "Okafor and Lee".',
  rpacktype: 'Customer packs',
};

/**
 * The bill goes to a different name than that of the customer, and invoice 6002 uses the same
 * `rbillname`.
 */
const deVries: SampleJob = {
  rnumber: 'R10260',
  rtype: 'OFF',
  rstatus: 'W',
  rmeters: '118.00',
  rsize: 'Office up to 20 desks',
  ...customerDetails('Ms', 'Anouk', 'de Vries', '07700 900260'),
  ...originAddress('Harbour Office, level 4', 'Westerby', 'WY2 7LN', 'Lift'),
  ...destinationAddress('Tannery Works, unit 9', 'Hallbrook', 'HB1 8SE', 'Lift'),
  ...surveyDates('@0', '10:00'),
  ...moveDates('@2'),
  rbillname: 'Harbour Design Ltd',
  rsmspecial: 'Every desk has a number: it stands at the same number in the new plan.',
  rpacktype: 'We pack all',
};

/**
 * The country columns stand after `destinationAddress` so that they win over any country it sets.
 * `rmethod` likewise replaces the default "ROAD" of `jobRows`. The waybill in `jobRecords.ts`
 * repeats the 28.00 and sails between the two move dates.
 */
const lindqvist: SampleJob = {
  rnumber: 'R10267',
  rtype: 'DOM',
  rstatus: 'W',
  rmeters: '28.00',
  rixtype: 'Export',
  rsize: '2 bedrooms',
  ...customerDetails('Dr', 'Erik', 'Lindqvist', '07700 900267'),
  ...originAddress('5 Abbey Court', 'Hallbrook', 'HB4 2JJ', 'Stairs'),
  ...destinationAddress('Lindelaan 24', 'Utrecht', '3571 AB'),
  rtcountry: 'Netherlands',
  rtcountrycode: 'NL',
  rmethod: 'SEA',
  ...surveyDates('@-9', '11:00'),
  ...moveDates('@3', '@12'),
};

/**
 * The name of the museum takes the place of a last name. The painting 20001A in `warehouse.ts`
 * refers to this job and was last used at "@-4", the day of this survey.
 */
const museum: SampleJob = {
  rnumber: 'R10272',
  rtype: 'ART',
  rstatus: 'W',
  rmeters: '1.20',
  ...customerDetails('Ms', 'Clara', 'Westerby Museum', '07700 900272'),
  ...originAddress('Museum Square 1', 'Westerby', 'WY1 1AA'),
  ...destinationAddress('Hallbrook Gallery, Bridge Street', 'Hallbrook', 'HB1 2BB'),
  ...surveyDates('@-4', '14:00'),
  ...moveDates('@1'),
  rsmspecial: 'Gloves for all three works. The registrar signs.',
};

/**
 * `rcorpid` must equal the `ccustid` of the managed furniture in `warehouse.ts`, or this customer
 * loses its desks and chairs.
 */
const meridian: SampleJob = {
  rnumber: 'R10281',
  rtype: 'COR',
  rstatus: 'W',
  rmeters: '6.00',
  rcorpid: '4001',
  ...customerDetails('Mr', 'Paul', 'Meridian', '07700 900281'),
  ...originAddress('Meridian House', 'Hallbrook', 'HB1 5MH'),
  ...destinationAddress('Depot Hallbrook', 'Hallbrook', 'HB1 4QT'),
  ...surveyDates('@-2', '09:00'),
  ...moveDates('@4'),
};

/**
 * Of the jobs written out here, only this one has its move in the past: 60 days ago, with the
 * survey 15 days before it.
 */
const castellan: SampleJob = {
  rnumber: 'R10102',
  rtype: 'DOM',
  rstatus: 'F',
  rmeters: '33.10',
  ...customerDetails('Mrs', 'Rosa', 'Castellan', '07700 900102'),
  ...originAddress('77 Hill Street', 'Kingsmere', 'KM2 3CC'),
  ...destinationAddress('2 The Maltings', 'Westerby', 'WY3 8PP'),
  ...surveyDates('@-75', '15:00'),
  ...moveDates('@-60'),
};

/**
 * The job is spread last, so its own columns replace the defaults: R10267 keeps "SEA" while a job
 * without `rmethod` gets "ROAD". `rnum` is the number without its first letter, "10234" for
 * "R10234", so `rnumber` must begin with exactly one letter.
 */
export const jobRows = [hartmann, okafor, deVries, lindqvist, museum, meridian, castellan, ...fillerJobs].map(
  (job): OfficeRow => ({
    rnum: job.rnumber!.slice(1),
    rseq: '1',
    rbrch: 'HAL',
    rbrchdisplay: 'HAL',
    rsalesrep: 'JS',
    rmanager: 'OFFICE',
    rmethod: 'ROAD',
    rlanguage: 'English',
    rservice: 'Full service',
    ...job,
  }),
);
