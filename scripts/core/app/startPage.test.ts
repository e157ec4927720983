import { expect, test } from 'vitest';
import { pages } from '#core/view/pages/pages';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';
import { navToStart } from './startPage';

const code = (cells: Partial<CodeRow>) => blankRow<CodeRow>(cells);

pages.start({ '../views/jobs.ts': async () => undefined }, () => undefined as never);

test.each([
  { wish: 'Jobs', tab: 'Jobs', target: 'jobs.html', page: 'jobs.html' },
  { wish: 'Today', tab: 'Today', target: 'menu.html?menu=Daily&type=List', page: 'menu?menu=Daily&type=List' },
  { wish: 'Today', tab: 'Jobs', target: 'jobs.html', page: 'home' },
  { wish: 'Tools', tab: 'Tools', target: 'jobs.html', page: 'home' },
  { wish: 'Jobs', tab: 'Jobs', target: 'jbos.html', page: 'home' },
  { wish: 'Jobs', tab: 'Jobs', target: 'logout()', page: 'home' },
])('the day begins with $page for "$wish" when the tab "$tab" leads to $target', ({ wish, tab, target, page }) => {
  fillCodes([
    code({ ctype: 'Setting', ccode: 'StartingPage', cvalue: wish }),
    code({ ctype: 'Menu', cprogram: 'GlobalFooter', ccode: 'tab', cdesc: tab, ckeyaction: target }),
  ]);
  expect(navToStart(false)).toBe(page);
});
