import { html } from 'lit';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { message } from '#core/view/dialogs/message';
import { type PageQuery, page } from '#core/view/pages/page';
import { pages } from '#core/view/pages/pages';
import { browser } from '#device/apps/browser';
import { fillCodes } from '#session/codes.fixture';
import { setCurrentDefaults } from '#session/current';
import { clearHistory, pageHistory } from '../history/pageHistory';
import { openMenuTarget, parseMenuTarget, setMenuOperations } from './targets';

let shownQueries: PageQuery[] = [];
const spyPage = { default: page({ show: ({ params }) => void shownQueries.push(params) }, {}, () => html``) };
pages.start(
  Object.fromEntries(['home', 'menu', 'review'].map((name) => [`../views/${name}.ts`, async () => spyPage])),
  () => ({ element: {} as HTMLElement, show() {}, hide() {}, remove() {} }),
);

const operationArguments: unknown[] = [];
setMenuOperations({
  logout: (tap) => operationArguments.push(tap),
  statusUpdate: (text) => operationArguments.push(text),
});
const openBrowser = vi.spyOn(browser, 'open').mockReturnValue();

beforeEach(() => {
  fillCodes([]);
  setCurrentDefaults();
  clearHistory();
  shownQueries = [];
  operationArguments.length = 0;
});

test.each([
  ['HTTPS://office.example/a(b)', { kind: 'web', address: 'HTTPS://office.example/a(b)' }],
  ['tavu.menuForm.logout', { kind: 'operation', name: 'logout' }],
  ['tavu.menuForm.logout()', { kind: 'operation', name: 'logout' }],
  ['logout', { kind: 'operation', name: 'logout' }],
  ['showDrawer()', { kind: 'operation', name: 'showDrawer' }],
  ['statusUpdate(Late (traffic))', { kind: 'operation', name: 'statusUpdate', text: 'Late (traffic)' }],
  [
    'forceLoad(menu.html?menu=Daily&type=List)',
    { kind: 'operation', name: 'forceLoad', text: 'menu.html?menu=Daily&type=List' },
  ],
  ['menu.html', { kind: 'submenu' }],
  ['menu.html?menu=Jobs', { kind: 'page', address: 'menu.html?menu=Jobs' }],
  ['review.html?type=Piano (upright)', { kind: 'page', address: 'review.html?type=Piano (upright)' }],
])('the target "%s" of a menu entry is understood', (target, expected) =>
  expect(parseMenuTarget(target)).toEqual(expected),
);

describe('when a menu entry is tapped', () => {
  test.each(['7. Pack & Load', 'Kühe "am Hang" = 100%', "It's #1?"])(
    'the page gets the title of the entry unchanged: %s',
    async (settitle) => {
      await openMenuTarget('review.html?isJob=true', { query: { settitle, submenu: 'A&B' } });
      expect(shownQueries).toEqual([{ isJob: 'true', settitle, submenu: 'A&B' }]);
    },
  );

  it('an operation is called with the text between its brackets, or else with the event of the tap', async () => {
    const tap = new Event('click');
    await openMenuTarget('statusUpdate(On site)', { event: tap });
    await openMenuTarget('logout()', { event: tap });
    expect(operationArguments).toEqual(['On site', tap]);
  });

  it('a web page opens outside the app', async () => {
    await openMenuTarget('https://office.example/rota');
    expect(openBrowser).toHaveBeenCalledWith('https://office.example/rota');
    expect(shownQueries).toEqual([]);
  });

  it('a menu inside a menu opens as a page. It stays locked if a customer holds the device', async () => {
    await openMenuTarget('review.html?lock=true');
    await openMenuTarget('menu.html', { submenu: 'Pack & Load' });
    expect(shownQueries[1]).toEqual({ menu: 'Pack & Load', menumode: '', lock: 'true' });
  });

  test.each(['', 'menu.html', 'dance()', 'constructor()', 'nothing.html', 'tavu.menuForm.reset.x'])(
    'the user is told that an unknown target can’t be opened, and stays on the page: "%s"',
    async (target) => {
      await openMenuTarget('home.html');
      const onEnter = vi.fn();
      expect(await openMenuTarget(target, { title: '3. Dance', onEnter })).toBe(false);
      expect(message.currentDialog()?.text).toContain('3. Dance');
      message.back();
      expect([pageHistory.currentAddress(), onEnter.mock.calls.length]).toEqual(['views/home.html', 0]);
    },
  );
});
