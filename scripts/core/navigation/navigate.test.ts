import { html } from 'lit';
import { beforeEach, describe, expect, it } from 'vitest';
import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { spinner } from '#core/view/layers/spinner';
import { lists } from '#core/view/lists/lists';
import { type PageOptions, page } from '#core/view/pages/page';
import { pages } from '#core/view/pages/pages';
import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { fillCodes } from '#session/codes';
import { setCurrentDefaults } from '#session/current';
import { events } from '#session/events';
import { blankRow, type CodeRow } from '#session/rows';
import { visited } from './history/visited';
import { navigate } from './navigate';

let log: string[] = [];

/** A page that writes down what happens to it. */
function spyPage(name: string, options: PageOptions = {}) {
  const write = (event: string) => () => void log.push(`${name} ${event}`);
  const module = {
    init: write('init'),
    beforeHide: write('beforeHide'),
    hide: write('hide'),
    reset: write('reset'),
    show({ params }: { params: object }) {
      log.push(`${name} show ${JSON.stringify(params)}`);
      navigate.setTitle(name);
    },
  };
  return { default: page(module, () => html``, options) };
}

const names = ['home', 'jobs', 'diary', 'review', 'reports', 'login'];
const broken = {
  default: page(
    {
      show() {
        throw new Error('no data');
      },
    },
    () => html``,
  ),
};
const table = Object.fromEntries(names.map((name) => [`../views/${name}.ts`, async () => spyPage(name)]));
/** Its lists take as long as the test wants. */
const slow = { ready() {} };
const slowPage = {
  default: page(
    {
      init: () => new Promise<void>((ready) => Object.assign(slow, { ready })),
      show: () => void log.push('slow show'),
    },
    () => html``,
  ),
};
pages.start(
  {
    ...table,
    '../views/slow.ts': async () => slowPage,
    '../views/menu.ts': async () => spyPage('menu', { rebuild: true }),
    '../views/broken.ts': async () => broken,
    '../views/lost.ts': () => Promise.reject(new Error('not in the cache')),
  },
  () => ({ element: { scrollTop: 0 } as HTMLElement, enter() {}, leave() {}, remove() {} }),
);

const setting = (ccode: string, cvalue: string) => blankRow<CodeRow>({ ctype: 'Setting', ccode, cvalue });
const at = () => visited.all().map((address) => address.replace(/^views\//, ''));
/** Lets the pages of the last press open. */
const settled = () => new Promise((done) => setTimeout(done));

async function visit(...addresses: string[]) {
  for (const address of addresses) await navigate.toPage(address);
}

async function back(again?: boolean) {
  navigate.goBack(again);
  await settled();
}

beforeEach(async () => {
  fillCodes([]);
  setCurrentDefaults();
  navigate.clearHistory();
  log = [];
});

describe('a page', () => {
  it('is set up once, shown at every visit, and has said goodbye before the next one shows', async () => {
    await visit('home.html?a=1', 'views/home.html?a=2', 'jobs.html');
    expect(log).toEqual([
      'home init',
      'home show {"a":"1"}',
      'home beforeHide',
      'home hide',
      'home show {"a":"2"}',
      'home beforeHide',
      'home hide',
      'jobs init',
      'jobs show {}',
    ]);
  });

  it('is set up anew at every visit when it asks for it', async () => {
    await visit('menu.html', 'home.html', 'menu.html');
    expect(log.filter((line) => line === 'menu init')).toHaveLength(2);
  });

  it('is built anew after a logout, and its module forgets the user', async () => {
    await visit('home.html');
    setCurrentDefaults();
    await visit('login.html', 'home.html');
    expect(log.filter((line) => /^home (init|reset)/.test(line))).toEqual(['home init', 'home reset', 'home init']);
  });

  it('shows when it is set up, unless the user has gone on by then', async () => {
    const opened = navigate.toPage('slow.html');
    await settled();
    await visit('home.html');
    const again = navigate.toPage('slow.html');
    await settled();
    expect(log).not.toContain('slow show');
    slow.ready();
    expect([await opened, await again]).toEqual([false, true]);
    expect(log.filter((line) => line === 'slow show')).toHaveLength(1);
  });

  it('that nobody knows, that fails, or that can’t be fetched leaves the user on firm ground', async () => {
    const failures: string[] = [];
    const stop = events.on('failure', ({ label }) => void failures.push(label));
    await visit('home.html');
    expect(await navigate.toPage('constructor.html')).toBe(false);
    expect(await navigate.toPage('lost.html')).toBe(false);
    expect(message.dialog()?.title).toBe('Page not opened');
    message.back();
    expect(at()).toEqual(['home.html']);
    expect(await navigate.toPage('broken.html')).toBe(true);
    await back();
    expect(at()).toEqual(['home.html']);
    expect(failures).toEqual(['page', 'views/lost.html', 'broken.show']);
    stop();
  });

  it('opens once when a gloved finger taps twice, and the later of two taps wins', async () => {
    await visit('home.html');
    await Promise.all([navigate.toPage('diary.html'), navigate.toPage('jobs.html'), navigate.toPage('jobs.html')]);
    await visit('jobs.html');
    expect(at()).toEqual(['home.html', 'jobs.html']);
  });
});

describe('the back button', () => {
  it.each([
    [['home.html', 'jobs.html', 'diary.html'], false, ['home.html', 'jobs.html']],
    [['home.html', 'jobs.html', 'diary.html'], true, ['home.html', 'jobs.html', 'diary.html']],
    [['home.html', 'reports.html?a=1&report=Receipt', 'diary.html'], false, ['home.html']],
    [['home.html', 'reports.html?report=Receipt', 'diary.html'], false, ['home.html', 'reports.html?report=Receipt']],
    [['reports.html?a=1&report=Receipt', 'diary.html'], false, ['reports.html?a=1&report=Receipt', 'diary.html']],
    [['home.html'], false, ['home.html']],
  ])('from %j (again: %s) leads to %j', async (addresses, again, left) => {
    await visit(...addresses);
    await back(again);
    expect(at()).toEqual(left);
  });

  it('takes what lies on top first: question, action sheet, modal, busy indicator, one-shot handler, page', async () => {
    let ran = 0;
    await visit('home.html', 'jobs.html');
    modals.define('form', () => ({ title: 'Form', content: html`` }));
    navigate.setBackFunction(() => void ran++);
    const answered = message.confirm('Delete?');
    modals.open('form');
    let sheetAnswer = '';
    lists.setActionSheet({ call: (text) => (sheetAnswer = text) });

    await back();
    expect([await answered, sheetAnswer]).toEqual([0, '']);
    await back();
    expect([sheetAnswer, modals.isOpen()]).toEqual(['Cancel', true]);
    navigate.stopModalBack(true);
    await back();
    expect(modals.isOpen()).toBe(true);
    navigate.stopModalBack(false);
    await back();
    expect(modals.isOpen()).toBe(false);
    spinner.spin(true);
    await back();
    expect(ran).toBe(0);
    spinner.spin(false);
    await back();
    expect([ran, at().length]).toEqual([1, 2]);
    await back();
    expect([ran, at()]).toEqual([1, ['home.html']]);
  });

  it('brings the title and the workflow step of the page back', async () => {
    fillCodes([setting('WorkflowEnabled', 'Yes'), setting('WorkflowNavigation', 'Yes')]);
    const code = blankRow<CodeRow>({ ccode: 'JobInventory' });
    bb.set('Workflow', { title: ['3. Pack & Load'], code: [code] });
    await visit('jobs.html?settitle=3. Pack %26 Load&x=1', 'home.html', 'diary.html');
    bb.set('parentmenu', 'Elsewhere');

    await back();
    expect([shell.title, shell.workflow]).toEqual(['home', false]);
    await back();
    expect([shell.title, shell.workflow, bb.get('parentmenucode')]).toEqual(['3. Pack & Load', true, 'JobInventory']);
  });
});

describe('the client password', () => {
  beforeEach(async () => {
    fillCodes([setting('ClientPasswordLock', 'Crate')]);
    await visit('home.html', 'review.html?lock=true');
  });

  const answer = async (button: number, text: string) => {
    message.dialog()?.answer(button, text);
    await settled();
  };

  it('holds the user and everything that belongs to the next page back, forwards and backwards', async () => {
    let entered = false;
    const enter = () => {
      entered = true;
    };
    await navigate.toPageWith('jobs.html', enter);
    await answer(1, 'box');
    expect(message.dialog()?.text).toBe('The password entered is invalid.');
    message.back();
    await back();
    await answer(2, 'crate');
    expect([entered, at()]).toEqual([false, ['home.html', 'review.html?lock=true']]);

    await navigate.toPageWith('jobs.html', enter);
    await answer(1, 'CRATE');
    expect([entered, at().at(-1)]).toEqual([true, 'jobs.html']);
  });

  it('asks nobody who goes to another page of the customer, or who logs out', async () => {
    await visit('diary.html?lock=true', 'login.html');
    expect(at().at(-1)).toBe('login.html');
  });

  it('can’t be got round by restoring the day’s work', async () => {
    navigate.restoreHistory();
    await settled();
    expect([message.isOpen(), at().at(-1)]).toEqual([true, 'review.html?lock=true']);
    message.back();
  });
});

describe('titles', () => {
  it.each([
    ['Diary', false, '2. Load', '', '2. Load'],
    ['Diary', true, '2. Load', '', 'Diary'],
    [undefined, false, '', 'Jobs', 'Jobs'],
    [undefined, false, '', '', 'before'],
  ])('%s (forced: %s) under the entry "%s" of the menu "%s" reads "%s"', (title, force, entry, menu, shown) => {
    shell.title = 'before';
    bb.set('parentmenu', entry);
    bb.set('NavTitle', menu);
    navigate.setTitle(title, force);
    expect(shell.title).toBe(shown);
  });
});

it('the day’s work is found again after a detour', async () => {
  navigate.forceRecord = true;
  await visit('home.html', 'jobs.html');
  navigate.setTitle('2. Load', true);
  navigate.enableRecord(false);
  await settled();
  expect(navigate.restoreHistory()).toBe(true);
  await settled();
  expect([at(), shell.title, navigate.forceRecord]).toEqual([['jobs.html'], '2. Load', true]);
  navigate.forceRecord = false;
});
