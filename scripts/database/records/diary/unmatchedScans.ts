/*
 * Scanned codes that match no item are noted in the debrief of the diary entry, as a text such as "Erroneous Scans:
 * Date: 2024-03-07 : 1234, 23, ".
 */

const createHeading = (day: string): string => `Date: ${day} : `;

/** Returns the part of a debrief with the unmatched codes of a day, or an empty text if there are none. */
export function unmatchedScansOfDay(debrief: string, day: string): string {
  const start = debrief.indexOf(createHeading(day));
  return start < 0 ? '' : debrief.slice(start).replace(/[,\s]+$/, '');
}

/** Adds an unmatched code to a debrief, unless the code is already listed for this day. */
export function addUnmatchedScan(debrief: string, day: string, code: string): string {
  const scans = unmatchedScansOfDay(debrief, day);
  if (!scans) return `${debrief}${debrief && '. '}Erroneous Scans: ${createHeading(day)}${code}, `;
  const isListed = `, ${scans.slice(createHeading(day).length)}, `.includes(`, ${code}, `);
  return isListed ? debrief : `${debrief.replace(/[,\s]+$/, '')}, ${code}, `;
}

/** Matches the codes of each day, with the day and the list of codes as groups. */
const SCANS_OF_ONE_DAY = /(?:\. )?Erroneous Scans: Date: (\S+) : ((?:(?!\. Erroneous Scans: ).)*)/gs;

type Scan = [day: string, code: string];

/** Returns all unmatched codes in a debrief, each with its day. */
const parseScans = (debrief: string): Scan[] =>
  [...debrief.matchAll(SCANS_OF_ONE_DAY)].flatMap(([, day = '', codes = '']) =>
    codes.split(/,\s*/).flatMap((code): Scan[] => (code.trim() ? [[day, code]] : [])),
  );

/**
 * Merges two versions of a debrief, which then has the unmatched codes of both. Of any other text in it, the local
 * version counts if it was changed on this device.
 */
export function mergeUnmatchedScans(base: string, local: string, remote: string): string {
  const withoutScans = (debrief: string) => debrief.replace(SCANS_OF_ONE_DAY, '');
  const isOtherTextUnchanged = withoutScans(local) === withoutScans(base);
  const [mainDebrief, otherDebrief] = isOtherTextUnchanged ? [remote, local] : [local, remote];
  const baseScans = new Set(parseScans(base).map(String));
  const addedScans = parseScans(otherDebrief).filter((scan) => !baseScans.has(String(scan)));
  return addedScans.reduce((debrief, [day, code]) => addUnmatchedScan(debrief, day, code), mainDebrief);
}
