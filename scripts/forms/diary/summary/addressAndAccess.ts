import { addressFieldsOf, jobAddress, type MoveEnd, typedAddress } from '#core/summary/places';
import { hasDiaryAddressFields } from '#core/summary/summarySettings';
import type { Diary, Removal } from '#database/rows';
import { isSettingOn } from '#session/codes';
import { formatAccessObstacles, joinLines } from '#session/formats/textLines';

/**
 * Returns where the crew works at a diary entry, and how to get in, such as "Stairs". `end` is the origin or the
 * destination. An entry can have an address of its own, otherwise that of the job is used. The access of the job is
 * only returned with the job's address.
 */
export function addressAndAccess(entry: Diary, job: Removal, end: MoveEnd): { address: string; access: string } {
  const entryAddress = addressFieldsOf(entry, end);
  const typedText = typedAddress(entry, end);
  const entryAccess = hasDiaryAddressFields() ? formatAccessObstacles(entry[`dd${end}access`]) : '';
  if (entryAddress.length) return { address: joinLines(...entryAddress), access: entryAccess };
  if (typedText.length && !isSettingOn('JobDiaryShowRemovalAddress'))
    return { address: joinLines(...typedText), access: entryAccess };
  return {
    address: joinLines(...jobAddress(job, end)),
    access: entryAccess || formatAccessObstacles(job[`r${end}access`]),
  };
}
