import type { Job } from '#database/rows';
import { getBuffer } from '#session/codes';
import { measures } from '#session/formats/measures';
import { plainStrings } from '#values/text/strings';
import { formatLastNameFirst } from './custcon';

/** Formats the size of a job for a list: its weight if the user prefers weights, otherwise its volume. */
export const jobSize = ({ rmeters: volume = '', ...job }: Partial<Job>): string =>
  measures.userMeasure({ ...job, rmeters: volume && measures.calcVolume(volume, true) }, 'removal');

/** Whether the office has cancelled a job, which is the status "C" or "L". */
export const isCancelled = ({ rstatus: status = '' }: Partial<Job>): boolean => /^[cl]$/i.test(status);

/** Returns the name of a member of staff, or the code if the office has no such person. */
export const staffName = (code: string): string => getBuffer('Payemp', code).record.cdesc || code;

/** Returns the customer's name with title and first name, such as "Mr Luc Moreau". */
export const clientName = ({ rtitle: title, rfirst: firstName, rlast: lastName }: Partial<Job>): string =>
  plainStrings.arrayToString(' ', [title, firstName, lastName]);

/**
 * Returns a name as people say it. The office may file names as "Moreau/Mr Luc", which becomes "Mr Luc Moreau". Any
 * other text is returned unchanged. To recognise such a name, its title must be in the reference data. The default is
 * the customer's name.
 */
export function personName(job: Partial<Job>, name = job.rname ?? ''): string {
  if (name === formatLastNameFirst(job.rlast, job.rtitle, job.rfirst)) return clientName(job);
  const [, lastName, titleAndFirstName, title = ''] = /^([^/]+)\/(([^ /]+)[^/]*)$/.exec(name) ?? [];
  return getBuffer('Title', title).value ? `${titleAndFirstName} ${lastName}` : name;
}
