import { latestJobNumber } from '#database/reading/jobNumbers';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';

const spelled = new Map([
  ['Ü', 'Ue'],
  ['Ä', 'Ae'],
  ['Ö', 'Oe'],
  ['ü', 'ue'],
  ['ä', 'ae'],
  ['ö', 'oe'],
  ['ß', 'ss'],
]);

/** Text that can stand in the name of a file. */
export function safeFileName<V>(value: V): V extends null | undefined | '' ? V : string;
export function safeFileName(value: unknown): unknown {
  if (value === undefined || value === null || value === '') return value;
  const safe = String(value).replace(/[<>:"/\\|?*()']/g, '-');
  const isSpelled = /^y/i.test(getSetting('SafeFile').value);
  return isSpelled ? safe.replace(/[ÜÄÖüäöß]/g, (letter) => spelled.get(letter) ?? letter) : safe;
}

let last = 0;

/** Files are deleted by their names: two that are made at once must not share one. */
function moment(): Date {
  last = Math.max(Date.now(), last + 1);
  return new Date(last);
}

interface NameParts {
  rp?: string | number;
  type?: string;
  desc?: string;
  riid?: string;
}

/** "00123" and 123 are one job. */
const jobNumber = (rp: string | number): string =>
  Number.isNaN(Number(rp)) ? String(rp) : String(Math.trunc(Number(rp)));

/** Whose file it is, what it shows, and when it was made. */
export function createFileName({ rp, type, desc, riid }: NameParts): string {
  const { ddid, dddesc } = current.diary;
  const hasDiaryId = dddesc && getSetting('IncludeddidInReports').value.toUpperCase() === 'YES';
  const parts = [
    rp ? jobNumber(latestJobNumber(rp)) : current.user.ccode,
    type,
    hasDiaryId ? ddid : '',
    dddesc,
    desc,
    riid && `riid-${riid}`,
  ];
  const start = parts.map((part, place) => (part || !place ? `${part}-` : '')).join('');
  return safeFileName(start + dates.format(moment(), 'YYYYMMDDHHmmssSSS'));
}
