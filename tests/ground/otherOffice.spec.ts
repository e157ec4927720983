/*
 * Makes the office answer in unusual ways while one user runs and saves a report, and then sends
 * an e-mail. Each manner is set before the page that has to cope with it is opened.
 */
import { expect, test } from '../support/phone';

test('an office with manners of its own makes a report, and gets an e-mail once', async ({ phone, page, office }) => {
  await phone.startWork();
  await phone.stopTimers();
  await office.misbehave({ manner: 'single rows without a list', times: 99 });
  await phone.open('reports.html', { job: 'R10234' });
  for (const name of ['Server', 'Inventory (made by the office)', 'Run', 'Close', 'Saved']) await phone.tap(name);
  await expect(page.locator('#savedList .item').first()).toContainText('made by the office');

  await office.misbehave({});
  await office.misbehave({ manner: 'line ends', times: 99 });
  await phone.open('messages.html?isJob=true', { job: 'R10234' });
  for (const name of ['New', 'Email', 'Lookup: To']) await phone.tap(name);
  await page.locator('#globalLookup').getByText('CLIENT').click();
  await phone.tap('Add');
  await page.getByLabel('Message', { exact: true }).fill('We are on our way');
  await phone.tap('Send');
  await expect(page.getByText('Email Sent Successfully')).toBeVisible();
  // The message on the screen would look the same after a double sending, so the rows in the
  // office are counted.
  expect((await office.rows('Chat')).filter(({ chtype }) => chtype === 'Email')).toHaveLength(1);
});
