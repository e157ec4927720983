/*
 * Checks which layout code supplies the fields of a form, depending on the form's name and the
 * user's branch, and when the page's own fields remain.
 */
import { beforeAll, expect, test } from 'vitest';
import type { JobLine } from '#database/rows';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { blankRow, type ReferenceRow } from '#session/rows';
import { applyOfficeLayout } from './officeLayout';

const createCode = (columns: Partial<ReferenceRow>) => blankRow<ReferenceRow>(columns);
const createLayoutCode = (columns: Partial<ReferenceRow>) =>
  createCode({ ctype: 'fennigrowTemplate', cdesc: 'Edit', ...columns });

// Code 8 is for the branch "N" only, and code 7 is the general layout. Code 11 matches "N" but has
// no text, so the text of code 10 is used. The JSON of code 9 can't be parsed, which leaves the
// page's own field.
beforeAll(() =>
  fillCodes([
    createLayoutCode({ tableID: 7, ccomments: '[{"text":"all"}]' }),
    createLayoutCode({ tableID: 8, ccomments: '[{"text":"north"}]', cbranches: 'N', cdomtypes: 'Z', cextypes: 'X' }),
    createLayoutCode({ tableID: 9, cdesc: 'Broken', ccomments: '[{' }),
    createLayoutCode({ tableID: 10, cdesc: 'Emptied', ccomments: '[{"text":"all"}]' }),
    createLayoutCode({ tableID: 11, cdesc: 'Emptied', cbranches: 'N', cextypes: 'X' }),
  ]),
);

test.each([
  ['Edit', 'N', 'north'],
  ['Edit', 'S', 'all'],
  ['Emptied', 'N', 'all'],
  ['Broken', 'N', 'own'],
  ['Unknown', 'N', 'own'],
])('the form "%s" in the branch %s shows the field "%s"', (name, cbranch, text) => {
  current.user = createCode({ cbranch });
  const [firstField] = applyOfficeLayout<JobLine>(name, [{ text: 'own' }], { table: 'Remcost' });
  expect(firstField?.text).toBe(text);
});
