import type { Removal } from '#database/rows';
import { officeNameOf } from '#records/jobs/custcon';
import { getBuffer, getParameter, getSetting, isParameterOn } from '#session/codes';
import { measures, preferredWeightUnit } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { plainStrings } from '#values/text/strings';

/** Whether the office leaves this section or field out. The entries count as they are written, blanks and all. */
export const isHiddenInSummary = (key: string): boolean => getSetting('SummaryHideList').value.split(',').includes(key);

export const mapLabel = (): string => (isParameterOn('MaptoFloor') ? 'Floor' : 'Map');
/** Offices write it among their settings, or among their parameters. */
export const isEntryAddressEnabled = (): boolean =>
  /^y/i.test(getParameter('UseNewDiaryAddress') || getSetting('UseNewDiaryAddress').value);

export const shouldShowContact = (): boolean => /^y/i.test(getParameter('ShowContactInRemovals'));
export const volumeUnit = (): string => (getSetting('UserVolume').value === 'Feet' ? 'ft3' : 'm3');

/** The unit of an inventory's figures: they are weights also where only the company asks for that. */
export function measureUnit(): string {
  const preferred = preferredWeightUnit();
  if (preferred) return preferred;
  const weights = getSetting('DisplayWeights').record.cvalue;
  if (weights === 'L' || weights === 'K') return weights === 'L' ? 'Lbs' : 'Kgs';
  return volumeUnit();
}

/** What lists say of a job's size: the weight that the user has chosen to see, or the volume in his unit. */
export const jobSize = ({ rmeters = '', ...job }: Partial<Removal>): string =>
  measures.userMeasure({ ...job, rmeters: rmeters && measures.calcVolume(rmeters, true) }, 'removal');

export const isCancelled = ({ rstatus = '' }: Partial<Removal>): boolean => /^[cl]$/i.test(rstatus);

export const staffName = (code: string): string => getBuffer('Payemp', code).record.cdesc || code;

export const clientName = ({ rtitle, rfirst, rlast }: Partial<Removal>): string =>
  plainStrings.arrayToString(' ', [rtitle, rfirst, rlast]);

/** Somebody whom a job names, as people say it: he may be filed as "Moreau/Mr Luc". Any other text stays. */
export function personName(job: Partial<Removal>, name = job.rname ?? ''): string {
  if (name === officeNameOf(job.rlast, job.rtitle, job.rfirst)) return clientName(job);
  const [, last, first, title = ''] = /^([^/]+)\/(([^ /]+)[^/]*)$/.exec(name) ?? [];
  return getBuffer('Title', title).value ? `${first} ${last}` : name;
}

/** One beneath the other, without the empty ones. */
export const joinLines = (...parts: (string | undefined)[]): string => plainStrings.arrayToString('\n', parts);

export const accessLines = (list: string): string =>
  plainStrings.listToString('\n', list).replace(/.+/g, (line) => translate(line));

const NUMBER = /\+?\(?\d[\d ()./-]{3,}\d/;

/** A telephone field is free text and may hold several numbers: run together they would dial a stranger. */
export const phoneEntries = (text: string): { text: string; number?: string }[] =>
  text
    .split(/[\n,;]| \/ /)
    .map((entry) => entry.trim())
    .filter(Boolean)
    .map((entry) => ({ text: entry, number: NUMBER.exec(entry)?.[0] }));
