/*
 * Checks the data map itself, without any company: that columns of items are known under both
 * table names, and that no XML element occurs twice in a table.
 */
import { expect, test } from 'vitest';
import { dataMap } from '../request';

/** The columns of lines that aren't items, such as the hours of a crew. */
const columnsOfOtherLines =
  `rcqty rcextra rcout rcunits rcstart rcbreaks rcfinish rcfromdate rctodate rcfromtime rctotime rctable
  cprojno csidemark csource`.split(/\s+/);

test('a column that is added to the table Remcost for items is also in the table Inventory, under which they are sent', () => {
  const lineColumns = dataMap.tables.Remcost ?? {};
  const itemColumns = dataMap.tables.Inventory ?? {};
  // Columns that the app itself provides, by their trait, are left out.
  const missingColumns = Object.keys(lineColumns).filter(
    (column) => !(column in itemColumns) && dataMap.traits[column]?.by !== 'app',
  );
  expect(missingColumns.filter((column) => !columnsOfOtherLines.includes(column))).toEqual([]);
});

test('no table in the data map has the same XML element for two columns', () => {
  const tables = dataMap.xml.match(/<Table>\s*<Id>[\s\S]*?<\/Table>/g) ?? [];
  const repeatedElements = tables.flatMap((table) => {
    // The pattern finds only elements that directly contain text, so those that merely enclose
    // others aren't compared.
    const elements = [...table.matchAll(/<(\w+)[^>]*>[^<]+<\/\1>/g)].map(([, element]) => element);
    return elements.filter((element, index) => elements.indexOf(element) !== index);
  });
  // The count makes the test fail if the pattern finds no tables; otherwise the empty list would
  // pass.
  expect([tables.length > 10, repeatedElements]).toEqual([true, []]);
});
