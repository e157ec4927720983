/*
 * Keeps one page open from one morning to the next, and checks that it offers the new day and then
 * shows that day's work. The clocks of the office and of the page are moved together, since both
 * must agree on the date.
 */
import { expect, type Phone, test } from '../support/phone';

const DAY = 86_400_000;

/** The next Monday at 7:00. */
function monday(): number {
  const day = new Date();
  // Sunday counts as 7 instead of 0, so the result lies 1 to 7 days ahead: Wednesday adds 5,
  // Sunday 1, and Monday a full week.
  day.setDate(day.getDate() + 8 - (day.getDay() || 7));
  return day.setHours(7, 0, 0, 0);
}

const schedule = ({ page }: Phone) => page.locator('#divHomeTasks');
const dialog = ({ page }: Phone) => page.getByRole('alertdialog');

test('a phone that is never closed lives through a week', async ({ phone, page, office }) => {
  let now = monday();
  await office.moveClock(now);
  await page.clock.install({ time: now });
  /** In the morning somebody takes the phone up. */
  async function sleep(days = 1): Promise<void> {
    now += days * DAY;
    await office.moveClock(now);
    // The page's clock has run on since it was installed, so only the remaining difference is
    // added.
    await page.clock.fastForward(now - (await page.evaluate(() => Date.now())));
    await page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));
    await expect(dialog(phone)).toContainText('A new day has begun.');
  }
  await phone.startWork('KB', { remember: true });
  await phone.tap('Diary');
  await page.getByRole('button', { name: /^Tomorrow/ }).click();
  await sleep();
  await phone.tap('Yes');
  await phone.seePage('Home');
  await expect(schedule(phone)).toContainText('Pack and uplift');
  await phone.tap('Diary');
  await expect(page.getByRole('button', { name: /^Today \d/ })).toHaveAttribute('aria-pressed', 'true');
});
