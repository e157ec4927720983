import type { Diary, Removal } from '#database/rows';
import { getText } from '#session/language/translation';
import { isEntryAddressEnabled } from './summarySettings';

/** Where the goods come from, or go to: the letter by which the columns of the two ends differ. */
export type MoveEnd = 'f' | 't';

const given = (lines: (string | undefined)[]): string[] => lines.filter((line): line is string => !!line);

/** The address fields of the entry itself; none where the company doesn't use them. */
export const addressFieldsOf = (entry: Diary, end: MoveEnd): string[] =>
  isEntryAddressEnabled()
    ? given([entry[`dd${end}add1`], entry[`dd${end}add2`], entry[`dd${end}sub`], entry[`dd${end}post`]])
    : [];

const textOf = (entry: Diary, end: MoveEnd): string => (end === 'f' ? entry.ddfrom : entry.ddto);

/** The entry's "From" or "To", as somebody typed it. Who has picked the job's own address there has only its kind. */
export function typedAddress(entry: Diary, end: MoveEnd): string[] {
  const [text, kind] = [textOf(entry, end), end === 'f' ? 'Uplift' : 'Delivery'];
  return text === kind || text === getText(kind) ? [] : given(text.split(/\r?\n/));
}

export const jobAddress = (job: Partial<Removal>, end: MoveEnd): string[] =>
  given([job[`r${end}add1`], job[`r${end}add2`], job[`r${end}sub`], job[`r${end}post`]]);

/** What the entry says of a place, in the one form that the company uses. */
export const entryAddress = (entry: Diary, end: MoveEnd): string[] =>
  isEntryAddressEnabled() ? addressFieldsOf(entry, end) : typedAddress(entry, end);

export const firstNonEmpty = (...addresses: string[][]): string[] => addresses.find(({ length }) => length) ?? [];

/** Whether the entry has a place of its own. Address fields alone, with nothing in "From" or "To", are none. */
export const hasOwnAddress = (entry: Diary, end: MoveEnd): boolean =>
  !!textOf(entry, end) && firstNonEmpty(addressFieldsOf(entry, end), typedAddress(entry, end)).length > 0;
