import { createRows, type OfficeRow } from './createRows';

const fileTexts = import.meta.glob<string>('./translations/*/*.ts', { eager: true, import: 'default' });

/**
 * A list for each text: English, German and, for some texts, also Spanish and French. Each text has one line in its
 * file, so a new line in the text is written as "\\n".
 */
export const translationLines = Object.values(fileTexts)
  .flatMap((fileText) => fileText.trim().split('\n'))
  .map((line) => line.replaceAll('\\n', '\n').split('|'));

/** If two files have the same text, the line with more languages is used, because it comes last in the sorted list. */
const linesByEnglishText = new Map(
  translationLines.toSorted((a, b) => a.length - b.length).map((line) => [line[0], line]),
);

export const dictionary: OfficeRow[] = createRows<Record<'l1' | 'l2' | 'l3' | 'l4', string>>(
  ['l1', 'l2', 'l3', 'l4'],
  [...linesByEnglishText.values()],
).map((row, index) => ({ rowid: String(index + 1), lid: String(index + 1), ...row }));
