/*
 * Walks the gallery company's journey as one user over two days: objects are added, packed and
 * given a condition today, then checked off tomorrow, where one gets a second condition and a
 * photo. The report at the end has to bring both days together, so it depends on the entries of
 * all earlier steps. The object numbers come from the data that the reset loads and from the order
 * in which objects are added.
 */
import { openFromJobMenu, pressButton, rowWithText, tapSave } from './move/common';
import { checkOffScreen } from './support/checkOff';
import { takePhoto } from './support/media';
import { expect, test } from './support/phone';
import { scanCodes } from './support/scanner';

test('a company for works of art packs objects on one day, checks them off on the next, and reports the condition of both days', async ({
  phone,
  page,
  office,
}) => {
  await office.reset('gallery');
  await phone.startWork('KB');
  // The exact match keeps a field whose label merely contains the name from being filled.
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });

  // Today, the objects are packed in containers.
  await page.getByText('Crating').click();
  await phone.expectPage('Diary Summary');
  await openFromJobMenu(phone, 'Objects');
  await phone.tap('Add');
  await phone.tap('Artwork');
  await field('Title').fill('Two boats');
  await field('Artist').fill('M. Tessler');
  await phone.tap('Save');
  await phone.tap('OK');
  await page.getByRole('checkbox', { name: '20004A' }).check();
  await phone.tap('Pack');
  await phone.tap('New Container');
  await field('Markings').fill('Fragile');
  await phone.tap('Save');
  await phone.tap('OK');
  await page.locator('#objectsList .row').filter({ hasText: '20001A' }).click();
  await phone.tap('Condition');
  await page.locator('#selectCondition textarea').fill('Good, faded top');
  await tapSave(phone);

  // Tomorrow, they are collected. One has been damaged since.
  await phone.tap('Diary');
  await page.getByRole('button', { name: /^Tomorrow/ }).click();
  await rowWithText(phone, 'Pack and uplift').getByText('Ms Clara Westerby Museum').click();
  await phone.expectPage('Diary Summary');
  await openFromJobMenu(phone, 'Check Off');
  const { expectCount } = checkOffScreen(phone);
  await expectCount('PACKUP : 3008', 0, 3);
  await scanCodes(page, '20004A', '30003P');
  // Two scans raise both numbers: 0 of 3 becomes 2 of 5, because these two codes were not among
  // the three expected before.
  await expectCount('PACKUP : 3008', 2, 5);
  await phone.tap('Grid Size');
  await pressButton(rowWithText(phone, '20001A'), 'Condition');
  await page.locator('#selectCondition textarea').fill('Corner dented');
  await tapSave(phone);
  await pressButton(rowWithText(phone, '20001A'), 'Photo');
  await takePhoto(phone);

  await openFromJobMenu(phone, 'Objects');
  await phone.tap('Reports');
  await page.getByText('Condition of an object').click();
  await phone.tap('Run');
  const conditionReport = page.locator('.objectPanel');
  // With the "s" flag a dot also matches line breaks, so the parts may stand on different lines,
  // but today's condition must come before tomorrow's.
  await expect(conditionReport).toContainText(/Oil on canvas.*WM-17.*Good, faded top.*Corner dented.*0.06/s);
  await expect(conditionReport.getByRole('img')).toHaveCount(1);
});
