import { beforeAll, expect, test } from 'vitest';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';
import { loadContextLists } from './contextEntries';

const code = (columns: Partial<CodeRow>) => blankRow<CodeRow>(columns);

beforeAll(() =>
  fillCodes([
    code({ ctype: 'Menu', tableID: 1, cprogram: 'Menu', csort: '1000', cdesc: 'Last but one' }),
    code({ ctype: 'Menu', tableID: 2, cprogram: 'Menu', csort: '999', cdesc: 'Last' }),
    code({ ctype: 'Menu', tableID: 3, cprogram: 'Menu', csort: '7', cdesc: 'First' }),
    code({ ctype: 'Menu', tableID: 4, cprogram: 'Daily', csort: '8', cdesc: 'Other menu' }),
    code({ ctype: 'Menu', tableID: 5, cprogram: 'Menu', csort: '1', cdesc: 'Gone', cvalue: 'Inactive' }),
    code({ ctype: 'Menu', tableID: 6, cprogram: 'Menu', csort: '1', cdesc: 'Not ready', cex: 'Beta' }),
  ]),
);

test('the menus hold the entries in use, in the order of the office', () => {
  expect(loadContextLists().map(({ cdesc }) => cdesc)).toEqual(['Other menu', 'First', 'Last but one', 'Last']);
});
