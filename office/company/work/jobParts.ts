import type { Job } from '#database/rows';

/*
 * Functions for the values of a sample job. Days are relative dates, such as "@1" for tomorrow.
 */

export type SampleJob = Partial<Omit<Job, 'tableID'>>;

/** Returns the customer of a job, with the same phone number for both addresses. */
export const customerDetails = (rtitle: string, rfirst: string, rlast: string, rfmobile: string): SampleJob => ({
  rtitle,
  rfirst,
  rlast,
  rfmobile,
  rtmobile: rfmobile,
  rname: `${rtitle} ${rfirst} ${rlast}`,
  rtname: `${rtitle} ${rfirst} ${rlast}`,
  remail: `${rfirst}.${rlast}@example.com`.toLowerCase().replaceAll(' ', ''),
});

/** Returns the address from which a customer moves. `access` are notes such as "Stairs". */
export const originAddress = (rfadd1: string, rfsub: string, rfpost: string, rfaccess = ''): SampleJob => ({
  rfadd1,
  rfsub,
  rfpost,
  rfaccess,
  rfcountry: 'United Kingdom',
  rfcountrycode: 'GB',
});

/** Returns the address to which a customer moves. */
export const destinationAddress = (rtadd1: string, rtsub: string, rtpost: string, rtaccess = ''): SampleJob => ({
  rtadd1,
  rtsub,
  rtpost,
  rtaccess,
  rtcountry: 'United Kingdom',
  rtcountrycode: 'GB',
});

/** Returns the day and the time of the survey, at which the company estimates the volume. */
export const surveyDates = (day: string, rsmtime: string): SampleJob => ({
  rsminspection: day,
  rsminspectioniso: day,
  rsmtime,
});

/** Returns the days of the move. By default, everything is delivered on the same day. */
export const moveDates = (day: string, deliveryDay = day): SampleJob => ({
  rdtuplift: day,
  rdtupliftiso: day,
  rdtdelivery: deliveryDay,
  rsmestmove: day,
  rsmestmoveiso: day,
});
