/*
 * Small builders that each return one part of a job, to be spread together into a whole one. Day
 * values are passed on unchanged, so the ISO fields hold the same relative text.
 */
import type { Job } from '#database/rows';

// Days are relative dates, such as "@1" for tomorrow.

export type SampleJob = Partial<Omit<Job, 'tableID'>>;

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

export const originAddress = (rfadd1: string, rfsub: string, rfpost: string, rfaccess = ''): SampleJob => ({
  rfadd1,
  rfsub,
  rfpost,
  rfaccess,
  rfcountry: 'United Kingdom',
  rfcountrycode: 'GB',
});

export const destinationAddress = (rtadd1: string, rtsub: string, rtpost: string, rtaccess = ''): SampleJob => ({
  rtadd1,
  rtsub,
  rtpost,
  rtaccess,
  rtcountry: 'United Kingdom',
  rtcountrycode: 'GB',
});

export const surveyDates = (day: string, rsmtime: string): SampleJob => ({
  rsminspection: day,
  rsminspectioniso: day,
  rsmtime,
});

/**
 * Without a second argument the delivery falls on the day of the uplift.
 */
export const moveDates = (day: string, deliveryDay = day): SampleJob => ({
  rdtuplift: day,
  rdtupliftiso: day,
  rdtdelivery: deliveryDay,
  rsmestmove: day,
  rsmestmoveiso: day,
});
