import { beforeAll, expect, test } from 'vitest';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import { loadContextLists } from './contextEntries';

const menuCode = (columns: Partial<ReferenceRow>) => blankRow<ReferenceRow>(columns);

beforeAll(() =>
  fillCodes([
    menuCode({ ctype: 'Menu', tableID: 1, cprogram: 'Menu', csort: '1000', cdesc: 'Last but one' }),
    menuCode({ ctype: 'Menu', tableID: 2, cprogram: 'Menu', csort: '999', cdesc: 'Last' }),
    menuCode({ ctype: 'Menu', tableID: 3, cprogram: 'Menu', csort: '7', cdesc: 'First' }),
    menuCode({ ctype: 'Menu', tableID: 4, cprogram: 'Daily', csort: '8', cdesc: 'Other menu' }),
    menuCode({ ctype: 'Menu', tableID: 5, cprogram: 'Menu', csort: '1', cdesc: 'Gone', cvalue: 'Inactive' }),
    menuCode({ ctype: 'Menu', tableID: 6, cprogram: 'Menu', csort: '1', cdesc: 'Not ready', cex: 'Beta' }),
  ]),
);

test('drawer and tabs have only active entries, sorted by menu and by the number that the office has given them', () => {
  expect(loadContextLists().map(({ cdesc }) => cdesc)).toEqual(['Other menu', 'First', 'Last but one', 'Last']);
});
