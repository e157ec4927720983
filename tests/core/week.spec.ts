import { expect, type Phone, test } from '../support/phone';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

/** The next Monday at 7:00. */
function monday(): number {
  const day = new Date();
  day.setDate(day.getDate() + 8 - (day.getDay() || 7));
  return day.setHours(7, 0, 0, 0);
}

const schedule = ({ page }: Phone) => page.locator('#divHomeTasks');
const locked = ({ page }: Phone) =>
  page.getByRole('group', { name: 'Is the vehicle clean and locked?' }).getByRole('button', { name: 'Yes' });
const hoursOf = ({ page }: Phone, name: string) => page.locator('#timesheetList .row').filter({ hasText: name });

test('two people live a week with a phone that is never closed', async ({ phone, page, office }) => {
  let now = monday();
  await office.moveClock(now);
  await page.clock.install({ time: now });
  /** The phone is taken up again. It has slept: nothing may ask the office while only one clock has moved. */
  async function sleepUntil(time: number, isOffline = false): Promise<void> {
    await page.context().setOffline(true);
    await office.moveClock(time);
    await page.clock.fastForward(time - (await page.evaluate(() => Date.now())));
    await page.context().setOffline(isOffline);
    await page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));
  }
  /** In the morning somebody takes it up. */
  async function wake({ days = 1, isOffline = false } = {}): Promise<void> {
    now += days * DAY;
    await sleepUntil(now, isOffline);
    await phone.expectPage('Home');
  }
  async function handOver(user: string): Promise<void> {
    await phone.signOut();
    await phone.signIn(user);
  }

  await phone.startWork('KB', { remember: true });
  await phone.expectAllSent();
  await phone.tap('Today');
  await phone.tap('5. End of day');
  await locked(phone).click();
  await expect(locked(phone)).toHaveAttribute('aria-pressed', 'true');
  // In the afternoon the office plans one more visit for Tuesday, and one for Wednesday.
  const visit = { dddiary: 'O', ddtype: 'CRATE', ddlabact: 'KB', ddtime: '06:30', rpidnumber: 'R10234' };
  await office.editRow('Diary', { ...visit, dddesc: 'Fetch the ladder', dddate: '@1', dddateiso: '@1' });

  await sleepUntil(now + 15 * HOUR);
  await expect(page.getByText('Your job assignments have changed.')).toBeVisible();
  await phone.tap('Cancel');

  // The move goes on after midnight: it is still Monday's work.
  await sleepUntil(now + 17.5 * HOUR);
  await phone.tap('Home');
  await expect(schedule(phone)).toContainText('Pack and uplift');
  await expect(schedule(phone)).not.toContainText('Fetch the ladder');
  await phone.tap('Today');
  await phone.tap('5. End of day');
  await expect(locked(phone)).toHaveAttribute('aria-pressed', 'true');

  await wake();
  await expect(schedule(phone)).toContainText('Fetch the ladder');
  await phone.tap('Today');
  await phone.tap('5. End of day');
  await expect(locked(phone)).toHaveAttribute('aria-pressed', 'false');
  await phone.expectAllSent();
  await phone.tap('Diary');
  await page.getByRole('button', { name: /^Tomorrow/ }).click();
  await office.editRow('Diary', { ...visit, dddesc: 'Bring it back', dddate: '@1', dddateiso: '@1' });

  await wake({ isOffline: true });
  await expect(schedule(phone)).toContainText('Pack and uplift');
  await expect(schedule(phone)).not.toContainText('Bring it back');
  await phone.tap('Diary');
  await expect(page.getByRole('button', { name: /^Today \d/ })).toHaveAttribute('aria-pressed', 'true');
  await page.context().setOffline(false);
  await expect(page.locator('#diarySearchList')).toContainText('Bring it back');

  await wake();
  await handOver('JS');
  await phone.expectTodaysWork();
  await wake();
  await handOver('KB');
  await phone.expectTodaysWork();

  // On Friday he enters his break only.
  await phone.open('timesheet.html');
  await hoursOf(phone, 'Karim Bell').click();
  await phone.tap('Edit');
  await phone.tap('Break +');
  await phone.tap('Save');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await expect(hoursOf(phone, 'Karim Bell')).toContainText(/08:00\s+0.15\s+0\s*$/);
  const friday = new Date(now).toLocaleDateString('en-GB');

  await wake({ days: 3 });
  await phone.expectTodaysWork();
  await phone.open('timesheet.html');
  await hoursOf(phone, friday).click();
  await phone.tap('Edit');
  await page.getByRole('dialog').getByLabel('Finish', { exact: true }).fill('16:15');
  await phone.tap('Save');
  await expect(hoursOf(phone, friday)).toBeHidden();
  expect(await phone.send()).toBe(true);
  const worked = (await office.readRows('Remcost')).filter(({ rcfinish }) => rcfinish === '16:15');
  const day = new Date(now - 3 * DAY).toLocaleDateString('sv');
  expect(worked.map(({ rcno, rcdateiso, rcact }) => [rcno, rcdateiso, rcact])).toEqual([['Karim Bell', day, '8']]);
});
