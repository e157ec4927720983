import { addressFieldsOf, jobAddress, type MoveEnd, typedAddress } from '#core/summary/places';
import { isEntryAddressEnabled } from '#core/summary/summarySettings';
import type { Diary, Removal } from '#database/rows';
import { isSettingOn } from '#session/codes';
import { accessLines, joinLines } from '#session/formats/textLines';

/** The address and access of one end of a visit. The job's access is told only with the job's address. */
export function addressAndAccess(entry: Diary, job: Removal, end: MoveEnd): { address: string; access: string } {
  const [own, typed] = [addressFieldsOf(entry, end), typedAddress(entry, end)];
  const access = isEntryAddressEnabled() ? accessLines(entry[`dd${end}access`]) : '';
  if (own.length) return { address: joinLines(...own), access };
  if (typed.length && !isSettingOn('JobDiaryShowRemovalAddress')) return { address: joinLines(...typed), access };
  return { address: joinLines(...jobAddress(job, end)), access: access || accessLines(job[`r${end}access`]) };
}
