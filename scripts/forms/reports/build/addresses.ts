import { accessLines, onLines } from '#core/summary/jobValues';
import { type End, entryAddress, hasPlace, jobAddress, typedAddress } from '#core/summary/places';
import type { Removal } from '#database/rows';
import { isYes } from '#session/codes';
import type { DiaryRow } from '#session/rows';

/** A visit may have another address than its job. */
export function addressOf(end: End, job: Removal, diary?: DiaryRow) {
  const ofJob = onLines(...jobAddress(job, end));
  const access = accessLines(job[`r${end}access`]);
  if (!diary || !hasPlace(diary, end)) return { address: ofJob, access, isFromDiary: false };
  return {
    address:
      onLines(...entryAddress(diary, end)) ||
      (isYes('JobDiaryShowRemovalAddress') ? ofJob : onLines(...typedAddress(diary, end))),
    access: accessLines(diary[`dd${end}access`]) || access,
    isFromDiary: true,
  };
}
