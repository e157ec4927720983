import { accessLines, hasOwnAddresses, lines } from '#core/summary/jobValues';
import type { Removal } from '#database/rows';
import { isYes } from '#session/codes';
import type { DiaryRow } from '#session/rows';

/** The letter that the columns of an origin ("from") and of a destination ("to") go by. */
export type End = 'f' | 't';

/** A visit may have another address than its job. */
export function addressOf(end: End, job: Removal, diary?: DiaryRow) {
  const ofJob = lines(job[`r${end}add1`], job[`r${end}add2`], job[`r${end}sub`], job[`r${end}post`]);
  const access = accessLines(job[`r${end}access`]);
  const written = end === 'f' ? diary?.ddfrom : diary?.ddto;
  if (!diary || !written) return { address: ofJob, access, isFromDiary: false };

  const asWritten = lines(...written.split('\n'));
  const ofVisit = hasOwnAddresses()
    ? lines(diary[`dd${end}add1`], diary[`dd${end}add2`], diary[`dd${end}sub`], diary[`dd${end}post`])
    : asWritten;
  return {
    address: ofVisit || (isYes('JobDiaryShowRemovalAddress') ? ofJob : asWritten),
    access: accessLines(diary[`dd${end}access`]) || access,
    isFromDiary: true,
  };
}
