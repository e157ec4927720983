/*
 * Checks which address the day begins with, given the office's setting and one footer tab. The
 * cases cover a tab that is used, one that is replaced by the "Today" address, and the reasons for
 * falling back to the home page.
 */
import { expect, test } from 'vitest';
import { pages } from '#core/view/pages/pages';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import { navToStart } from './startPage';

const createCode = (columns: Partial<ReferenceRow>) => blankRow<ReferenceRow>(columns);

// Jobs is the only page registered, which makes "jbos.html" in the cases below a target that
// doesn't exist.
pages.start({ '../views/jobs.ts': async () => undefined }, () => undefined as never);

test.each([
  { setting: 'Jobs', tab: 'Jobs', target: 'jobs.html', page: 'jobs.html' },
  { setting: 'Today', tab: 'Today', target: 'menu.html?menu=Daily&type=List', page: 'menu?menu=Daily&type=List' },
  { setting: 'Today', tab: 'Jobs', target: 'jobs.html', page: 'home' },
  { setting: 'Tools', tab: 'Tools', target: 'jobs.html', page: 'home' },
  { setting: 'Jobs', tab: 'Jobs', target: 'jbos.html', page: 'home' },
  { setting: 'Jobs', tab: 'Jobs', target: 'logout()', page: 'home' },
])(
  'with the setting "$setting" and a tab "$tab" that opens $target, the day begins on the page $page',
  ({ setting, tab, target, page }) => {
    fillCodes([
      createCode({ ctype: 'Setting', ccode: 'StartingPage', cvalue: setting }),
      createCode({ ctype: 'Menu', cprogram: 'GlobalFooter', ccode: 'tab', cdesc: tab, ckeyaction: target }),
    ]);
    // With false the address is only returned, and no page opens.
    expect(navToStart(false)).toBe(page);
  },
);
