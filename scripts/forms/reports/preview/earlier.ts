import type { File } from '#database/rows';

type Stored = Pick<File, 'tableID' | 'rpidnumber' | 'fidateiso' | 'fidetails'>;

/** How the details of a signed PDF begin; then come a word for the paper and one for each signature. Others have none. */
export const SIGNED = 'Signed';

/**
 * The stored document that a new one of this day replaces: the same paper before the last of its signatures, but no other
 * that was signed. Where a report is to be signed, one of another day stays: it may have been signed before the details
 * said so.
 */
export function replacedOf(
  earlier: readonly Stored[],
  { rp, details, day, isForSigning }: { rp?: string; details: string; day: string; isForSigning: boolean },
) {
  const words = details.split(' ');
  const mayGo = ({ fidetails, fidateiso }: Stored) =>
    fidetails ? fidetails.split(' ').every((word) => words.includes(word)) : fidateiso === day || !isForSigning;
  // An empty key is no condition to the database, and brings the reports of all jobs.
  const own = earlier.filter((row) => row.rpidnumber === rp && mayGo(row));
  return (own.findLast(({ fidetails }) => fidetails) ?? own.at(-1))?.tableID;
}
