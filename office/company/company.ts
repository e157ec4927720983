import { plainDates } from '#values/time/dates';
import { catalogueCodes } from './codes/catalogue';
import { helpCodes } from './codes/help';
import { inventoryLists } from './codes/inventoryLists';
import { accountLists, dayLists, jobLists } from './codes/lists';
import { peopleCodes } from './codes/people';
import { questionnaireCodes } from './codes/questionnaires';
import { reportCodes } from './codes/reports';
import type { OfficeRow } from './createRows';
import { dictionary } from './dictionary';
import { officeMenuCodes } from './menus';
import { gallery } from './otherCompanies/gallery';
import { mover } from './otherCompanies/mover';
import { newcomer } from './otherCompanies/newcomer';
import { applyOtherCompany, type OtherCompany } from './otherCompanies/otherCompany';
import { appearanceSettings } from './settings/appearanceSettings';
import { generalSettings } from './settings/generalSettings';
import { parameters } from './settings/parameters';
import { workSettings } from './settings/workSettings';
import { diaryRows } from './work/diary';
import { inventoryRows } from './work/inventory';
import { accountTables, contactRows, costRows, eventRows, fileRows, messageRows, waybillRows } from './work/jobRecords';
import { jobRows } from './work/jobs';
import { createPhotos } from './work/photos';
import { warehouseCodes } from './work/warehouse';

/** Rows by the office's name of their table: inventory lines stand under `Reminvent`. */
export type RowsByTable = Record<string, OfficeRow[]>;

const numbered = (column: string, first: number, rows: OfficeRow[]): OfficeRow[] =>
  rows.map((row, place) => ({ [column]: String(first + place), ...row }));

const codes = [
  ...peopleCodes,
  ...parameters,
  ...generalSettings,
  ...workSettings,
  ...appearanceSettings,
  ...officeMenuCodes,
  ...jobLists,
  ...dayLists,
  ...accountLists,
  ...inventoryLists,
  ...catalogueCodes,
  ...questionnaireCodes,
  ...helpCodes,
  ...reportCodes,
  ...warehouseCodes,
];

const lines = numbered('riid', 50001, numbered('rcid', 30001, inventoryRows));

const sample: RowsByTable = {
  Code: numbered('rowid', 1001, codes),
  Language: dictionary,
  Removal: jobRows,
  Custcon: numbered('ccid', 40001, contactRows),
  Diary: diaryRows,
  Reminvent: lines,
  Remcost: numbered('rcid', 20001, costRows),
  ...accountTables,
  Custinvd: numbered('cidid', 61001, accountTables.Custinvd),
  Costs: numbered('costid', 71001, accountTables.Costs),
  Waybill: numbered('waybillid', 8001, waybillRows),
  Chat: numbered('mid', 9001, messageRows),
  Event: numbered('eid', 10001, eventRows),
  File: numbered('fiid', 11001, [...fileRows, ...createPhotos(lines)]),
  Rating: [],
  Claimentity: [],
};

const others: Record<string, OtherCompany | undefined> = { mover, gallery, newcomer };

/** Who the practice office can be; the practice company itself has no key. */
export const companyNames: Record<string, string> = {
  '': 'Lantern Removals',
  mover: mover.name,
  gallery: gallery.name,
  newcomer: newcomer.name,
};

/** Whether a company's tables know no empty cell. */
export const hasZerosForEmpty = (name: string): boolean => !!others[name]?.hasZerosForEmpty;

const monthFirst = new Set(['Remcost', 'Reminvent', 'File']);

/** "@1" is tomorrow: in columns that end so as an ISO date, elsewhere as people write it, or in a form of its own. */
export function resolveRelativeDates(row: OfficeRow, today: Date, form?: string): OfficeRow {
  const resolve = ([column, value]: [string, string]) => {
    if (!/^@-?\d+$/.test(value)) return [column, value];
    const date = new Date(today);
    date.setDate(date.getDate() + Number(value.slice(1)));
    if (/iso$/i.test(column)) return [column, plainDates.toIso(date)];
    return [column, form ? plainDates.format(date, form) : plainDates.toDefault(date)];
  };
  return Object.fromEntries(Object.entries(row).map(resolve));
}

/** The sample company, or another one, as it stands on a day. */
export function createCompanyData(today: Date, name = ''): RowsByTable {
  const other = others[name];
  const form = (table: string) =>
    other?.parameters.MonthFirst === 'Y' && monthFirst.has(table) ? 'MM/DD/YY' : undefined;
  return Object.fromEntries(
    Object.entries(other ? applyOtherCompany(sample, other) : sample).map(([table, rows]) => [
      table,
      rows.map((row) => resolveRelativeDates(row, today, form(table))),
    ]),
  );
}
