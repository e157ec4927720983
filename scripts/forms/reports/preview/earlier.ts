import type { File } from '#database/rows';

type Stored = Pick<File, 'tableID' | 'rpidnumber' | 'fidateiso' | 'fidetails'>;

/** How the details of a signed PDF begin; then come a word for the paper and one for each signature. Others have none. */
export const SIGNED = 'Signed';

/** Stands before the details of a PDF that went along with an e-mail: what somebody was sent is never replaced. */
export const SENT = 'Sent ';

/**
 * The stored document that a new one with these details replaces: the same paper before the last of its signatures, but no
 * other that was signed. A report that is to be signed names its day: one of another may have been signed before the
 * details said so.
 */
export function replacedOf(earlier: readonly Stored[], rp: string | undefined, details: string, day = '') {
  const words = details.split(' ');
  const mayGo = ({ fidetails, fidateiso }: Stored) =>
    fidetails ? fidetails.split(' ').every((word) => words.includes(word)) : !day || fidateiso === day;
  // An empty key is no condition to the database, and brings the reports of all jobs.
  const own = earlier.filter((row) => row.rpidnumber === rp && mayGo(row));
  return (own.findLast(({ fidetails }) => fidetails) ?? own.at(-1))?.tableID;
}
