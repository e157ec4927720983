const heading = (day: string): string => `Date: ${day} : `;

/** The day's unmatched codes under their date, as a debrief holds them; "" when it has none. */
export function scansOfDay(debrief: string, day: string): string {
  const start = debrief.indexOf(heading(day));
  return start < 0 ? '' : debrief.slice(start).replace(/[,\s]+$/, '');
}

/** The debrief with one more unmatched code; a code stands in it once a day. */
export function addScan(debrief: string, day: string, code: string): string {
  const scans = scansOfDay(debrief, day);
  if (!scans) return `${debrief}${debrief && '. '}Erroneous Scans: ${heading(day)}${code}, `;
  const isThere = `, ${scans.slice(heading(day).length)}, `.includes(`, ${code}, `);
  return isThere ? debrief : `${debrief.replace(/[,\s]+$/, '')}, ${code}, `;
}

const LOGS = /(?:\. )?Erroneous Scans: Date: (\S+) : ((?:(?!\. Erroneous Scans: ).)*)/gs;

type Scan = [day: string, code: string];

const allScans = (debrief: string): Scan[] =>
  [...debrief.matchAll(LOGS)].flatMap(([, day = '', codes = '']) =>
    codes.split(/,\s*/).flatMap((code): Scan[] => (code.trim() ? [[day, code]] : [])),
  );

/** Two debriefs that were one before, with the codes of both; what else was written here goes before what is there. */
export function mergeScans(before: string, own: string, theirs: string): string {
  const words = (debrief: string) => debrief.replace(LOGS, '');
  const [kept, other] = words(own) === words(before) ? [theirs, own] : [own, theirs];
  const known = new Set(allScans(before).map(String));
  const added = allScans(other).filter((scan) => !known.has(String(scan)));
  return added.reduce((debrief, [day, code]) => addScan(debrief, day, code), kept);
}
