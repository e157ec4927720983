import { clockTime } from '#values/time/clock';
import { dates } from '#values/time/dates';

/*
 * Offices write keys, flags, figures and times each in their own way. Here they get the form in which this device keeps
 * and compares them, where there is only one way to read them. What may be somebody's text stays as it came.
 */

export type Cells = Record<string, string | number | null>;

export type Reader = (text: string) => string;

export const key: Reader = (text) => text.trim();

export const mark: Reader = (text) =>
  /^[\dA-F]{8}(-[\dA-F]{4}){3}-[\dA-F]{12}$/.test(text) ? text.toLowerCase() : text;

const said: Readonly<Record<string, string | undefined>> = {
  YES: 'Y',
  TRUE: 'Y',
  T: 'Y',
  '1': 'Y',
  '-1': 'Y',
  NO: 'N',
  FALSE: 'N',
  F: 'N',
  '0': 'N',
};

/** Beside yes and no, some of them know further states, each by its letter. */
export const flag: Reader = (text) => {
  if (text === 'Y' || text === 'N') return text;
  const word = text.toUpperCase();
  return said[word] ?? (/^[A-Z]$/.test(word) ? word : text);
};

/** Where yes is a word. A figure or another letter may be a value of its own. */
export const answer: Reader = (text) =>
  /^(y|n|yes|no|true|false)$/i.test(text) ? (flag(text) === 'Y' ? 'Yes' : 'No') : text;

/** What databases write for no day at all. */
const NO_DAY = /^(0001-01-01|1899-12-30|1900-01-01)/;

/** A moment in another zone may lie on another day here. */
const MOMENT = /^(\d{4}-\d\d-\d\d)(?:[T ](?:[\d:.]+|[0:.]+(?:Z|[+-]\d\d:\d\d)))?$/;

const ISO = /^\d{4}-\d\d-\d\d$/;

/** People write the day first, with or without zeros. */
const WRITTEN = /^([0-3]?\d)([/.-])(0?\d|1[0-2])\2(\d{4})(?: 0?0:00(?::00)?)?$/;
const SHORT = /^([0-3]?\d)([/.])(0?\d|1[0-2])\2([0-6]\d)$/;

/** As some services write the midnight with which a day begins here. */
function beginning(text: string): string {
  const moment = new Date(/^\d{4}-\d\d-\d\dT.+(Z|[+-]\d\d:\d\d)$/.test(text) ? text : '');
  return moment.getHours() + moment.getMinutes() === 0 ? dates.toIso(moment) : '';
}

export const isoDay: Reader = (text) => {
  // As nearly all of them are.
  if (text.length === 10 && text[4] === '-' && text.startsWith('20')) return text;
  if (NO_DAY.test(text)) return '';
  const [, date = '', , month = '', year = ''] = WRITTEN.exec(text) ?? SHORT.exec(text) ?? [];
  if (year) return [year.padStart(4, '20'), month.padStart(2, '0'), date.padStart(2, '0')].join('-');
  return MOMENT.exec(text)?.[1] ?? (beginning(text) || text);
};

/** As "DD/MM/YY". */
export const day: Reader = (text) => {
  if (text.length === 8 && text[2] === '/') return text;
  const [, year, month, date] = /^\d\d(\d\d)-(\d\d)-(\d\d)$/.exec(isoDay(text)) ?? [];
  return year ? `${date}/${month}/${year}` : NO_DAY.test(text) ? '' : text;
};

export const isDay = (text: string): boolean => !text || ISO.test(text);

/** Databases have a day before each time, and parts of a second behind it. */
export const time: Reader = (text) =>
  text.length > 8 ? text.replace(/^(?:\d{4}-\d\d-\d\d[T ])?(\d\d:\d\d(?::\d\d)?)(?:\.\d+)?$/, '$1') : text;

export const minutes: Reader = (text) => {
  const bare = time(text);
  return /^\d?\d:\d\d(:\d\d)?( ?[ap]m)?$/i.test(bare) ? clockTime(bare) : bare;
};
