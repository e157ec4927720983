const PATTERN_PARTS = /YYYY|YY|MM|DD|HH|hh|mm|ss|SSS/g;
/** Matches a date with or without a time, such as "2024-03-05T10:15:30Z". */
const ISO_DATE = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:\d\d)?))?$/;

/** All other numbers have one or two digits. A year may have four, even if two are expected. */
const numberPatterns: Record<string, RegExp | undefined> = {
  YYYY: /\d{1,4}/,
  YY: /\d{4}(?!\d)|\d{1,2}/,
  SSS: /\d{1,3}/,
};

const createInvalidDate = (): Date => new Date(Number.NaN);

/** Returns 2024 for 24 and 1970 for 70. */
const toFullYear = (year: number): number => (year > 99 ? year : year + (year < 69 ? 2000 : 1900));

/** `new Date` alone would change 31 February to 2 March, and read a date without a time as UTC. */
function parseIsoDate(text: string): Date {
  const [, day, time = '00:00'] = ISO_DATE.exec(text.trim()) ?? [];
  const isExistingDay = day && new Date(day).toJSON()?.startsWith(day);
  return isExistingDay ? new Date(`${day}T${time}`) : createInvalidDate();
}

/** The characters between the numbers don't matter. Returns undefined if there are too few numbers. */
function readNumbers(text: string, pattern: string): Map<string, number> | undefined {
  const numbers = new Map<string, number>();
  let remainingText = text;
  for (const part of pattern.match(PATTERN_PARTS) ?? []) {
    const match = (numberPatterns[part] ?? /\d{1,2}/).exec(remainingText);
    if (!match) return undefined;
    numbers.set(part, Number(match[0]));
    remainingText = remainingText.slice(match.index + match[0].length);
  }
  return numbers;
}

/**
 * Without a `pattern` such as "DD/MM/YY HH:mm", the text is an ISO date. If the pattern only has a time, the date is
 * today. If the text can't be parsed, returns an invalid `Date`.
 */
export function parseDate(text: string, pattern?: string): Date {
  if (!pattern) return parseIsoDate(text);
  const numbers = readNumbers(text, pattern);
  if (!numbers) return createInvalidDate();
  const format = (part: string, defaultNumber = 0, length = 2) =>
    String(numbers.get(part) ?? defaultNumber).padStart(length, '0');
  const now = new Date();
  const isTimeOnly = !/[YMD]/.test(pattern);
  const year = toFullYear(numbers.get('YYYY') ?? numbers.get('YY') ?? now.getFullYear());
  const month = format('MM', isTimeOnly ? now.getMonth() + 1 : 1);
  const day = format('DD', isTimeOnly ? now.getDate() : 1);
  const hour = format(numbers.has('hh') ? 'hh' : 'HH');
  return parseIsoDate(`${year}-${month}-${day}T${hour}:${format('mm')}:${format('ss')}.${format('SSS', 0, 3)}`);
}
