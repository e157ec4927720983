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
import { blankRow, type ReferenceRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { clearHistory, pageHistory } from '../history/pageHistory';
import { getMenuEntries } from '../menus/menuEntries';
import { navigate } from '../navigate';
import { loadDayTasks } from './dayTasks';

/** A page whose task is finished when the user leaves it. */
const plainPage = { default: page({}, {}, () => html``) };
/**
 * Stands in for the function of the review page that finishes the task if all questions are answered. Always returns
 * false, so that the app looks at the state of the task.
 */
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

const entry = (cprogram: string, ccode: string, ckeyaction: string, more: Partial<ReferenceRow> = {}) =>
  blankRow<ReferenceRow>({ ctype: 'Menu', cprogram, ccode, cdesc: ccode, ckeyaction, ...more });
const setting = (ccode: string, cvalue: string) => blankRow<ReferenceRow>({ ctype: 'Setting', ccode, cvalue });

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
].map((row, index) => ({ ...row, csort: String(index) }));

let isAnswered = true;

const pageName = () => pageHistory.currentAddress().replace(/^views\/(\w+).*/, '$1');

/** Taps a button. Returns the name of the page that opens, after the text of a message if one has appeared. */
async function tap(button: () => unknown): Promise<string> {
  await button();
  const messageText = message.currentDialog()?.text;
  message.back();
  return messageText ? `${messageText}: ${pageName()}` : pageName();
}
const next = () => tap(navigate.getNext);
const previous = () => tap(navigate.getPrevious);

async function readStates(menu: string): Promise<string[]> {
  await remcost.updateTask('', '');
  await loadDayTasks();
  return getMenuEntries(menu, 'Daily').map(({ state }) => state);
}

async function startEntry(rnumber: string, ddid: string): Promise<void> {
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

test('"Next >" finishes the task that the user leaves and starts the next one. "< Previous" stops at the first one', async () => {
  expect([await next(), await next(), await previous()]).toEqual(['check', 'list', 'check']);
  expect(await readStates('Daily')).toEqual(['Finished', 'Finished', '']);
  expect(await previous()).toBe('You are on the First Task: check');
});

test('a task is finished when the user leaves its page, also without "Next >"', async () => {
  await next();
  await navigate.toPage('menu.html');
  expect(await readStates('Daily')).toEqual(['Finished', '', '']);
});

test('if the office enforces the order, the user can’t leave an unfinished task with "Next >"', async () => {
  fillCodes([...menus, setting('WorkflowOrderEnforced', 'Yes')]);
  expect([await next(), await next(), await next()]).toEqual(['check', 'list', 'review']);
  isAnswered = false;
  expect(await next()).toBe('This page is Locked: review');
});

test('each diary entry has its own tasks, and "Next >" continues where the user has left them', async () => {
  fillCodes([...menus, setting('WorkflowOrderEnforced', 'Yes')]);
  await startEntry('R1', '1');
  expect([await next(), await next(), await next()]).toEqual(['load', 'load', 'sign']);
  expect(await readStates('Jobs')).toEqual(['Finished', '', '', 'Started']);
  await startEntry('R2', '2');
  expect(await readStates('Jobs')).toEqual(['', '', 'Locked', 'Locked']);
  expect(await next()).toBe('load');
  await startEntry('R1', '1');
  expect(await previous()).toBe('load');
});

test('the task that opens the customer’s menu is finished when the customer has answered all questions', async () => {
  fillCodes([
    ...menus.filter(({ ccode }) => ccode !== 'Sign'),
    { ...entry('Jobs', 'Sign', 'menu.html?menu=Client'), csort: '7' },
    entry('Client', 'Client1', 'review.html', { cvalue: 'ClientFeedback' }),
    setting('WorkflowOrderEnforced', 'Yes'),
  ]);
  await startEntry('R1', '1');
  for (const step of ['Load', 'Sign'])
    await remcost.updateTask(step, plainDates.toDefault(), step === 'Load' ? 'Y' : 'S', undefined, 'Jobs');
  const answer = { ratype: 'ClientFeedback', rpidnumber: 'R1', raparent: 'radio' };
  const [tableID] = await rating.save({ ...answer, raanswer: '' });
  const stateOfCustomerMenu = async () => (await readStates('Jobs')).slice(3);
  expect(await stateOfCustomerMenu()).toEqual(['Started']);
  await rating.save({ tableID, raanswer: 'Yes' });
  expect(await stateOfCustomerMenu()).toEqual(['Finished']);
});

test('in the customer’s menu, "Next >" and "< Previous" open only the customer’s questionnaires', async () => {
  await code.save({ ctype: 'Menu', cprogram: 'Jobs', ccode: 'Walk', cdesc: 'Walk' }, { bypass: true });
  fillCodes([
    ...menus,
    { ...entry('Jobs', 'Walk', 'menu.html?menu=Client&lock=true'), csort: '7' },
    entry('Client', 'Client1', 'review.html?lock=true'),
    setting('ClientPasswordLock', 'Crate'),
  ]);
  await startEntry('R1', '1');
  expect([await next(), await next(), await next()]).toEqual(['load', 'load', 'menu']);
  bb.set('WorkflowType', 'Client');
  expect(await next()).toBe('review');
  expect(await previous()).toBe('You are on the First Task: review');
  expect(await next()).toBe('You are on the Last Task: review');
});

test('"Next >" opens the visible steps of a job, also web pages, and then the list of jobs for the next one', async () => {
  fillCodes([...menus, setting('WorkflowOrderEnforced', 'Yes')]);
  await startEntry('R1', '1');
  bb.set('diaries', ['1', '2']);
  expect([await next(), await next(), await next()]).toEqual(['load', 'load', 'sign']);
  expect(browser.open).toHaveBeenCalledWith('https://office.example/rota');
  expect(await next()).toBe('You are on the Last Task: list');
});

test('after the last diary entry, "Next >" continues with the tasks of the day', async () => {
  await startEntry('R1', '1');
  bb.set('diaries', ['1']);
  for (let taps = 0; taps < 3; taps++) await next();
  expect(await next()).toBe('You are on the Last Task: review');
});

test('a double tap on "Next >" doesn’t skip a task', async () => {
  await Promise.all([navigate.getNext(), navigate.getNext()]);
  expect(pageName()).toBe('check');
});

test('a task isn’t started before the user has entered the password that its page needs', async () => {
  fillCodes([...menus, setting('ClientPasswordLock', 'Crate')]);
  await navigate.toPage('review.html?lock=true');
  expect(await next()).toMatch(/password.*: review$/s);
  expect([bb.get('parentmenu'), ...(await readStates('Daily'))]).toEqual(['', '', '', '']);
  expect(getBufferList('Menu')).toHaveLength(menus.length);
});
