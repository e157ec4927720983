import { createRows, type OfficeRow } from './createRows';

/** The texts of the translation files. Each file has a subject, such as the account. */
const fileTexts = import.meta.glob<string>('./translations/*/*.ts', { eager: true, import: 'default' });

/** A list for each translated text: English, German and, for some texts, also Spanish and French. */
export const translationLines = Object.values(fileTexts)
  .flatMap((fileText) => fileText.trim().split('\n'))
  .map((line) => line.replaceAll('\\n', '\n').split('|'));

/**
 * The translations by their English text. If two files have the same text, the line with more languages is used,
 * because it comes last in the sorted list.
 */
const linesByEnglishText = new Map(
  translationLines.toSorted((a, b) => a.length - b.length).map((line) => [line[0], line]),
);

/** The translations as rows for the device: `l1` is English, `l2` German, `l3` Spanish and `l4` French. */
export const dictionary: OfficeRow[] = createRows<Record<'l1' | 'l2' | 'l3' | 'l4', string>>(
  ['l1', 'l2', 'l3', 'l4'],
  [...linesByEnglishText.values()],
).map((row, index) => ({ rowid: String(index + 1), lid: String(index + 1), ...row }));
