const TOKENS = /YYYY|YY|MM|DD|HH|hh|mm|ss|SSS/g;
const ISO = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:\d\d)?))?$/;

/** A year written in full is read in full, also where two digits are expected. */
const digitsOf: Record<string, RegExp | undefined> = {
  YYYY: /\d{1,4}/,
  YY: /\d{4}(?!\d)|\d{1,2}/,
  SSS: /\d{1,3}/,
};

const noDate = (): Date => new Date(Number.NaN);

const fullYear = (year: number): number => (year > 99 ? year : year + (year < 69 ? 2000 : 1900));

/** The built-in reader takes 31 February for 2 March, and a day without a time for one in UTC. */
function readIso(text: string): Date {
  const [, day, time = '00:00'] = ISO.exec(text.trim()) ?? [];
  const exists = day && new Date(day).toJSON()?.startsWith(day);
  return exists ? new Date(`${day}T${time}`) : noDate();
}

/** Takes the numbers in the pattern's order, whatever stands between them. */
function readNumbers(text: string, pattern: string): Map<string, number> | undefined {
  const numbers = new Map<string, number>();
  let rest = text;
  for (const token of pattern.match(TOKENS) ?? []) {
    const found = (digitsOf[token] ?? /\d{1,2}/).exec(rest);
    if (!found) return undefined;
    numbers.set(token, Number(found[0]));
    rest = rest.slice(found.index + found[0].length);
  }
  return numbers;
}

/** Reads a local date or time; a time alone is one of today. What can't be read gives an invalid date. */
export function parseDate(text: string, pattern?: string): Date {
  if (!pattern) return readIso(text);
  const numbers = readNumbers(text, pattern);
  if (!numbers) return noDate();
  const part = (token: string, missing = 0, length = 2) => String(numbers.get(token) ?? missing).padStart(length, '0');
  const now = new Date();
  const timeOnly = !/[YMD]/.test(pattern);
  const year = fullYear(numbers.get('YYYY') ?? numbers.get('YY') ?? now.getFullYear());
  const month = part('MM', timeOnly ? now.getMonth() + 1 : 1);
  const day = part('DD', timeOnly ? now.getDate() : 1);
  const hour = part(numbers.has('hh') ? 'hh' : 'HH');
  return readIso(`${year}-${month}-${day}T${hour}:${part('mm')}:${part('ss')}.${part('SSS', 0, 3)}`);
}
