import { dates } from '#values/time/dates';
import { type Books, keyColumn } from './books';
import { onDay } from './company/company';
import type { Cells } from './company/table';

/** A message from the office to a colleague's inbox, written now. */
const blankMessage = (): Cells => ({
  chtype: 'Message',
  chtable: 'Message',
  chfolder: 'inbox',
  chread: 'N',
  chfrom: 'OFFICE',
  chfromname: 'Office',
  chfrompayid: '100',
  chdate: dates.toDefault(),
  chdateiso: dates.toIso(),
  chtime: dates.toShortTime(),
  chtimeint: dates.toShortTime().replace(':', ''),
});

const asTexts = (cells: Cells): Cells =>
  Object.fromEntries(Object.entries(cells).map(([column, value]) => [column, String(value ?? '')]));

/** Another user in the office changes rows, adds them, or deletes those that say "deleted". Days may be "@0", "@1" … */
export const editRows = (books: Books, table: string, sent: Cells | Cells[]): Cells[] =>
  [sent].flat().flatMap(({ deleted, ...cells }) => {
    const key = cells[keyColumn(table)];
    const blank = table === 'Chat' && !key ? blankMessage() : {};
    const entry = deleted
      ? books.remove(table, String(key), 'OFFICE')
      : books.save(table, { ...blank, ...onDay(asTexts(cells), new Date()) }, 'OFFICE');
    return entry ? [entry.row] : [];
  });
