import { diaryEntryAddress, hasOwnAddress, jobAddress, type MoveEnd, typedAddress } from '#core/summary/places';
import type { Job } from '#database/rows';
import { isSettingOn } from '#session/codes';
import { formatAccessObstacles, joinLines } from '#session/formats/textLines';
import type { DiaryEntryRow } from '#session/rows';

export function reportAddress(end: MoveEnd, job: Job, diary?: DiaryEntryRow) {
  const addressOfJob = joinLines(...jobAddress(job, end));
  const accessOfJob = formatAccessObstacles(job[`r${end}access`]);
  if (!diary || !hasOwnAddress(diary, end)) return { address: addressOfJob, access: accessOfJob, isFromDiary: false };
  // Somebody may have typed the entry's address as a plain text, instead of filling in its street and town. With this
  // setting, the report prints the address of the job in place of such a text.
  const fallback = isSettingOn('JobDiaryShowRemovalAddress') ? addressOfJob : joinLines(...typedAddress(diary, end));
  return {
    address: joinLines(...diaryEntryAddress(diary, end)) || fallback,
    access: formatAccessObstacles(diary[`dd${end}access`]) || accessOfJob,
    isFromDiary: true,
  };
}
