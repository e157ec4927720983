import { expect, test } from 'vitest';
import { dataMap } from '../request';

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
