import type { File } from '#database/rows';

type Stored = Pick<File, 'tableID' | 'fiid' | 'rpidnumber' | 'fidateiso' | 'fidetails'>;

/** How the details of a signed PDF begin; then come a word for the paper and one for each signature. Others have none. */
export const SIGNED = 'Signed';

/**
 * The stored documents in whose place a new one with these details comes, first the one to be written over: the same paper
 * with fewer signatures, perhaps from a colleague's phone, but no other that was signed or sent. A report that is to be
 * signed names its day: one of another may have been signed before the details said so.
 */
export function replacedBy<Row extends Stored>(
  earlier: readonly Row[],
  rp: string | undefined,
  details: string,
  day = '',
): Row[] {
  const words = details.split(' ');
  const mayGo = ({ fidetails, fidateiso }: Stored) =>
    fidetails ? fidetails.split(' ').every((word) => words.includes(word)) : !day || fidateiso === day;
  // An empty key is no condition to the database, and brings the reports of all jobs.
  const own = earlier.filter((row) => row.rpidnumber === rp && mayGo(row));
  if (!details) return own.slice(-1);
  // Phones that hear of each other's signature at the same time write over the same one.
  const placeOf = ({ fiid, fidetails }: Stored) => (fidetails ? Number(fiid) || 1e15 : 1e16);
  return own.toSorted((one, other) => placeOf(one) - placeOf(other));
}
