import { html } from 'lit';
import { beforeEach, expect, test, vi } from 'vitest';
import { message } from '#core/view/dialogs/message';
import { page } from '#core/view/pages/page';
import { pages } from '#core/view/pages/pages';
import { database } from '#database/database';
import { browser } from '#device/apps/browser';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { rating } from '#records/reviews/rating';
import { bb } from '#session/bb';
import { getBufferList } from '#session/codes';
import { fillCodes } from '#session/codes.fixture';
import { blankDiary, blankRemoval, current, setCurrentDefaults } from '#session/current';
import { blankRow, type CodeRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { clearHistory, pageHistory } from '../history/pageHistory';
import { menuEntries } from '../menus/menuEntries';
import { navigate } from '../navigate';
import { loadDayTasks } from './dayTasks';

const plainPage = { default: page({}, {}, () => html``) };
const complete = () =>
  (isAnswered ? remcost.finishPendingTask(bb.get('WorkflowType')) : remcost.clearPendingTask()).then(() => false);
const reviewPage = { default: page({ show: ({ visit }) => visit.setWorkflow({ complete }) }, {}, () => html``) };
pages.start(
  {
    ...Object.fromEntries(
      ['check', 'list', 'load', 'sign', 'menu'].map((name) => [`../views/${name}.ts`, async () => plainPage]),
    ),
    '../views/review.ts': async () => reviewPage,
  },
  () => ({ show() {}, hide() {}, remove() {} }),
);
vi.spyOn(browser, 'open').mockReturnValue();

const entry = (cprogram: string, ccode: string, ckeyaction: string, more: Partial<CodeRow> = {}) =>
  blankRow<CodeRow>({ ctype: 'Menu', cprogram, ccode, cdesc: ccode, ckeyaction, ...more });
const setting = (ccode: string, cvalue: string) => blankRow<CodeRow>({ ctype: 'Setting', ccode, cvalue });

const menus = [
  entry('Daily', 'Check', 'check.html'),
  entry('Daily', 'DailyJobsStart', 'list.html'),
  entry('Daily', 'Finish', 'review.html'),
  entry('Jobs', 'Head', '', { cdefault: 'Heading' }),
  entry('Jobs', 'Load', 'load.html'),
  entry('Jobs', 'Line', '', { cdesc: 'Spacer' }),
  entry('Jobs', 'Art', 'art.html', { cdomtypes: 'ART' }),
  entry('Jobs', 'Rota', 'https://office.example/rota'),
  entry('Jobs', 'Sign', 'sign.html'),
].map((row, place) => ({ ...row, csort: String(place) }));

let isAnswered = true;

const at = () => pageHistory.current().replace(/^views\/(\w+).*/, '$1');

/** Presses a button, and reads the page and what was said on the way. */
async function press(button: () => unknown): Promise<string> {
  await button();
  const said = message.currentDialog()?.text;
  message.back();
  return said ? `${said}: ${at()}` : at();
}
const next = () => press(navigate.getNext);
const previous = () => press(navigate.getPrevious);

async function states(type: string): Promise<string[]> {
  await remcost.updateTask('', '');
  await loadDayTasks();
  return menuEntries(type, 'Daily').map(({ state }) => state);
}

async function visit(rnumber: string, ddid: string): Promise<void> {
  current.removal = Object.assign(blankRemoval(), { rnumber, rtype: 'DOM' });
  current.diary = Object.assign(blankDiary(), { ddid, rpidnumber: rnumber });
  await remcost.tasks(rnumber, ddid);
  bb.set('parentmenucode', '');
  bb.set('WorkflowType', 'Jobs');
}

beforeEach(async () => {
  await database.open();
  await database.openUser('JO');
  await database.deleteData(true);
  await code.save(
    menus.map(({ tableID: _, ...row }) => row),
    { bypass: true },
  );
  setCurrentDefaults();
  clearHistory();
  fillCodes(menus);
  current.user = { ...current.user, ccode: 'JO', cdesc: 'Jo', payid: '7' };
  await remcost.tasks();
  await navigate.buildWorkflow();
  bb.set('WorkflowType', 'Daily');
  isAnswered = true;
});

test('the walk keeps to its menu, finishes what it leaves and starts what it opens', async () => {
  expect([await next(), await next(), await previous()]).toEqual(['check', 'list', 'check']);
  expect(await states('Daily')).toEqual(['Finished', 'Finished', '']);
  expect(await previous()).toBe('You are on the First Task: check');
});

test('a task is done once its page was seen, whatever leads on from there', async () => {
  await next();
  await navigate.toPage('menu.html');
  expect(await states('Daily')).toEqual(['Finished', '', '']);
});

test('where the order counts, an unfinished task holds the user back', async () => {
  fillCodes([...menus, setting('WorkflowOrderEnforced', 'Yes')]);
  expect([await next(), await next(), await next()]).toEqual(['check', 'list', 'review']);
  isAnswered = false;
  expect(await next()).toBe('This page is Locked: review');
});

test('each visit of the day has its own tasks, and goes on where it was left', async () => {
  fillCodes([...menus, setting('WorkflowOrderEnforced', 'Yes')]);
  await visit('R1', '1');
  expect([await next(), await next(), await next()]).toEqual(['load', 'load', 'sign']);
  expect(await states('Jobs')).toEqual(['Finished', '', '', 'Started']);
  await visit('R2', '2');
  expect(await states('Jobs')).toEqual(['', '', 'Locked', 'Locked']);
  expect(await next()).toBe('load');
  await visit('R1', '1');
  expect(await previous()).toBe('load');
});

test('where "Next >" is off and the order counts, the menu for a customer is done with his answers', async () => {
  fillCodes([
    ...menus.filter(({ ccode }) => ccode !== 'Sign'),
    { ...entry('Jobs', 'Sign', 'menu.html?menu=Client'), csort: '7' },
    entry('Client', 'Client1', 'review.html', { cvalue: 'ClientFeedback' }),
    setting('WorkflowOrderEnforced', 'Yes'),
  ]);
  await visit('R1', '1');
  for (const step of ['Load', 'Sign'])
    await remcost.updateTask(step, plainDates.toDefault(), step === 'Load' ? 'Y' : 'S', undefined, 'Jobs');
  const answer = { ratype: 'ClientFeedback', rpidnumber: 'R1', raparent: 'radio' };
  const [tableID] = await rating.save({ ...answer, raanswer: '' });
  const walk = async () => (await states('Jobs')).slice(3);
  expect(await walk()).toEqual(['Started']);
  await rating.save({ tableID, raanswer: 'Yes' });
  expect(await walk()).toEqual(['Finished']);
});

test('a customer is led through his questions only', async () => {
  await code.save({ ctype: 'Menu', cprogram: 'Jobs', ccode: 'Walk', cdesc: 'Walk' }, { bypass: true });
  fillCodes([
    ...menus,
    { ...entry('Jobs', 'Walk', 'menu.html?menu=Client&lock=true'), csort: '7' },
    entry('Client', 'Client1', 'review.html?lock=true'),
    setting('ClientPasswordLock', 'Crate'),
  ]);
  await visit('R1', '1');
  expect([await next(), await next(), await next()]).toEqual(['load', 'load', 'menu']);
  bb.set('WorkflowType', 'Client');
  expect(await next()).toBe('review');
  expect(await previous()).toBe('You are on the First Task: review');
  expect(await next()).toBe('You are on the Last Task: review');
});

test('a job is walked through its visible steps, links among them, and leads on to the next visit', async () => {
  fillCodes([...menus, setting('WorkflowOrderEnforced', 'Yes')]);
  await visit('R1', '1');
  bb.set('diaries', ['1', '2']);
  expect([await next(), await next(), await next()]).toEqual(['load', 'load', 'sign']);
  expect(browser.open).toHaveBeenCalledWith('https://office.example/rota');
  expect(await next()).toBe('You are on the Last Task: list');
});

test('after the last visit the day goes on', async () => {
  await visit('R1', '1');
  bb.set('diaries', ['1']);
  for (let step = 0; step < 3; step++) await next();
  expect(await next()).toBe('You are on the Last Task: review');
});

test('a second press in a hurry skips nothing', async () => {
  await Promise.all([navigate.getNext(), navigate.getNext()]);
  expect(at()).toBe('check');
});

test('a page held back by the password starts nothing', async () => {
  fillCodes([...menus, setting('ClientPasswordLock', 'Crate')]);
  await navigate.toPage('review.html?lock=true');
  expect(await next()).toMatch(/password.*: review$/s);
  expect([bb.get('parentmenu'), ...(await states('Daily'))]).toEqual(['', '', '', '']);
  expect(getBufferList('Menu')).toHaveLength(menus.length);
});
