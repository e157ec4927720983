import { html } from 'lit';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { message } from '#core/view/dialogs/message';
import { type PageQuery, page } from '#core/view/pages/page';
import { pages } from '#core/view/pages/pages';
import { browser } from '#device/apps/browser';
import { fillCodes } from '#session/codes.fixture';
import { setCurrentDefaults } from '#session/current';
import { clearHistory, pageHistory } from '../history/pageHistory';
import { openTarget, parseTarget, setMenuOperations } from './targets';

let shown: PageQuery[] = [];
const spy = { default: page({ show: ({ params }) => void shown.push(params) }, {}, () => html``) };
pages.start(
  Object.fromEntries(['home', 'menu', 'review'].map((name) => [`../views/${name}.ts`, async () => spy])),
  () => ({ element: {} as HTMLElement, show() {}, hide() {}, remove() {} }),
);

const calls: unknown[] = [];
setMenuOperations({ logout: (tap) => calls.push(tap), statusUpdate: (text) => calls.push(text) });
const open = vi.spyOn(browser, 'open').mockReturnValue();

beforeEach(() => {
  fillCodes([]);
  setCurrentDefaults();
  clearHistory();
  shown = [];
  calls.length = 0;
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
])('"%s" is read for what it is', (target, meaning) => expect(parseTarget(target)).toEqual(meaning));

describe('a target', () => {
  test.each(['7. Pack & Load', 'Kühe "am Hang" = 100%', "It's #1?"])(
    'hands its title over whole: %s',
    async (settitle) => {
      await openTarget('review.html?isJob=true', { query: { settitle, submenu: 'A&B' } });
      expect(shown).toEqual([{ isJob: 'true', settitle, submenu: 'A&B' }]);
    },
  );

  it('calls an operation with its text, or with the tap', async () => {
    const tap = new Event('click');
    await openTarget('statusUpdate(On site)', { event: tap });
    await openTarget('logout()', { event: tap });
    expect(calls).toEqual(['On site', tap]);
  });

  it('opens a web page outside the app', async () => {
    await openTarget('https://office.example/rota');
    expect(open).toHaveBeenCalledWith('https://office.example/rota');
    expect(shown).toEqual([]);
  });

  it('opens a sub-menu as a page, which stays with the customer', async () => {
    await openTarget('review.html?lock=true');
    await openTarget('menu.html', { submenu: 'Pack & Load' });
    expect(shown[1]).toEqual({ menu: 'Pack & Load', menumode: '', lock: 'true' });
  });

  test.each(['', 'menu.html', 'dance()', 'constructor()', 'nothing.html', 'tavu.menuForm.reset.x'])(
    'that leads nowhere says so, and the user stays: "%s"',
    async (target) => {
      await openTarget('home.html');
      const entering = vi.fn();
      expect(await openTarget(target, { title: '3. Dance', onEnter: entering })).toBe(false);
      expect(message.currentDialog()?.text).toContain('3. Dance');
      message.back();
      expect([pageHistory.current(), entering.mock.calls.length]).toEqual(['views/home.html', 0]);
    },
  );
});
