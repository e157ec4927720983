import { dates } from '#values/time/dates';
import { catalogue } from './codes/catalogue';
import { help } from './codes/help';
import { inventoryLists } from './codes/inventoryLists';
import { accountLists, dayLists, jobLists } from './codes/lists';
import { people } from './codes/people';
import { questionnaires } from './codes/questionnaires';
import { reports } from './codes/reports';
import { dictionary } from './dictionary';
import { menus } from './menus';
import { gallery } from './others/gallery';
import { mover } from './others/mover';
import { newcomer } from './others/newcomer';
import { asOther, type OtherCompany } from './others/otherCompany';
import { look } from './settings/look';
import { parameters } from './settings/parameters';
import { generalSettings } from './settings/settings';
import { workSettings } from './settings/workSettings';
import type { Cells } from './table';
import { diary } from './work/diary';
import { inventory } from './work/inventory';
import { account, contacts, costLines, events, files, messages, waybills } from './work/jobRecords';
import { jobs } from './work/jobs';
import { photos } from './work/photos';
import { warehouse } from './work/warehouse';

/** Rows by the office's name of their table: inventory lines stand under `Reminvent`. */
export type Tables = Record<string, Cells[]>;

const numbered = (column: string, first: number, rows: Cells[]): Cells[] =>
  rows.map((row, place) => ({ [column]: String(first + place), ...row }));

const codes = [
  ...people,
  ...parameters,
  ...generalSettings,
  ...workSettings,
  ...look,
  ...menus,
  ...jobLists,
  ...dayLists,
  ...accountLists,
  ...inventoryLists,
  ...catalogue,
  ...questionnaires,
  ...help,
  ...reports,
  ...warehouse,
];

const lines = numbered('riid', 50001, numbered('rcid', 30001, inventory));

const sample: Tables = {
  Code: numbered('rowid', 1001, codes),
  Language: dictionary,
  Removal: jobs,
  Custcon: numbered('ccid', 40001, contacts),
  Diary: diary,
  Reminvent: lines,
  Remcost: numbered('rcid', 20001, costLines),
  ...account,
  Custinvd: numbered('cidid', 61001, account.Custinvd),
  Costs: numbered('costid', 71001, account.Costs),
  Waybill: numbered('waybillid', 8001, waybills),
  Chat: numbered('mid', 9001, messages),
  Event: numbered('eid', 10001, events),
  File: numbered('fiid', 11001, [...files, ...photos(lines)]),
  Rating: [],
  Claimentity: [],
};

const others: Record<string, OtherCompany | undefined> = { mover, gallery, newcomer };

/** Who the practice office can be; the practice company itself has no key. */
export const companies: Record<string, string> = {
  '': 'Lantern Removals',
  mover: mover.name,
  gallery: gallery.name,
  newcomer: newcomer.name,
};

/** Whether a company's tables know no empty cell. */
export const writesZeros = (name: string): boolean => !!others[name]?.writesZeros;

const monthFirst = new Set(['Remcost', 'Reminvent', 'File']);

/** "@1" is tomorrow: in columns that end so as an ISO date, elsewhere as people write it, or in a form of its own. */
export function onDay(row: Cells, today: Date, form?: string): Cells {
  const resolve = ([column, value]: [string, string]) => {
    if (!/^@-?\d+$/.test(value)) return [column, value];
    const date = new Date(today);
    date.setDate(date.getDate() + Number(value.slice(1)));
    if (/iso$/i.test(column)) return [column, dates.toIso(date)];
    return [column, form ? dates.format(date, form) : dates.toDefault(date)];
  };
  return Object.fromEntries(Object.entries(row).map(resolve));
}

/** The sample company, or another one, as it stands on a day. */
export function companyOn(today: Date, name = ''): Tables {
  const other = others[name];
  const form = (table: string) =>
    other?.parameters.MonthFirst === 'Y' && monthFirst.has(table) ? 'MM/DD/YY' : undefined;
  return Object.fromEntries(
    Object.entries(other ? asOther(sample, other) : sample).map(([table, rows]) => [
      table,
      rows.map((row) => onDay(row, today, form(table))),
    ]),
  );
}
