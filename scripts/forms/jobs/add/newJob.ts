import type { ChangeSet, SaveRow } from '#database/database';
import { createTemporaryEntryId } from '#database/reading/temporaryEntryIds';
import type { Custcon, Removal } from '#database/rows';
import { timestampForSave } from '#database/writing/save';
import { storage } from '#device/storage';
import { diary } from '#records/diary/diary';
import { displayNameOf, officeNameOfJob } from '#records/jobs/custcon';

export type EnteredJob = Partial<Removal>;

const HIGHEST = 999_999;
const LAST = 'lastTemporaryJob';

/**
 * Counts down from 999999, far from the office's own numbers. Those that this device gave before are never given again:
 * the office may still take them for the earlier job.
 */
export function nextTemporaryNumber(used: readonly { rnum: string }[]): string {
  const taken = new Set(used.map(({ rnum }) => Number.parseInt(rnum, 10)));
  let number = (Number(storage.get(LAST)) || HIGHEST + 1) - 1;
  while (taken.has(number)) number--;
  return String(number);
}

/** To be called before a job is stored under such a number. */
export const saveLastTemporaryNumber = (number: string): void => storage.set(LAST, number);

/** The country at the end of a map's address. */
export const countryInAddress = (address = ''): string =>
  address.length > 6 ? address.replace(/^.*,/s, '').trim() : '';

function contacts(job: EnteredJob): Partial<Custcon>[] {
  const both = { rpidnumber: job.rnumber, cctype1: 'Addresses', ccisdsp: 'N' };
  const rows: Partial<Custcon>[] = [
    {
      ...both,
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
      ...both,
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
  return rows.map((row) => ({ ...row, ccfullname: displayNameOf(row) }));
}

function survey(job: EnteredJob): SaveRow<'Diary'>[] {
  if (!job.rsminspection || !job.rsalesrep) return [];
  const entry = {
    ddid: createTemporaryEntryId(),
    ddkeyaction: 'Survey',
    // Where the office has no such action to say so.
    dddesc: 'Survey',
    dddiary: 'A',
    rpidnumber: job.rnumber,
    ddassigned: job.rsalesrep,
    ddbranch: job.rbrch,
    dddate: job.rsminspection,
    dddateiso: job.rsminspectioniso,
    ddtime: job.rsmtime,
    ddcompleted: 'N',
  };
  return [diary.preSave(entry, 'keyaction')];
}

/** All rows of a new job. It is the user's own whatever the form says: else it would be in none of his lists. */
export function createJobRows(entered: EnteredJob, user: string): ChangeSet {
  const rnumber = entered.rnumber?.trim();
  const rname = officeNameOfJob(entered);
  const job = {
    ...entered,
    rnumber,
    rnum: rnumber,
    rname,
    rtname: entered.rtname || rname,
    rsmintsales: user,
    rsalesrep: user,
  };
  const stamped = <R>(rows: R[]) => rows.map((row) => ({ ...row, lastupdated: timestampForSave() }));
  return { Removal: stamped([job]), Custcon: stamped(contacts(job)), Diary: stamped(survey(job)) };
}
