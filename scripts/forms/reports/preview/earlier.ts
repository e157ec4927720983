import type { File } from '#database/rows';
import { dates } from '#values/time/dates';

type Stored = Pick<File, 'tableID' | 'rpidnumber' | 'fidateiso' | 'fidetails'>;

/** The details of the PDF that somebody had before him when he signed. A later print of the report has none. */
export const SIGNED = 'Signed';

/** The time for which one report stays open. */
export interface Opening {
  /** Whether somebody has signed in it. */
  isSigned?: boolean;
  /** The row of its PDF. */
  tableID?: number;
}

/**
 * The stored document that a new one replaces. What was signed in another opening stays as it is, and since a report
 * shows today's signatures only, so does what may have been signed on another day.
 */
export function replacedOf(earlier: readonly Stored[], rp: string | undefined, isForSigning: boolean, own?: number) {
  const mayGo = ({ tableID, fidetails, fidateiso }: Stored) => {
    const isOfToday = fidateiso === dates.toIso();
    return fidetails === SIGNED ? isOfToday && tableID === own : isOfToday || !isForSigning;
  };
  // An empty key is no condition to the database, and brings the reports of all jobs.
  return earlier.filter(({ rpidnumber }) => rpidnumber === rp).findLast(mayGo)?.tableID;
}
