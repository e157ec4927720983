import type { DiaryEntry, Job } from '#database/rows';
import { getText } from '#session/language/translation';
import { hasDiaryAddressFields } from './summarySettings';

/**
 * One of the two addresses of a move: "f" for the one from which the items are collected, "t" for the one to which they
 * are delivered. The names of the columns contain this letter, such as `rfadd1` and `rtadd1`.
 */
export type MoveEnd = 'f' | 't';

const omitEmpty = (lines: (string | undefined)[]): string[] => lines.filter((line): line is string => !!line);

/**
 * Returns the address in the separate fields of a diary entry: the origin of the move ("f", from) or the destination
 * ("t", to). Returns an empty list if the office doesn't use these fields.
 */
export const addressFieldsOf = (entry: DiaryEntry, end: MoveEnd): string[] =>
  hasDiaryAddressFields()
    ? omitEmpty([entry[`dd${end}add1`], entry[`dd${end}add2`], entry[`dd${end}sub`], entry[`dd${end}post`]])
    : [];

/** Returns the text in the field "From" (if `end` is "f") or "To" ("t") of a diary entry. */
const fromOrTo = (entry: DiaryEntry, end: MoveEnd): string => (end === 'f' ? entry.ddfrom : entry.ddto);

/**
 * Returns the lines of the address that was typed into the field "From" or "To" of a diary entry. Returns an empty list
 * if the field only contains "Uplift" or "Delivery", which refers to the address of the job.
 */
export function typedAddress(entry: DiaryEntry, end: MoveEnd): string[] {
  const text = fromOrTo(entry, end);
  const jobAddressName = end === 'f' ? 'Uplift' : 'Delivery';
  return text === jobAddressName || text === getText(jobAddressName) ? [] : omitEmpty(text.split(/\r?\n/));
}

/** Returns the lines of a job's address: the origin of the move ("f") or the destination ("t"). */
export const jobAddress = (job: Partial<Job>, end: MoveEnd): string[] =>
  omitEmpty([job[`r${end}add1`], job[`r${end}add2`], job[`r${end}sub`], job[`r${end}post`]]);

/**
 * Returns the lines of the address in a diary entry. An office uses either separate address fields, or the fields
 * "From" and "To".
 */
export const diaryEntryAddress = (entry: DiaryEntry, end: MoveEnd): string[] =>
  hasDiaryAddressFields() ? addressFieldsOf(entry, end) : typedAddress(entry, end);

export const firstNonEmptyAddress = (...addresses: string[][]): string[] =>
  addresses.find(({ length }) => length) ?? [];

/**
 * Whether a diary entry has an address of its own, which is used instead of that of its job. If the field "From" or
 * "To" is empty, it has none, even if the separate address fields contain something.
 */
export const hasOwnAddress = (entry: DiaryEntry, end: MoveEnd): boolean =>
  !!fromOrTo(entry, end) && firstNonEmptyAddress(addressFieldsOf(entry, end), typedAddress(entry, end)).length > 0;
