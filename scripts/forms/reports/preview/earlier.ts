import type { File } from '#database/rows';
import { dates } from '#values/time/dates';

type Stored = Pick<File, 'tableID' | 'rpidnumber' | 'fidateiso'>;

/**
 * The stored document that a new one replaces. A report shows today's signatures only: what may have been signed on
 * another day stays as it is.
 */
export function replacedOf(earlier: readonly Stored[], rp: string | undefined, isForSigning: boolean) {
  // An empty key is no condition to the database, and brings the reports of all jobs.
  const own = earlier.filter(({ rpidnumber }) => rpidnumber === rp);
  return own.findLast(({ fidateiso }) => !isForSigning || fidateiso === dates.toIso())?.tableID;
}
