import type { Removal } from '#database/rows';

/*
 * Functions for the values of a sample job. Days are relative dates, such as "@1" for tomorrow.
 */

export type Job = Partial<Omit<Removal, 'tableID'>>;

export const customerDetails = (rtitle: string, rfirst: string, rlast: string, rfmobile: string): Job => ({
  rtitle,
  rfirst,
  rlast,
  rfmobile,
  rtmobile: rfmobile,
  rname: `${rtitle} ${rfirst} ${rlast}`,
  rtname: `${rtitle} ${rfirst} ${rlast}`,
  remail: `${rfirst}.${rlast}@example.com`.toLowerCase().replaceAll(' ', ''),
});

export const originAddress = (rfadd1: string, rfsub: string, rfpost: string, rfaccess = ''): Job => ({
  rfadd1,
  rfsub,
  rfpost,
  rfaccess,
  rfcountry: 'United Kingdom',
  rfcountrycode: 'GB',
});

export const destinationAddress = (rtadd1: string, rtsub: string, rtpost: string, rtaccess = ''): Job => ({
  rtadd1,
  rtsub,
  rtpost,
  rtaccess,
  rtcountry: 'United Kingdom',
  rtcountrycode: 'GB',
});

export const surveyDates = (day: string, rsmtime: string): Job => ({
  rsminspection: day,
  rsminspectioniso: day,
  rsmtime,
});

/** Returns the days of the move. By default, everything is delivered on the same day. */
export const moveDates = (day: string, deliveryDay = day): Job => ({
  rdtuplift: day,
  rdtupliftiso: day,
  rdtdelivery: deliveryDay,
  rsmestmove: day,
  rsmestmoveiso: day,
});
