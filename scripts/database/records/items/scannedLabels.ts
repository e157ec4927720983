/** Some readers write capitals where others don't. */
export const isSameLabel = (one: string, other = ''): boolean => !!other && one.toUpperCase() === other.toUpperCase();

/** What a scanned label says of the piece; nothing when it names another job before a hyphen. */
export function codeOf(scanned: string, job: string): string | undefined {
  const hyphen = scanned.indexOf('-');
  if (hyphen >= 0 && !isSameLabel(scanned.slice(0, hyphen), job)) return undefined;
  return scanned.slice(hyphen + 1).replace('`', '');
}

/** The same of a label that is known to be of this job, whatever it names. */
export const codeIn = (label: string, job: string): string => codeOf(label, job) || label;

/** The item number that a code begins with: "0012" and "12B" are 12. */
export const numberIn = (code: string): string | undefined => /^\s*0*(\d+)/.exec(code)?.[1];
