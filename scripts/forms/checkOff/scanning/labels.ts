/** What a scanned label says of the piece; nothing when it names another job before a hyphen. */
export function codeOf(scanned: string, job: string): string | undefined {
  const hyphen = scanned.indexOf('-');
  if (hyphen >= 0 && scanned.slice(0, hyphen) !== job) return undefined;
  return scanned.slice(hyphen + 1).replace('`', '');
}

/** The item number that a code begins with: "0012" and "12B" are 12. */
export const numberIn = (code: string): string | undefined => /^\s*0*(\d+)/.exec(code)?.[1];

const heading = (day: string): string => `Date: ${day} : `;

/** The day's unmatched codes under their date, as a debrief holds them; "" when it has none. */
export function scansOfDay(debrief: string, day: string): string {
  const start = debrief.indexOf(heading(day));
  return start < 0 ? '' : debrief.slice(start).replace(/[,\s]+$/, '');
}

/** The debrief with one more unmatched code; a code stands in it once a day. */
export function withScan(debrief: string, day: string, code: string): string {
  const scans = scansOfDay(debrief, day);
  if (!scans) return `${debrief}${debrief && '. '}Erroneous Scans: ${heading(day)}${code}, `;
  const isThere = `, ${scans.slice(heading(day).length)}, `.includes(`, ${code}, `);
  return isThere ? debrief : `${debrief.replace(/[,\s]+$/, '')}, ${code}, `;
}
