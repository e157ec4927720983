import { accessLines, hasOwnAddresses, onLines } from '#core/summary/jobValues';
import { type End, jobAddress, ownAddress, typedAddress } from '#core/summary/places';
import type { Diary, Removal } from '#database/rows';
import { isYes } from '#session/codes';

/** The address and access of one end of a visit. The job's access is told only with the job's address. */
export function placeOf(entry: Diary, job: Removal, end: End): { address: string; access: string } {
  const [own, typed] = [ownAddress(entry, end), typedAddress(entry, end)];
  const access = hasOwnAddresses() ? accessLines(entry[`dd${end}access`]) : '';
  if (own.length) return { address: onLines(...own), access };
  if (typed.length && !isYes('JobDiaryShowRemovalAddress')) return { address: onLines(...typed), access };
  return { address: onLines(...jobAddress(job, end)), access: access || accessLines(job[`r${end}access`]) };
}
