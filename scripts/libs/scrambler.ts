import { fromBase64, toBase64 } from '#values/text/base64';

/*
 * How the values of a request address are written: app and office share these fixed values, so neither may change
 * alone. It keeps values out of sight and fresh for a day; what keeps them secret is the encrypted connection.
 */
const PLAIN = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.~ /';
const SCRAMBLED = 'Z!1aISLOjWAX8p64bFmvTYCoehgsNzGwy5EcRJx0ftDnH9.*_q~$iBQrKPVM37duklU2';
const MARKER = '~b64.u8';
const SUBSTITUTES = { '=': '_', '+': '.', '/': '~' };
const MULTIPLIER = 915405;
const OFFSET = 256;

const FILLER = PLAIN.slice(0, 62);
const DAY = 86_400_000;

const swap = (text: string, from: readonly string[], to: readonly string[]): string =>
  [...text].map((char) => to[from.indexOf(char)] ?? char).join('');

const packed = (text: string): string =>
  MARKER + swap(toBase64(text), Object.keys(SUBSTITUTES), Object.values(SUBSTITUTES));

const unpacked = (text: string): string =>
  fromBase64(swap(text.slice(MARKER.length), Object.values(SUBSTITUTES), Object.keys(SUBSTITUTES)));

/** Where the characters of a value stand in the body. */
const places = (length: number, last: number): number[] =>
  Array.from({ length }, (_, index) => Math.floor(((index + 1) * last) / length));

/** A letter that has no place in the alphabet shows as "-", so that the office refuses the value rather than misreads it. */
const scramble = (char: string): string => SCRAMBLED[PLAIN.indexOf(char)] ?? SCRAMBLED[PLAIN.indexOf('-')]!;

const randomLetter = (): string => FILLER[Math.floor(Math.random() * FILLER.length)]!;

/** Clocks differ, and a request may be on its way at midnight. */
const isNear = (day: number, now: Date): boolean =>
  [-DAY, 0, DAY].some((shift) => new Date(now.getTime() + shift).getUTCDate() === day);

/** The request-parameter scrambler, both ways. */
export const encoding = {
  /** `base64` is for values in any letters: the user name and the password. The day that counts is the office's. */
  webEncode(value: string | null | undefined, base64 = false, now = new Date()): string {
    if (!value) return '';
    const text = base64 ? packed(value) : value;
    const day = now.getUTCDate();
    const last = day + OFFSET;
    if (text.length > last + 1) throw new RangeError('value too long for a request address');
    const body = Array.from({ length: last + 1 }, randomLetter);
    places(text.length, last).forEach((place, index) => {
      body[place] = scramble(text[index]!);
    });
    return `${(text.length + day) * MULTIPLIER}-${body.join('')}`;
  },

  /** The value as it was scrambled, base64 and its marker included; "" when it can't be read or is days old. */
  webDecode(text: string | null | undefined, now = new Date()): string {
    const [number, body = ''] = (text ?? '').split('-');
    const last = body.length - 1;
    const day = last - OFFSET;
    const length = Number(number) / MULTIPLIER - day;
    if (!Number.isInteger(length) || length < 1 || length > last + 1 || !isNear(day, now)) return '';
    return places(length, last)
      .map((place) => PLAIN[SCRAMBLED.indexOf(body[place]!)] ?? '')
      .join('');
  },

  /** The plain value as the office wants it; "" when it can't be read. */
  webDecodePlain(text: string | null | undefined, now = new Date()): string {
    const value = encoding.webDecode(text, now);
    try {
      return value.startsWith(MARKER) ? unpacked(value) : value;
    } catch {
      return '';
    }
  },
};
