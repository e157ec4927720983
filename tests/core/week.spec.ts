import { expect, type Phone, test } from '../support/phone';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

function findNextMonday(): number {
  const day = new Date();
  const dayOfWeek = day.getDay() || 7;
  day.setDate(day.getDate() + 8 - dayOfWeek);
  return day.setHours(7, 0, 0, 0);
}

const todaysEntries = ({ page }: Phone) => page.locator('#divHomeTasks');
const vehicleIsLocked = ({ page }: Phone) =>
  page.getByRole('group', { name: 'Is the vehicle clean and locked?' }).getByRole('button', { name: 'Yes' });
const timesheetLine = ({ page }: Phone, text: string) => page.locator('#timesheetList .row').filter({ hasText: text });

test('two people share a phone for a week without closing the app, and it always shows the work of the right day', async ({
  phone,
  page,
  office,
}) => {
  let now = findNextMonday();
  await office.moveClock(now);
  await page.clock.install({ time: now });
  /** The phone is offline while the clocks are moved, because the server must not get requests with another time. */
  async function sleepUntil(time: number, isOffline = false): Promise<void> {
    await page.context().setOffline(true);
    await office.moveClock(time);
    await page.clock.fastForward(time - (await page.evaluate(() => Date.now())));
    await page.context().setOffline(isOffline);
    await page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));
  }
  async function startNextDay({ days = 1, isOffline = false } = {}): Promise<void> {
    now += days * DAY;
    await sleepUntil(now, isOffline);
    await phone.expectPage('Home');
  }
  async function switchUser(user: string): Promise<void> {
    await phone.signOut();
    await phone.signIn(user);
  }

  // Monday
  await phone.startWork('KB', { remember: true });
  await phone.expectAllSent();
  await phone.tap('Today');
  await phone.tap('5. End of day');
  await vehicleIsLocked(phone).click();
  await expect(vehicleIsLocked(phone)).toHaveAttribute('aria-pressed', 'true');
  // In the afternoon, the office adds a diary entry for Tuesday.
  const newEntry = { dddiary: 'O', ddtype: 'CRATE', ddlabact: 'KB', ddtime: '06:30', rpidnumber: 'R10234' };
  await office.editRow('Diary', { ...newEntry, dddesc: 'Fetch the ladder', dddate: '@1', dddateiso: '@1' });

  await sleepUntil(now + 15 * HOUR);
  await expect(page.getByText('Your job assignments have changed.')).toBeVisible();
  await phone.tap('Cancel');

  // The crew works until after midnight. The app still shows Monday's entries and answers.
  await sleepUntil(now + 17.5 * HOUR);
  await phone.tap('Home');
  await expect(todaysEntries(phone)).toContainText('Pack and uplift');
  await expect(todaysEntries(phone)).not.toContainText('Fetch the ladder');
  await phone.tap('Today');
  await phone.tap('5. End of day');
  await expect(vehicleIsLocked(phone)).toHaveAttribute('aria-pressed', 'true');

  // Tuesday: the questions of the day have no answers yet.
  await startNextDay();
  await expect(todaysEntries(phone)).toContainText('Fetch the ladder');
  await phone.tap('Today');
  await phone.tap('5. End of day');
  await expect(vehicleIsLocked(phone)).toHaveAttribute('aria-pressed', 'false');
  await phone.expectAllSent();
  await phone.tap('Diary');
  await page.getByRole('button', { name: /^Tomorrow/ }).click();
  await office.editRow('Diary', { ...newEntry, dddesc: 'Bring it back', dddate: '@1', dddateiso: '@1' });

  // Wednesday begins without a network. The new entry arrives when the phone is online again.
  await startNextDay({ isOffline: true });
  await expect(todaysEntries(phone)).toContainText('Pack and uplift');
  await expect(todaysEntries(phone)).not.toContainText('Bring it back');
  await phone.tap('Diary');
  await expect(page.getByRole('button', { name: /^Today \d/ })).toHaveAttribute('aria-pressed', 'true');
  await page.context().setOffline(false);
  await expect(page.locator('#diarySearchList')).toContainText('Bring it back');

  // Thursday and Friday
  await startNextDay();
  await switchUser('JS');
  await phone.expectTodaysWork();
  await startNextDay();
  await switchUser('KB');
  await phone.expectTodaysWork();

  // On Friday, Karim only enters the break, so that the working time has no end.
  await phone.open('timesheet.html');
  await timesheetLine(phone, 'Karim Bell').click();
  await phone.tap('Edit');
  await phone.tap('Break +');
  await phone.tap('Save');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await expect(timesheetLine(phone, 'Karim Bell')).toContainText(/08:00\s+0.15\s+0\s*$/);
  const friday = new Date(now).toLocaleDateString('en-GB');

  // On the next Monday, Friday's working time can still be completed.
  await startNextDay({ days: 3 });
  await phone.expectTodaysWork();
  await phone.open('timesheet.html');
  await timesheetLine(phone, friday).click();
  await phone.tap('Edit');
  await page.getByRole('dialog').getByLabel('Finish', { exact: true }).fill('16:15');
  await phone.tap('Save');
  await expect(timesheetLine(phone, friday)).toBeHidden();
  expect(await phone.send()).toBe(true);
  const savedLines = (await office.readRows('Remcost')).filter(({ rcfinish }) => rcfinish === '16:15');
  // The Swedish format of a date is YYYY-MM-DD.
  const fridayIso = new Date(now - 3 * DAY).toLocaleDateString('sv');
  expect(savedLines.map(({ rcno, rcdateiso, rcact }) => [rcno, rcdateiso, rcact])).toEqual([
    ['Karim Bell', fridayIso, '8'],
  ]);
});
