import { expect, test } from 'vitest';
import { cellReader } from '#core/sync/receiving/cells';
import { Figures } from '#core/sync/receiving/figures';
import { dataMap } from '../request';
import { companyOn } from './company';

/** What cells of a kind look like here, and how another office may write one of them. */
const kinds: readonly [is: string, looks: RegExp, written: string, read: string][] = [
  ['flag', /^[YN]$/, 'True', 'Y'],
  ['answer', /^(Yes|No)$/, 'Y', 'Yes'],
  ['day', /^\d\d\/\d\d\/\d\d$/, '2027-05-03T00:00:00', '03/05/27'],
  ['minutes', /^\d\d:\d\d$/, '08:30:00', '08:30'],
  ['money, or measure', /^-?\d+\.\d+$/, '', ''],
];

const isFigure = (column: string) => /money|measure/.test(dataMap.traits[column.toLowerCase()]?.is ?? '');

test('of each column that is no plain text, the data map says what it is', () => {
  const silent = Object.entries(companyOn(new Date(2027, 4, 3)))
    .filter(([table]) => !['Code', 'Language', 'Chat', 'Event'].includes(table))
    .flatMap(([table, rows]) => {
      const readCells = cellReader(dataMap, table, new Figures());
      return [...new Set(rows.flatMap((row) => Object.keys(row)))].flatMap((column) => {
        const texts = rows.flatMap((row) => row[column] || []);
        const kind = kinds.find(([, looks]) => texts.length && texts.every((text) => looks.test(text)));
        if (!kind) return [];
        const [is, , written, read] = kind;
        const row = { [column]: written };
        readCells(row);
        return (written ? row[column] === read : isFigure(column)) ? [] : `${table}.${column} has no is="${is}"`;
      });
    });
  expect(silent).toEqual([]);
});

/** Of crews, vehicles and materials only. */
const notOfGoods =
  `rcqty rcextra rcout rcunits rcstart rcbreaks rcfinish rcfromdate rctodate rcfromtime rctotime rctable
  cprojno csidemark csource`.split(/\s+/);

test('a column of the items travels with the goods too, whose names stand under "Inventory"', () => {
  const [items = {}, goods = {}] = ['Remcost', 'Inventory'].map((name) => dataMap.tables[name]);
  const left = Object.keys(items).filter((column) => !(column in goods) && dataMap.traits[column]?.by !== 'app');
  expect(left.filter((column) => !notOfGoods.includes(column))).toEqual([]);
});

test('no element stands twice in a table: it would mean neither column', () => {
  const tables = dataMap.xml.match(/<Table>\s*<Id>[\s\S]*?<\/Table>/g) ?? [];
  const twice = tables.flatMap((table) => {
    const elements = [...table.matchAll(/<(\w+)[^>]*>[^<]+<\/\1>/g)].map(([, element]) => element);
    return elements.filter((element, place) => elements.indexOf(element) !== place);
  });
  expect([tables.length > 10, twice]).toEqual([true, []]);
});
