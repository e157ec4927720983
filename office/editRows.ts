import { plainDates } from '#values/time/dates';
import { resolveRelativeDates } from './company/company';
import type { OfficeRow } from './company/createRows';
import { type OfficeDatabase, officeKeyColumn } from './officeDatabase';

const createBlankMessage = (): OfficeRow => ({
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

/** JSON may also contain numbers and `null`. */
const toTexts = (row: OfficeRow): OfficeRow =>
  Object.fromEntries(Object.entries(row).map(([column, value]) => [column, String(value ?? '')]));

/**
 * For tests and for the office's website. A row with an existing key changes that row, or deletes it if `deleted` has a
 * value. All other rows are added. Dates may be relative, such as "@1" for tomorrow.
 */
export const editRows = (database: OfficeDatabase, table: string, edits: OfficeRow | OfficeRow[]): OfficeRow[] =>
  [edits].flat().flatMap(({ deleted, ...values }) => {
    const key = values[officeKeyColumn(table)];
    const defaultValues = table === 'Chat' && !key ? createBlankMessage() : {};
    const storedRow = deleted
      ? database.remove(table, String(key), 'OFFICE')
      : database.save(table, { ...defaultValues, ...resolveRelativeDates(toTexts(values), new Date()) }, 'OFFICE');
    return storedRow ? [storedRow.row] : [];
  });
