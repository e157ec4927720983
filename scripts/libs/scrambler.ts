import { fromBase64, toBase64 } from '#values/text/base64';

/*
 * Scrambles the values in the address of a request, such as the user name. The server decodes them with the same
 * constants, so they must not be changed.
 *
 * A scrambled value looks like "10984860-xYz…". Behind the dash is the body: random characters, and evenly spread
 * between them those of the value. The length of the body depends on the day of the month, so that the value is only
 * valid for about a day. The number before the dash contains the length of the value.
 *
 * This only hides values in logs. What keeps them secret is the encrypted connection.
 */

/** Each of these characters is replaced by the one at the same index of `SCRAMBLED_CHARACTERS`. */
const PLAIN_CHARACTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.~ /';
const SCRAMBLED_CHARACTERS = 'Z!1aISLOjWAX8p64bFmvTYCoehgsNzGwy5EcRJx0ftDnH9.*_q~$iBQrKPVM37duklU2';
/** Is at the beginning of values in base64, which may contain any characters. */
const BASE64_MARKER = '~b64.u8';
/** Characters of base64 that aren't among the plain characters, with those that replace them. */
const BASE64_SUBSTITUTES = { '=': '_', '+': '.', '/': '~' };
const LENGTH_FACTOR = 915405;
const MIN_BODY_LENGTH = 256;

/** The letters and digits. */
const RANDOM_CHARACTERS = PLAIN_CHARACTERS.slice(0, 62);
const MS_PER_DAY = 86_400_000;

const replaceCharacters = (text: string, from: readonly string[], to: readonly string[]): string =>
  [...text].map((character) => to[from.indexOf(character)] ?? character).join('');

const encodeBase64Value = (text: string): string =>
  BASE64_MARKER + replaceCharacters(toBase64(text), Object.keys(BASE64_SUBSTITUTES), Object.values(BASE64_SUBSTITUTES));

function decodeBase64Value(text: string): string {
  const substitutedText = text.slice(BASE64_MARKER.length);
  return fromBase64(
    replaceCharacters(substitutedText, Object.values(BASE64_SUBSTITUTES), Object.keys(BASE64_SUBSTITUTES)),
  );
}

const characterIndexes = (length: number, lastIndex: number): number[] =>
  Array.from({ length }, (_, index) => Math.floor(((index + 1) * lastIndex) / length));

/** Any character but the plain ones becomes "-", so that the server refuses the value instead of misreading it. */
const scrambleCharacter = (character: string): string =>
  SCRAMBLED_CHARACTERS[PLAIN_CHARACTERS.indexOf(character)] ?? SCRAMBLED_CHARACTERS[PLAIN_CHARACTERS.indexOf('-')]!;

const randomCharacter = (): string => RANDOM_CHARACTERS[Math.floor(Math.random() * RANDOM_CHARACTERS.length)]!;

/** Yesterday and tomorrow are also valid, because clocks may differ, and a request may be sent at midnight. */
const isNearToday = (dayOfMonth: number, now: Date): boolean =>
  [-MS_PER_DAY, 0, MS_PER_DAY].some((offset) => new Date(now.getTime() + offset).getUTCDate() === dayOfMonth);

export const encoding = {
  /**
   * `base64` is needed for values that may contain any characters, such as user names and passwords. `now` should be
   * the time of the server, because the server refuses values of another day.
   */
  webEncode(value: string | null | undefined, base64 = false, now = new Date()): string {
    if (!value) return '';
    const text = base64 ? encodeBase64Value(value) : value;
    const dayOfMonth = now.getUTCDate();
    const lastIndex = dayOfMonth + MIN_BODY_LENGTH;
    if (text.length > lastIndex + 1) throw new RangeError('value too long for a request address');
    const body = Array.from({ length: lastIndex + 1 }, randomCharacter);
    characterIndexes(text.length, lastIndex).forEach((bodyIndex, index) => {
      body[bodyIndex] = scrambleCharacter(text[index]!);
    });
    return `${(text.length + dayOfMonth) * LENGTH_FACTOR}-${body.join('')}`;
  },

  /** Doesn't decode base64. Returns an empty text for a value that can't be read or is several days old. */
  webDecode(text: string | null | undefined, now = new Date()): string {
    const [lengthNumber, body = ''] = (text ?? '').split('-');
    const lastIndex = body.length - 1;
    const dayOfMonth = lastIndex - MIN_BODY_LENGTH;
    const length = Number(lengthNumber) / LENGTH_FACTOR - dayOfMonth;
    const isValidLength = Number.isInteger(length) && length >= 1 && length <= lastIndex + 1;
    if (!isValidLength || !isNearToday(dayOfMonth, now)) return '';
    return characterIndexes(length, lastIndex)
      .map((bodyIndex) => PLAIN_CHARACTERS[SCRAMBLED_CHARACTERS.indexOf(body[bodyIndex]!)] ?? '')
      .join('');
  },

  /** Also decodes base64. Returns an empty text if the value can't be read. */
  webDecodePlain(text: string | null | undefined, now = new Date()): string {
    const value = encoding.webDecode(text, now);
    try {
      return value.startsWith(BASE64_MARKER) ? decodeBase64Value(value) : value;
    } catch {
      return '';
    }
  },
};
