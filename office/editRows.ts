import { plainDates } from '#values/time/dates';
import { resolveRelativeDates } from './company/company';
import type { OfficeRow } from './company/createRows';
import { type OfficeDatabase, officeKeyColumn } from './officeDatabase';

/** A message from the office to a colleague's inbox, written now. */
const blankMessage = (): OfficeRow => ({
  chtype: 'Message',
  chtable: 'Message',
  chfolder: 'inbox',
  chread: 'N',
  chfrom: 'OFFICE',
  chfromname: 'Office',
  chfrompayid: '100',
  chdate: plainDates.toDefault(),
  chdateiso: plainDates.toIso(),
  chtime: plainDates.toShortTime(),
  chtimeint: plainDates.toShortTime().replace(':', ''),
});

const asTexts = (cells: OfficeRow): OfficeRow =>
  Object.fromEntries(Object.entries(cells).map(([column, value]) => [column, String(value ?? '')]));

/** Another user in the office changes rows, adds them, or deletes those that say "deleted". Days may be "@0", "@1" … */
export const editRows = (books: OfficeDatabase, table: string, sent: OfficeRow | OfficeRow[]): OfficeRow[] =>
  [sent].flat().flatMap(({ deleted, ...cells }) => {
    const key = cells[officeKeyColumn(table)];
    const blank = table === 'Chat' && !key ? blankMessage() : {};
    const entry = deleted
      ? books.remove(table, String(key), 'OFFICE')
      : books.save(table, { ...blank, ...resolveRelativeDates(asTexts(cells), new Date()) }, 'OFFICE');
    return entry ? [entry.row] : [];
  });
