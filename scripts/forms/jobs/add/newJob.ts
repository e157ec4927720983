import type { ChangeSet, SaveRow } from '#database/database';
import { createTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import type { Contact, Job } from '#database/rows';
import { timestampForSave } from '#database/writing/save';
import { storage } from '#device/storage';
import { diary } from '#records/diary/diary';
import { displayNameOf, formatCustomerLastNameFirst } from '#records/jobs/custcon';

export type EnteredJob = Partial<Job>;

const HIGHEST_NUMBER = 999_999;
const LAST_NUMBER_KEY = 'lastTemporaryJob';

/**
 * Temporary numbers count down from 999999, so that they don't collide with final ones. A number is never used again,
 * because the server may still connect it with the earlier job. So the caller has to store the number with
 * `saveLastTemporaryNumber`.
 */
export function nextTemporaryNumber(newJobs: readonly { rnum: string }[]): string {
  const usedNumbers = new Set(newJobs.map(({ rnum: jobNumber }) => Number.parseInt(jobNumber, 10)));
  const lastNumber = Number(storage.get(LAST_NUMBER_KEY)) || HIGHEST_NUMBER + 1;
  let number = lastNumber - 1;
  while (usedNumbers.has(number)) number--;
  return String(number);
}

/** Call this before the job is stored. */
export const saveLastTemporaryNumber = (number: string): void => storage.set(LAST_NUMBER_KEY, number);

/**
 * Returns "New Zealand" for "1 Quay St, Auckland, New Zealand". A text with up to six characters is too short for an
 * address, so this returns an empty text.
 */
export const countryInAddress = (address = ''): string =>
  address.length > 6 ? address.replace(/^.*,/s, '').trim() : '';

function createContacts(job: EnteredJob): Partial<Contact>[] {
  const commonValues = {
    rpidnumber: job.rnumber,
    cctype1: 'Addresses',
    ccisdsp: 'N', // not a service provider
  };
  const contacts: Partial<Contact>[] = [
    {
      ...commonValues,
      cctype: 'Uplift',
      cctitle: job.rtitle,
      ccfirst: job.rfirst,
      ccname: job.rlast,
      ccadd1: job.rfadd1,
      ccadd2: job.rfadd2,
      ccsuburb: job.rfsub,
      ccpost: job.rfpost,
      ccwork: job.rfphone,
      ccmobile: job.rfmobile,
      ccemail: job.remail,
      cccountry: job.rfcountry,
      countrycode: job.rfcountrycode,
    },
    {
      ...commonValues,
      cctype: 'Delivery',
      ccname: job.rtname,
      ccadd1: job.rtadd1,
      ccadd2: job.rtadd2,
      ccsuburb: job.rtsub,
      ccpost: job.rtpost,
      cccountry: job.rtcountry,
      countrycode: job.rtcountrycode,
    },
  ];
  return contacts.map((contact) => ({ ...contact, ccfullname: displayNameOf(contact) }));
}

function createSurveyEntry(job: EnteredJob): SaveRow<'Diary'>[] {
  const { rsminspection: surveyDate, rsalesrep: surveyor } = job;
  if (!surveyDate || !surveyor) return [];
  const entry = {
    ddid: createTemporaryDiaryId(),
    ddkeyaction: 'Survey',
    // `preSave` replaces these two values if the office has defined an action for surveys.
    dddesc: 'Survey',
    dddiary: 'A', // the diary of appointments
    rpidnumber: job.rnumber,
    ddassigned: surveyor,
    ddbranch: job.rbrch,
    dddate: surveyDate,
    dddateiso: job.rsminspectioniso,
    ddtime: job.rsmtime,
    ddcompleted: 'N',
  };
  return [diary.preSave(entry, 'keyaction')];
}

/**
 * The user becomes the sales representative, even if they have entered somebody else. Otherwise none of the user's
 * lists would show the job.
 */
export function createJobRows(enteredJob: EnteredJob, user: string): ChangeSet {
  const number = enteredJob.rnumber?.trim();
  const name = formatCustomerLastNameFirst(enteredJob);
  const job = {
    ...enteredJob,
    rnumber: number,
    rnum: number,
    rname: name,
    rtname: enteredJob.rtname || name,
    rsmintsales: user, // who has entered the job
    rsalesrep: user,
  };
  const addTimestamp = <R>(rows: R[]) => rows.map((row) => ({ ...row, lastupdated: timestampForSave() }));
  return {
    Removal: addTimestamp([job]),
    Custcon: addTimestamp(createContacts(job)),
    Diary: addTimestamp(createSurveyEntry(job)),
  };
}
