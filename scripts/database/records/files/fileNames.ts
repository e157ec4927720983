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

/**
 * Returns a text without the characters that can't be part of a file name. If the office wants it (setting `SafeFile`),
 * umlauts are also spelled out: "Tür 1/2" becomes "Tuer 1-2".
 */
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

/**
 * Returns the current time, but never the same twice. Files are deleted by their names, so two must not have the same
 * one.
 */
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

/** Returns a job number without leading zeros. "00123" and 123 are the same job. */
const normalizeJobNumber = (jobNumber: string | number): string =>
  Number.isNaN(Number(jobNumber)) ? String(jobNumber) : String(Math.trunc(Number(jobNumber)));

/**
 * Returns a unique name for a new file, such as "12345-Signature-20240501150709045". It says to which job or user the
 * file belongs, what it shows, and when it was made.
 */
export function createFileName({ rp: jobNumber, type, desc, riid }: NameParts): string {
  const { ddid: entryId, dddesc: entryDescription } = current.diary;
  const hasEntryId = entryDescription && getSetting('IncludeddidInReports').value.toUpperCase() === 'YES';
  const parts = [
    jobNumber ? normalizeJobNumber(latestJobNumber(jobNumber)) : current.user.ccode,
    type,
    hasEntryId ? entryId : '',
    entryDescription,
    desc,
    riid && `riid-${riid}`,
  ];
  // Empty parts are left out, except for the first one.
  const start = parts.map((part, index) => (part || !index ? `${part}-` : '')).join('');
  return safeFileName(start + dates.format(getUniqueTime(), 'YYYYMMDDHHmmssSSS'));
}
