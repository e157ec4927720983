import { diaryEntryAddress, hasOwnAddress, jobAddress, type MoveEnd, typedAddress } from '#core/summary/places';
import type { Removal } from '#database/rows';
import { isSettingOn } from '#session/codes';
import { formatAccessObstacles, joinLines } from '#session/formats/textLines';
import type { DiaryRow } from '#session/rows';

/**
 * Returns the address that a report prints for the origin ("f") or the destination ("t") of a move, and how to get in
 * there. A diary entry may have another address than its job. Then the report prints the address of the entry.
 */
export function reportAddress(end: MoveEnd, job: Removal, diary?: DiaryRow) {
  const addressOfJob = joinLines(...jobAddress(job, end));
  const accessOfJob = formatAccessObstacles(job[`r${end}access`]);
  if (!diary || !hasOwnAddress(diary, end)) return { address: addressOfJob, access: accessOfJob, isFromDiary: false };
  // The entry may have no address in the form that the company uses, only a text that somebody has typed.
  const fallback = isSettingOn('JobDiaryShowRemovalAddress') ? addressOfJob : joinLines(...typedAddress(diary, end));
  return {
    address: joinLines(...diaryEntryAddress(diary, end)) || fallback,
    access: formatAccessObstacles(diary[`dd${end}access`]) || accessOfJob,
    isFromDiary: true,
  };
}
