import { latestJobNumber } from '#database/reading/jobNumbers';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';

const spelledOutLetters = new Map([
  ['Ü', 'Ue'],
  ['Ä', 'Ae'],
  ['Ö', 'Oe'],
  ['ü', 'ue'],
  ['ä', 'ae'],
  ['ö', 'oe'],
  ['ß', 'ss'],
]);

/** "Tür 1/2" becomes "Tür 1-2" or, with the setting `SafeFile`, "Tuer 1-2". */
export function safeFileName<V>(value: V): V extends null | undefined | '' ? V : string;
export function safeFileName(value: unknown): unknown {
  if (value === undefined || value === null || value === '') return value;
  const safeText = String(value).replace(/[<>:"/\\|?*()']/g, '-');
  const shouldSpellOut = /^y/i.test(getSetting('SafeFile').value);
  return shouldSpellOut
    ? safeText.replace(/[ÜÄÖüäöß]/g, (letter) => spelledOutLetters.get(letter) ?? letter)
    : safeText;
}

let lastTimestamp = 0;

/** Never returns the same time twice, so that the names of files are unique. */
function getUniqueTime(): Date {
  lastTimestamp = Math.max(Date.now(), lastTimestamp + 1);
  return new Date(lastTimestamp);
}

interface NameParts {
  rp?: string | number;
  type?: string;
  desc?: string;
  riid?: string;
}

/** "00123" and 123 are the same job. */
const normalizeJobNumber = (jobNumber: string | number): string =>
  Number.isNaN(Number(jobNumber)) ? String(jobNumber) : String(Math.trunc(Number(jobNumber)));

/** Returns a unique name, such as "12345-Signature-20240501150709045". */
export function createFileName({ rp: jobNumber, type, desc: description, riid: itemKey }: NameParts): string {
  const { ddid: entryId, dddesc: entryDescription } = current.diary;
  const hasEntryId = entryDescription && getSetting('IncludeddidInReports').value.toUpperCase() === 'YES';
  const parts = [
    jobNumber ? normalizeJobNumber(latestJobNumber(jobNumber)) : current.user.ccode,
    type,
    hasEntryId ? entryId : '',
    entryDescription,
    description,
    itemKey && `riid-${itemKey}`,
  ];
  // Empty parts are left out, except for the first one, so that the text before the first hyphen is always the job or
  // the user.
  const start = parts.map((part, index) => (part || !index ? `${part}-` : '')).join('');
  return safeFileName(start + dates.format(getUniqueTime(), 'YYYYMMDDHHmmssSSS'));
}
