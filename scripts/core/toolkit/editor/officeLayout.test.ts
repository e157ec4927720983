import { beforeAll, expect, test } from 'vitest';
import type { Remcost } from '#database/rows';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { blankRow, type CodeRow } from '#session/rows';
import { applyOfficeLayout } from './officeLayout';

const code = (columns: Partial<CodeRow>) => blankRow<CodeRow>(columns);
const layout = (columns: Partial<CodeRow>) => code({ ctype: 'fennigrowTemplate', cdesc: 'Edit', ...columns });

beforeAll(() =>
  fillCodes([
    layout({ tableID: 7, ccomments: '[{"text":"all"}]' }),
    layout({ tableID: 8, ccomments: '[{"text":"north"}]', cbranches: 'N', cdomtypes: 'Z', cextypes: 'X' }),
    layout({ tableID: 9, cdesc: 'Broken', ccomments: '[{' }),
    layout({ tableID: 10, cdesc: 'Emptied', ccomments: '[{"text":"all"}]' }),
    layout({ tableID: 11, cdesc: 'Emptied', cbranches: 'N', cextypes: 'X' }),
  ]),
);

test.each([
  ['Edit', 'N', 'north'],
  ['Edit', 'S', 'all'],
  ['Emptied', 'N', 'all'],
  ['Broken', 'N', 'own'],
  ['Unknown', 'N', 'own'],
])('the layout "%s" for branch %s', (name, cbranch, text) => {
  current.user = code({ cbranch });
  const [shown] = applyOfficeLayout<Remcost>(name, [{ text: 'own' }], { table: 'Remcost' });
  expect(shown?.text).toBe(text);
});
