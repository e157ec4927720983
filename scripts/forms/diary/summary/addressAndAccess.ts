import { addressFieldsOf, jobAddress, type MoveEnd, typedAddress } from '#core/summary/places';
import { hasDiaryAddressFields } from '#core/summary/summarySettings';
import type { DiaryEntry, Job } from '#database/rows';
import { isSettingOn } from '#session/codes';
import { formatAccessObstacles, joinLines } from '#session/formats/textLines';

/** If the diary entry has no address of its own, the address and the access of the job are used. */
export function addressAndAccess(entry: DiaryEntry, job: Job, end: MoveEnd): { address: string; access: string } {
  const addressInFields = addressFieldsOf(entry, end);
  const addressAsText = typedAddress(entry, end);
  const entryAccess = hasDiaryAddressFields() ? formatAccessObstacles(entry[`dd${end}access`]) : '';
  if (addressInFields.length) return { address: joinLines(...addressInFields), access: entryAccess };
  const isTextIgnored = isSettingOn('JobDiaryShowRemovalAddress');
  if (addressAsText.length && !isTextIgnored) return { address: joinLines(...addressAsText), access: entryAccess };
  return {
    address: joinLines(...jobAddress(job, end)),
    access: entryAccess || formatAccessObstacles(job[`r${end}access`]),
  };
}
