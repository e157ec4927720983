import type { Locator } from '@playwright/test';
import { expect, test } from '../support/phone';
import { typeOnPhoneKeyboard } from '../support/taps';

// The visible part of the screen while the on-screen keyboard is open.
test.use({ viewport: { width: 412, height: 560 } });

test('a tap that closes the keyboard hits the button under the finger, although the page moves', async ({
  phone,
  page,
}) => {
  await phone.open('inventory.html', { job: 'R10251' });
  await phone.tap('Add');
  await typeOnPhoneKeyboard(page.getByRole('searchbox'), 'car');
  await expect(page.locator('#furnitureList .row').first()).toHaveText(/Book carton/);
  const bottomBar = (await page.locator('#inventTapped').boundingBox())!;
  await page.touchscreen.tap(60, bottomBar.y - 8);
  await phone.tap('Continue');
  await expect(page.locator('.furnitureNum')).toHaveText('1');

  await phone.open('review.html?isJob=true&submenu=JobChecklist');
  const comment = page.getByRole('textbox', { name: 'Anything else' });
  await typeOnPhoneKeyboard(comment, 'Dog');
  await page.locator('#reviewView').evaluate((view) => view.scrollTo(0, 0));
  const firstAnswer = page
    .getByRole('group', { name: 'Is the parking place free?' })
    .getByRole('button', { name: 'Yes' });
  await firstAnswer.tap();
  await expect(firstAnswer).toHaveAttribute('aria-pressed', 'true');
  await page.setViewportSize({ width: 412, height: 860 });
  await expect(firstAnswer).toBeInViewport();
  await expect(comment).toHaveValue('Dog');

  await phone.open('jobs.html?action=Add');
  await page.setViewportSize({ width: 412, height: 300 });
  await typeOnPhoneKeyboard(page.getByRole('textbox', { name: 'Name', exact: true }).first(), 'Miller');
  await page.getByRole('button', { name: 'Title: ' }).tap();
  await expect(page.getByRole('dialog', { name: 'Lookup' })).toBeVisible();
});

test('two fast taps hit the same button, although the keyboard closes between them', async ({ phone, page }) => {
  /** The keyboard closes after the first tap, so that the page becomes higher. */
  const tapTwice = async (control: Locator, heightWithKeyboard = 560) => {
    await page.setViewportSize({ width: 412, height: heightWithKeyboard });
    // A dialog that has become lower may still scroll. This waits until the control no longer moves.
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

  // If the dialog is very low, it also hides its title while the user types.
  await page.setViewportSize({ width: 412, height: 340 });
  await typeOnPhoneKeyboard(page.getByRole('textbox', { name: 'Finish' }), '16:45');
  await tapTwice(phone.button('Break +'), 340);
  await expect(page.getByRole('textbox', { name: 'Break' })).toHaveValue('1.00');
});

test('the tabs are hidden while the user types, and come back when a box is ticked', async ({ phone, page }) => {
  await phone.open('inventory.html', { job: 'R10234' });
  await page.getByRole('searchbox').tap();
  await expect(phone.button('Diary')).toBeHidden();
  await page.getByRole('checkbox', { name: 'Select Bedside table' }).tap();
  await phone.tap('Diary');
  await phone.expectPage('Diary');
});

test('the page doesn’t jump when the keyboard opens and closes, on a phone and on a tablet', async ({
  phone,
  page,
}) => {
  await phone.open('inventory.html', { job: 'R10251' });
  const measureTop = async (width: number, height: number) => {
    await page.setViewportSize({ width, height });
    return (await page.getByRole('main').boundingBox())?.y;
  };
  expect(await measureTop(390, 460)).toBe(await measureTop(390, 760));
  expect(await measureTop(1024, 468)).toBe(await measureTop(1024, 768));
});
