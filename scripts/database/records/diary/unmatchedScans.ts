/*
 * When the crew scans a code that matches no item of the job, the code is noted in the debrief of the diary entry. This
 * text looks like "Erroneous Scans: Date: 2024-03-07 : 1234, 23, ".
 */

const createHeading = (day: string): string => `Date: ${day} : `;

/** Returns a text such as "Date: 2024-03-07 : 1234, 23", or an empty text if there are no scans. */
export function unmatchedScansOfDay(debrief: string, day: string): string {
  const start = debrief.indexOf(createHeading(day));
  return start < 0 ? '' : debrief.slice(start).replace(/[,\s]+$/, '');
}

export function addUnmatchedScan(debrief: string, day: string, code: string): string {
  const scans = unmatchedScansOfDay(debrief, day);
  if (!scans) return `${debrief}${debrief && '. '}Erroneous Scans: ${createHeading(day)}${code}, `;
  const isListed = `, ${scans.slice(createHeading(day).length)}, `.includes(`, ${code}, `);
  return isListed ? debrief : `${debrief.replace(/[,\s]+$/, '')}, ${code}, `;
}

/** Matches the codes of each day, with the day and the list of codes as groups. */
const SCANS_OF_ONE_DAY = /(?:\. )?Erroneous Scans: Date: (\S+) : ((?:(?!\. Erroneous Scans: ).)*)/gs;

type Scan = [day: string, code: string];

const parseScans = (debrief: string): Scan[] =>
  [...debrief.matchAll(SCANS_OF_ONE_DAY)].flatMap(([, day = '', codes = '']) =>
    codes.split(/,\s*/).flatMap((code): Scan[] => (code.trim() ? [[day, code]] : [])),
  );

/**
 * The result has the codes of both versions. The rest of the text is the local one if it was changed on this device,
 * otherwise the server's.
 */
export function mergeUnmatchedScans(base: string, local: string, remote: string): string {
  const withoutScans = (debrief: string) => debrief.replace(SCANS_OF_ONE_DAY, '');
  const isOtherTextChangedHere = withoutScans(local) !== withoutScans(base);
  const [mainDebrief, otherDebrief] = isOtherTextChangedHere ? [local, remote] : [remote, local];
  const baseScans = new Set(parseScans(base).map(String));
  const addedScans = parseScans(otherDebrief).filter((scan) => !baseScans.has(String(scan)));
  return addedScans.reduce((debrief, [day, code]) => addUnmatchedScan(debrief, day, code), mainDebrief);
}
