import type { Locator } from '@playwright/test';
import { expect, test } from '../support/phone';
import { typeOnPhoneKeyboard } from '../support/taps';

// What an on-screen keyboard leaves of a phone.
test.use({ viewport: { width: 412, height: 560 } });

test('a tap beside the field that is typed into reaches what lies under the finger', async ({ phone, page }) => {
  await phone.open('inventory.html', { job: 'R10251' });
  await phone.tap('Add');
  await typeOnPhoneKeyboard(page.getByRole('searchbox'), 'car');
  await expect(page.locator('#furnitureList .row').first()).toHaveText(/Book carton/);
  const beneath = (await page.locator('#inventTapped').boundingBox())!;
  await page.touchscreen.tap(60, beneath.y - 8);
  await phone.tap('Continue');
  await expect(page.locator('.furnitureNum')).toHaveText('1');

  await phone.open('review.html?isJob=true&submenu=JobChecklist');
  const comment = page.getByRole('textbox', { name: 'Anything else' });
  await typeOnPhoneKeyboard(comment, 'Dog');
  await page.locator('#reviewView').evaluate((view) => view.scrollTo(0, 0));
  const first = page.getByRole('group', { name: 'Is the parking place free?' }).getByRole('button', { name: 'Yes' });
  await first.tap();
  await expect(first).toHaveAttribute('aria-pressed', 'true');
  await page.setViewportSize({ width: 412, height: 860 });
  await expect(first).toBeInViewport();
  await expect(comment).toHaveValue('Dog');

  await phone.open('jobs.html?action=Add');
  await page.setViewportSize({ width: 412, height: 300 });
  await typeOnPhoneKeyboard(page.getByRole('textbox', { name: 'Name', exact: true }).first(), 'Miller');
  await page.getByRole('button', { name: 'Title: ' }).tap();
  await expect(page.getByRole('dialog', { name: 'Lookup' })).toBeVisible();
});

test('who taps twice while the keyboard goes taps the same thing twice', async ({ phone, page }) => {
  const tapTwice = async (control: Locator, room = 560) => {
    await page.setViewportSize({ width: 412, height: room });
    // A window that has lost room is yet to scroll: this waits until the control stands still.
    await control.scrollIntoViewIfNeeded();
    const { x, y, width, height } = (await control.boundingBox())!;
    const tap = () => page.touchscreen.tap(x + width / 2, y + height / 2);
    await tap();
    await page.setViewportSize({ width: 412, height: 860 });
    await tap();
  };

  await phone.open('inventory.html', { job: 'R10251' });
  await phone.tap('Add');
  await page.getByRole('button', { name: 'Armchair' }).click();
  await phone.tap('Continue');
  await typeOnPhoneKeyboard(page.getByRole('searchbox'), 'ta');
  const tape = page.locator('#furnitureList .row').filter({ hasText: 'Tape' });
  await tape.evaluate((row) => row.closest('.pane')!.scrollTo(0, 1000));
  await tapTwice(tape);
  await expect(page.locator('.furnitureNum')).toHaveText(['2']);

  await phone.open('timesheet.html', { job: 'R10234' });
  await page.getByRole('button', { name: /PACKUP - Jo Smith/ }).click();
  await phone.tap('Edit');
  await typeOnPhoneKeyboard(page.getByRole('textbox', { name: 'Finish' }), '16:30');
  await tapTwice(phone.button('Break +'));
  await expect(page.getByRole('textbox', { name: 'Break' })).toHaveValue('0.30');

  // Here the window's title has given its room to the typing, too.
  await page.setViewportSize({ width: 412, height: 340 });
  await typeOnPhoneKeyboard(page.getByRole('textbox', { name: 'Finish' }), '16:45');
  await tapTwice(phone.button('Break +'), 340);
  await expect(page.getByRole('textbox', { name: 'Break' })).toHaveValue('1.00');
});

test('the tabs make room for the keyboard, and stay for a ticked box', async ({ phone, page }) => {
  await phone.open('inventory.html', { job: 'R10234' });
  await page.getByRole('searchbox').tap();
  await expect(phone.button('Diary')).toBeHidden();
  await page.getByRole('checkbox', { name: 'Select Bedside table' }).tap();
  await phone.tap('Diary');
  await phone.expectPage('Diary');
});

test('the page stands where it is when the keyboard comes and goes, on a phone and on a tablet', async ({
  phone,
  page,
}) => {
  await phone.open('inventory.html', { job: 'R10251' });
  const top = async (width: number, height: number) => {
    await page.setViewportSize({ width, height });
    return (await page.getByRole('main').boundingBox())?.y;
  };
  expect(await top(390, 460)).toBe(await top(390, 760));
  expect(await top(1024, 468)).toBe(await top(1024, 768));
});
