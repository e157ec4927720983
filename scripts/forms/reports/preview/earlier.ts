import type { File } from '#database/rows';

type Stored = Pick<File, 'tableID' | 'rpidnumber' | 'fidateiso' | 'fidetails'>;

/** How the details of a signed PDF begin; what follows stands for the paper and its signatures. Others have none. */
export const SIGNED = 'Signed';

/**
 * The stored document that a new one of this day replaces: never one that was signed, nor, where a report is to be
 * signed, one of another day, which may have been signed before the details said so.
 */
export function replacedOf(earlier: readonly Stored[], rp: string | undefined, isForSigning: boolean, day: string) {
  const mayGo = ({ fidetails, fidateiso }: Stored) =>
    !fidetails.startsWith(SIGNED) && (fidateiso === day || !isForSigning);
  // An empty key is no condition to the database, and brings the reports of all jobs.
  return earlier.filter(({ rpidnumber }) => rpidnumber === rp).findLast(mayGo)?.tableID;
}
