import { entryAddress, hasOwnAddress, jobAddress, type MoveEnd, typedAddress } from '#core/summary/places';
import type { Removal } from '#database/rows';
import { isSettingOn } from '#session/codes';
import { accessLines, joinLines } from '#session/formats/textLines';
import type { DiaryRow } from '#session/rows';

/** A visit may have another address than its job. */
export function reportAddress(end: MoveEnd, job: Removal, diary?: DiaryRow) {
  const ofJob = joinLines(...jobAddress(job, end));
  const access = accessLines(job[`r${end}access`]);
  if (!diary || !hasOwnAddress(diary, end)) return { address: ofJob, access, isFromDiary: false };
  return {
    address:
      joinLines(...entryAddress(diary, end)) ||
      (isSettingOn('JobDiaryShowRemovalAddress') ? ofJob : joinLines(...typedAddress(diary, end))),
    access: accessLines(diary[`dd${end}access`]) || access,
    isFromDiary: true,
  };
}
