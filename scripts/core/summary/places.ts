import type { DiaryEntry, Job } from '#database/rows';
import { getText } from '#session/language/translation';
import { hasDiaryAddressFields } from './summarySettings';

/*
 * A diary entry has its addresses in separate fields or, in other offices, as texts in the fields "From" and "To".
 * There, the text "Uplift" or "Delivery" stands for the address of the job.
 */

/**
 * One of the two addresses of a move: "f" for the one from which the items are collected, "t" for the one to which they
 * are delivered. The names of the columns contain this letter, such as `rfadd1` and `rtadd1`.
 */
export type MoveEnd = 'f' | 't';

const omitEmpty = (lines: (string | undefined)[]): string[] => lines.filter((line): line is string => !!line);

export const addressFieldsOf = (entry: DiaryEntry, end: MoveEnd): string[] =>
  hasDiaryAddressFields()
    ? omitEmpty([entry[`dd${end}add1`], entry[`dd${end}add2`], entry[`dd${end}sub`], entry[`dd${end}post`]])
    : [];

const fromOrTo = (entry: DiaryEntry, end: MoveEnd): string => (end === 'f' ? entry.ddfrom : entry.ddto);

export function typedAddress(entry: DiaryEntry, end: MoveEnd): string[] {
  const text = fromOrTo(entry, end);
  const jobAddressName = end === 'f' ? 'Uplift' : 'Delivery';
  return text === jobAddressName || text === getText(jobAddressName) ? [] : omitEmpty(text.split(/\r?\n/));
}

export const jobAddress = (job: Partial<Job>, end: MoveEnd): string[] =>
  omitEmpty([job[`r${end}add1`], job[`r${end}add2`], job[`r${end}sub`], job[`r${end}post`]]);

export const diaryEntryAddress = (entry: DiaryEntry, end: MoveEnd): string[] =>
  hasDiaryAddressFields() ? addressFieldsOf(entry, end) : typedAddress(entry, end);

export const firstNonEmptyAddress = (...addresses: string[][]): string[] =>
  addresses.find(({ length }) => length) ?? [];

/** If the field "From" or "To" is empty, the job's address is used, even if the separate fields contain something. */
export const hasOwnAddress = (entry: DiaryEntry, end: MoveEnd): boolean =>
  !!fromOrTo(entry, end) && firstNonEmptyAddress(addressFieldsOf(entry, end), typedAddress(entry, end)).length > 0;
