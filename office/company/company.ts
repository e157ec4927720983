/*
 * Puts together the tables of the practice company and derives those of the other companies from
 * them. The practice tables are built once, when the module is loaded, and shared by all calls.
 * `createCompanyData` then applies the changes of another company, if one is chosen, and replaces
 * relative dates last, so that rows which that company brings along may have them too. The
 * replacement creates new rows, so the shared ones keep their "@" values for the next call.
 */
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

/** The tables have the office's names. Items of the inventory are under `Reminvent`. */
export type RowsByTable = Record<string, OfficeRow[]>;

/** Rows that already have a key keep it. */
const addKeys = (keyColumn: string, firstKey: number, rows: OfficeRow[]): OfficeRow[] =>
  rows.map((row, index) => ({ [keyColumn]: String(firstKey + index), ...row }));

/**
 * The order decides the keys: the first code gets the `rowid` 1001, the next 1002.
 */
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

/** An item has two keys: its own (`riid`), and that of its line (`rcid`). */
const items = addKeys('riid', 50001, addKeys('rcid', 30001, inventoryRows));

/**
 * `Custinvd` and `Costs` must come after the spread of `accountTables`, or the rows without keys
 * would replace them. Lines of costs and items both have an `rcid`, so their numbers start far
 * apart, at 20001 and 30001.
 */
const practiceCompany: RowsByTable = {
  Code: addKeys('rowid', 1001, codes),
  Language: dictionary,
  Removal: jobRows,
  Custcon: addKeys('ccid', 40001, contactRows),
  Diary: diaryRows,
  Reminvent: items,
  Remcost: addKeys('rcid', 20001, costRows),
  ...accountTables,
  Custinvd: addKeys('cidid', 61001, accountTables.Custinvd),
  Costs: addKeys('costid', 71001, accountTables.Costs),
  Waybill: addKeys('waybillid', 8001, waybillRows),
  Chat: addKeys('mid', 9001, messageRows),
  Event: addKeys('eid', 10001, eventRows),
  File: addKeys('fiid', 11001, [...fileRows, ...createPhotos(items)]),
  Rating: [],
  Claimentity: [],
};

/**
 * The type includes `undefined` because an unknown key finds nothing; `createCompanyData` then
 * returns the practice data.
 */
const otherCompanies: Record<string, OtherCompany | undefined> = { mover, gallery, newcomer };

/**
 * Apart from the empty key, the keys must be those of `otherCompanies`.
 */
export const companyNames: Record<string, string> = {
  '': 'Lantern Removals',
  mover: mover.name,
  gallery: gallery.name,
  newcomer: newcomer.name,
};

export const hasZerosForEmpty = (companyKey: string): boolean => !!otherCompanies[companyKey]?.hasZerosForEmpty;

/** Some companies write the month first, but only in these tables. */
const tablesWithMonthFirst = new Set(['Remcost', 'Reminvent', 'File']);

/** "@0" is today, "@1" tomorrow, "@-1" yesterday. */
export function resolveRelativeDates(row: OfficeRow, today: Date, format?: string): OfficeRow {
  const resolveValue = ([column, value]: [string, string]) => {
    // The whole value has to match, so an e-mail address stays as it is.
    if (!/^@-?\d+$/.test(value)) return [column, value];
    const date = new Date(today);
    date.setDate(date.getDate() + Number(value.slice(1)));
    // This comes before the format, so ISO columns stay ISO even where the month is written first.
    if (/iso$/i.test(column)) return [column, plainDates.toIso(date)];
    return [column, format ? plainDates.format(date, format) : plainDates.toDefault(date)];
  };
  return Object.fromEntries(Object.entries(row).map(resolveValue));
}

/** Without a `companyKey`, returns the data of the practice company. */
export function createCompanyData(today: Date, companyKey = ''): RowsByTable {
  const otherCompany = otherCompanies[companyKey];
  const tables = otherCompany ? applyOtherCompany(practiceCompany, otherCompany) : practiceCompany;
  const hasMonthFirst = otherCompany?.parameters.MonthFirst === 'Y';
  return Object.fromEntries(
    Object.entries(tables).map(([table, rows]) => {
      const dateFormat = hasMonthFirst && tablesWithMonthFirst.has(table) ? 'MM/DD/YY' : undefined;
      return [table, rows.map((row) => resolveRelativeDates(row, today, dateFormat))];
    }),
  );
}
