/*
 * Takes a single phone through a working day and checks navigation, task progress, locks and help
 * as a user sees them. Tests that need special settings edit the office's codes before the phone
 * signs in, so that the app starts with them. After that, they mostly tap, then wait for a page
 * title or a dialog before the next step. Much depends on the order of the taps, because the back
 * button follows the pages visited and a task's progress follows from what was opened before.
 */
import { expect, type Phone, test } from '../support/phone';

/**
 * `hasText` matches a part of the text, so a title may be given without its number.
 */
const task = ({ page }: Phone, title: string) => page.locator('.task').filter({ hasText: title });

/**
 * Finds questions and messages, which have the role `alertdialog`. Forms and help have the role
 * `dialog` and are not matched.
 */
const dialog = ({ page }: Phone) => page.getByRole('alertdialog');

test('the tabs and the menu open all pages, and the back button returns to the previous one', async ({ phone }) => {
  await phone.startWork();
  // The order matters for the end of the test, which goes back through these pages in reverse. Two
  // of the tabs have another name than their page.
  for (const [tab, pageTitle] of [
    ['Diary', 'Diary'],
    ['Jobs', 'Job Search'],
    ['Messages', 'Inbox'],
  ] as const) {
    await phone.tap(tab);
    await phone.expectPage(pageTitle);
    await expect(phone.button(tab)).toHaveAttribute('aria-current', 'page');
  }
  await phone.tap('Menu');
  await expect(phone.button('Job Menu')).toBeVisible();
  // With the menu open, going back closes just the menu, and the page below stays.
  await phone.goBack();
  await expect(phone.button('Job Menu')).toBeHidden();
  await phone.expectPage('Inbox');

  await phone.tap('Menu');
  await phone.tap('Tools');
  await phone.tap('Expenses');
  await phone.expectPage('Expenses');
  // From "Expenses", the way back is "Tools", "Inbox", "Job Search". The menu opened in between
  // doesn't count as a step.
  for (const previousPage of ['Tools', 'Inbox', 'Job Search']) {
    await phone.goBack();
    await phone.expectPage(previousPage);
  }
});

test('"Next" and "Previous" lead through the tasks of the day, and each task shows its progress', async ({ phone }) => {
  await phone.startWork();
  await phone.tap('Today');
  await task(phone, '4. Materials').getByRole('button', { name: 'Not started' }).dblclick();
  // The comparison is case-sensitive, so "Not started" doesn't pass for "Started". "Finished"
  // would fail too, so two quick clicks must not carry the task too far.
  await expect(task(phone, '4. Materials')).toContainText('Started');

  await phone.tap('2. Crew and times');
  await phone.expectPage('2. Crew and times');
  await phone.tap('Next >');
  await phone.expectPage('3. Jobs');
  await phone.tap('Next >');
  await phone.expectPage('4. Materials');
  await phone.tap('< Previous');
  await phone.expectPage('3. Jobs');
  // The back button does nothing while the diary is still loading.
  await expect(phone.button('Start').first()).toBeVisible();
  await phone.goBack();
  // Going back follows the history, not the numbers: "3. Jobs" was reached from "4. Materials" by
  // "Previous", so the back button leads to the higher number.
  await phone.expectPage('4. Materials');

  await phone.tap('Today');
  for (const title of ['2. Crew and times', '3. Jobs', '4. Materials']) {
    await expect(task(phone, title)).toContainText('Finished');
  }
  // The first task was never opened. Moving through the later ones must not finish it as well.
  await expect(task(phone, '1. Vehicle check')).not.toContainText('Finished');

  await phone.tap('5. End of day');
  await expect(phone.page.getByText('Is the vehicle clean and locked?').first()).toBeVisible();
  await phone.tap('Next >');
  await expect(dialog(phone)).toContainText('You are on the Last Task');
  // Being on the last task isn't the same as having done all of them: the first one is still open,
  // so the app must not announce completion.
  await expect(dialog(phone)).not.toContainText('Tasks Complete');
});

test('a notice covers neither the button "Next" nor the title of the next page', async ({ phone, page }) => {
  await phone.startWork();
  await phone.tap('Today');
  await phone.tap('2. Crew and times');
  await phone.expectPage('2. Crew and times');
  const appModules = await phone.appModules();
  await appModules.evaluate(({ message }) => message.popup('There is no network.', 60_000));
  const notice = await page.getByText('There is no network.').boundingBox();
  // `y` grows downwards, so the lower edge of the notice is `y` plus `height`. With 700 and 40,
  // the button has to begin at 740 or below.
  expect(notice!.y + notice!.height).toBeLessThanOrEqual((await phone.button('Next >').boundingBox())!.y);
  // This notice is placed at the top, where it could cover the title of the next page. It must be
  // gone from the document once that page is shown, not just be hidden.
  await appModules.evaluate(({ message }) => message.popup('Checked Off', 60_000, 'top', 8));
  await phone.tap('Next >');
  await phone.expectPage('3. Jobs');
  await expect(page.getByText('Checked Off')).toHaveCount(0);
});

test('the office can change tasks, colours and the order of work, and a mistake in its settings breaks nothing', async ({
  phone,
  office,
}) => {
  // The first task has another name and page. The page of the second one doesn't exist, and the colours are wrong.
  await office.editCode('WorkflowOrderEnforced', { ckeyaction: 'Yes' });
  // The umlaut, the `&` and the quotes would be garbled if the name were put into markup or an
  // address without escaping. The title is checked both in the list and on the page.
  await office.editCode('DailyVehicleStart', { cdesc: 'Öl & Reifen "Süd"', ckeyaction: 'materials.html' });
  await office.editCode('DailyTimes', { ckeyaction: 'nowhere.html' });
  // Put into a style unchecked, this value would add a second declaration. The test therefore
  // looks at the `position` of the menu, which must stay `static`.
  await office.editCode('MenuTileBackground', { ckeyaction: 'red; position: fixed' });
  await office.editCode('NavigationBarBackground', { ckeyaction: 'darkbleu' });
  await office.editCode('BackgroundType', { ckeyaction: 'Image' });
  await office.editCode('BackgroundImage', { ckeyaction: 'https://[office]/beach.png' });
  await phone.startWork();
  await phone.tap('Today');
  await expect(phone.page.locator('#menuMenu')).toHaveCSS('position', 'static');
  // "darkbleu" is no CSS colour, so the bar has to show this colour in spite of the setting.
  await expect(phone.page.locator('.navBarMain')).toHaveCSS('background-color', 'rgb(15, 61, 102)');
  await expect(task(phone, '2. Crew and times')).toContainText('Locked');
  await phone.tap('1. Öl & Reifen "Süd"');
  await phone.expectPage('1. Öl & Reifen "Süd"');

  await phone.tap('Today');
  // Opening this page and leaving it is enough to finish the task, which unlocks the second one.
  // Without that, the tap on the second task would meet the lock and not the missing page.
  await expect(task(phone, 'Öl & Reifen')).toContainText('Finished');
  await phone.tap('2. Crew and times');
  await expect(dialog(phone)).toContainText('"2. Crew and times" cannot be opened. Please tell the office.');
  await phone.tap('OK');
  await phone.expectPage('Today');
});

test('if the office enforces the order of the tasks, the next one opens only after all questions are answered', async ({
  phone,
  page,
  office,
}) => {
  await office.editCode('WorkflowOrderEnforced', { ckeyaction: 'Yes' });
  // With this setting, the first task asks for the name of a signer. Opening the page is then not
  // enough to finish it.
  await office.editCode('DailyVehicleStart', { cdefault: 'Handover' });
  await phone.startWork();
  await phone.tap('Today');
  // A tap beside the text of a task opens it, too.
  await task(phone, '1. Vehicle check').click({ position: { x: 20, y: 20 } });
  const signerName = page.getByRole('textbox', { name: 'Name of the person who signs' });
  await expect(signerName).toBeVisible();
  await phone.tap('Next >');
  // The name is still empty, so "Next" must not lead on. After it has been filled in, the same tap
  // opens the second task.
  await expect(dialog(phone)).toContainText('This page is Locked');
  await phone.tap('OK');
  await signerName.fill('Jo Smith');
  await phone.tap('Next >');
  await phone.expectPage('2. Crew and times');
  await page.getByLabel('Today', { exact: true }).click();
  await expect(task(phone, '1. Vehicle check')).toContainText('Finished');
});

test('each job of the day has its own tasks, and the app remembers how far the crew got in each', async ({
  phone,
  page,
}) => {
  // Begins at "Home", so it can be called from whatever page the last step ended on. An entry may
  // be shown more than once, hence `first`.
  const openTasks = async (entry: string) => {
    await phone.tap('Home');
    await page.getByText(entry, { exact: true }).first().click();
    await phone.expectPage('Diary Summary');
    await phone.tap('Menu');
    await phone.tap('Job Tasks');
  };
  await phone.startWork('KB');
  await openTasks('Pack and uplift');
  // From the list of tasks, "Next" opens the first one that isn't finished. Here that is
  // "Details"; at the end of the test, with two tasks visited, it is the third.
  await phone.tap('Next >');
  await phone.expectPage('Details');
  await phone.tap('Next >');
  await phone.expectPage('2. Job checklist');

  await openTasks('Crating');
  // "Details" has just been visited for the other job. If progress were kept by task alone, it
  // would already be finished here.
  await expect(task(phone, '1. Details')).not.toContainText('Finished');
  await phone.tap('Next >');
  await phone.expectPage('Details');
  await phone.tap('Back to the job menu');
  await expect(task(phone, '1. Details')).toContainText('Finished');

  await openTasks('Pack and uplift');
  await phone.tap('Next >');
  // The visit to "Crating" in between must not have reset this job: its tasks 1 and 2 still count
  // as done.
  await phone.expectPage('3. Before we start');
});

test('a customer who has been given the phone can’t leave their own pages without the password of the crew', async ({
  phone,
  page,
  office,
}) => {
  const enterPassword = async (password: string) => {
    await dialog(phone).getByRole('textbox').fill(password);
    await phone.tap('Ok');
  };
  await office.editCode('ClientPasswordLock', { ckeyaction: 'Sesame' });
  await office.editCode('JobWalkthrough', { cjobtypes: 'ALL' });
  await phone.startWork('KB', { remember: true });
  await page.getByText('Pack and uplift').first().click();
  await phone.expectPage('Diary Summary');
  await phone.tap('Menu');
  await phone.tap('Job Menu');
  await phone.tap('Walkthrough');
  await phone.tap('1. After the move');
  await phone.expectPage('1. After the move');

  await phone.tap('Messages');
  // Otherwise, the browser would offer to store this password in place of the user's own one.
  await expect(dialog(phone).getByRole('textbox')).toHaveAttribute('autocomplete', 'one-time-code');
  await enterPassword('wrong');
  await expect(dialog(phone)).toContainText('The password entered is invalid.');
  await phone.tap('OK');
  // After a refused password, the customer can still move within their own pages, so this step
  // back asks for nothing. The next one would leave them and does ask.
  await phone.goBack();
  await phone.expectPage('Client');
  await phone.goBack();
  await dialog(phone).getByRole('button', { name: 'Cancel' }).click();
  await phone.expectPage('Client');
  await phone.tap('Menu');
  // Entries of the menu that open no other page are locked, too.
  await phone.tap('Refresh Codes');
  await expect(dialog(phone)).toContainText('A password is required');
  await dialog(phone).getByRole('button', { name: 'Cancel' }).click();

  await phone.tap('1. After the move');
  await phone.tap('Next >');
  // "Next" on the last page must not become a way out: it shows a message and stays.
  await expect(dialog(phone)).toContainText('You are on the Last Task');
  await phone.tap('OK');
  await phone.tap('Home');
  // The office has set "Sesame", so upper and lower case make no difference.
  await enterPassword('sesame');
  await phone.expectPage('Home');

  await phone.goBack();
  // The crew has left with the password, but going back shows the customer's page again. A reload
  // there has to end at the sign-in form with an empty password, although the user chose to be
  // remembered.
  await phone.expectPage('1. After the move');
  await page.reload();
  await expect(page.getByLabel('Username', { exact: true })).toHaveValue('KB');
  await expect(page.getByLabel('Password', { exact: true })).toHaveValue('');
});

test('a customer who signs a report can see only their own job, and can’t leave the report without the password', async ({
  phone,
  page,
}) => {
  await phone.open('reports.html?isJob=true&lock=true', { job: 'R10234' });
  await phone.tap('Quotation');
  // A customer who could edit this field could run the report for another job.
  await expect(page.getByLabel('Job', { exact: true })).not.toBeEditable();
  await phone.tap('Run');
  await phone.expectPage('Print');
  // The lock comes from `lock=true` in the address and must still hold two pages further on. No
  // password is set in this test, so it ends at the question.
  await phone.tap('Home');
  await expect(dialog(phone)).toContainText('PLEASE ENTER PASSWORD');
});

test('if the date of the device is wrong, the user reads so once, and can go on after correcting it', async ({
  phone,
  page,
}) => {
  // The clock is installed before the app starts, so that the app uses the controlled time from
  // the beginning.
  await page.clock.install();
  await phone.startWork('JS', { remember: true });
  const today = Date.now();
  await page.clock.setSystemTime(today + 3 * 86_400_000);
  // Setting the time fires no timers. This event stands for the user returning to the app, which
  // makes it look at the date again.
  await page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));
  await expect(dialog(phone)).toContainText('The date of this device is wrong.');
  // The date is corrected while the message is still open, so that the app finds the right one
  // after "OK" and has no reason to repeat the message.
  await page.clock.setSystemTime(today);
  await phone.tap('OK');
  await expect(dialog(phone)).toBeHidden();
  // With the corrected date, a new day begins in the app, which opens the home page. That may happen after the tap.
  await expect(async () => {
    // The tap is part of what is repeated, because the home page may replace the diary after it.
    // The short timeout of the heading leaves time for another tap.
    await phone.tap('Diary');
    await expect(page.getByRole('banner').getByRole('heading')).toHaveText('Diary', { timeout: 3000 });
  }).toPass();
});

test('the setup wizard can be opened during work, and the back button leads back from it', async ({ phone }) => {
  await phone.open('menu.html?menu=Tools');
  await phone.tap('Wizard');
  await phone.expectPage('Setup Wizard');
  // The bar with "Home" has to stay, so that the wizard is no dead end during work.
  await expect(phone.button('Home')).toBeVisible();
  await phone.goBack();
  await phone.expectPage('Tools');
});

test('"Page help" always explains the page on screen, even if the user came to it by "Next" or the back button', async ({
  phone,
  page,
}) => {
  // Waits for the page first, as a tap during the change could bring the help of the previous one.
  // The dialog's name contains the title, as in "3. Jobs Help", so help for the wrong page fails
  // even if its text matches. It is closed at the end because it would cover the next button.
  async function expectHelp(pageTitle: string, text: string): Promise<void> {
    await phone.expectPage(pageTitle);
    await phone.tap('Page help');
    await expect(page.getByRole('dialog', { name: `${pageTitle} Help` })).toContainText(text);
    await phone.tap('Close');
  }
  await phone.startWork();
  await expectHelp('Home', 'Your day at a glance');
  await phone.tap('Diary');
  await expectHelp('Diary', 'Your entries of a day');
  await phone.tap('Today');
  await expectHelp('Today', 'The tasks of your day');
  await phone.tap('3. Jobs');
  await expectHelp('3. Jobs', 'begins an entry');
  await phone.tap('Next >');
  await expectHelp('4. Materials', 'Cartons, tape');
  // The help for "4. Materials" was shown last, so this fails if going back doesn't update what
  // "Page help" refers to.
  await phone.goBack();
  await expectHelp('3. Jobs', 'begins an entry');
  await phone.open('expense.html');
  await expectHelp('Expenses', 'There is no help for this page yet.');
});
