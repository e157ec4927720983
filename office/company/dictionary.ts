import { createRows, type OfficeRow } from './createRows';

/** A file a subject, a line a text: English, German, and where they are there yet Spanish and French. */
const files = import.meta.glob<string>('./translations/*/*.ts', { eager: true, import: 'default' });

export const translationLines = Object.values(files)
  .flatMap((words) => words.trim().split('\n'))
  .map((line) => line.replaceAll('\\n', '\n').split('|'));

/** Two subjects may use the same text: the line with more languages holds. */
const texts = new Map(translationLines.toSorted((a, b) => a.length - b.length).map((line) => [line[0], line]));

export const dictionary: OfficeRow[] = createRows<Record<'l1' | 'l2' | 'l3' | 'l4', string>>(
  ['l1', 'l2', 'l3', 'l4'],
  [...texts.values()],
).map((row, place) => ({ rowid: String(place + 1), lid: String(place + 1), ...row }));
