import type { Locator } from '@playwright/test';
import { takePhoto } from '../support/media';
import { expect, type Office, type Phone, test } from '../support/phone';

const rowOf = (phone: Phone, text: string): Locator =>
  phone.page.locator('#inventoryList .item').filter({ has: phone.page.getByText(text, { exact: true }) });

const press = (within: Locator, name: string) => within.getByRole('button', { name, exact: true }).click();
const topWindow = (phone: Phone): Locator => phone.page.getByRole('dialog').last();

async function openRow(phone: Phone, text: string): Promise<Locator> {
  await phone.page.locator('#inventListDiv').getByRole('searchbox').fill(text);
  const row = rowOf(phone, text);
  await row.locator('.row').click();
  return row;
}

async function inOffice(phone: Phone, office: Office, rcactuals: string, start: string, job = 'R10234') {
  await expect(phone.page.getByRole('dialog')).toHaveCount(0);
  await phone.send();
  const rows = await office.readRows('Reminvent');
  return rows.filter((row) => row.rpidnumber === job && row.rcactuals === rcactuals && row.rcdesc?.startsWith(start));
}

test('a surveyor counts, packs, measures and moves a piece, and turning the phone loses nothing', async ({
  phone,
  office,
  page,
}) => {
  await phone.open('inventory.html', { job: 'R10234' });
  // Unscrolled: on an iPhone, what is drawn later moves the rest.
  await expect(page.locator('#inventoryList .item')).toHaveCount(41);
  const row = await openRow(phone, 'Sideboard');
  await press(row, 'Quantity');
  await phone.tap('2');
  await phone.tap('OK');
  await expect(row.locator('.inventQty')).toHaveText('2');

  await press(row, 'Packing');
  for (let tap = 0; tap < 3; tap++) await phone.tap('Tape +');
  await phone.tap('Carton +');
  await expect(phone.button('Tape +')).toHaveText('3');
  await phone.tap('Clear Carton');
  await phone.tap('Save');
  await expect(row).toContainText('Tape (3)');

  await press(row, 'Edit');
  const field = (label: string) => page.getByLabel(label, { exact: true });
  await phone.tap('Quantity +');
  await phone.tap('Details');
  await field('Length (cm)').fill('100');
  await field('Width (cm)').fill('50');
  await field('Height (cm)').fill('40');
  await page.setViewportSize({ width: 844, height: 390 });
  await phone.tap('Choose Room');
  await press(topWindow(phone), 'Hall');
  await expect(field('Total (m3)')).toHaveValue('0.60');
  await phone.tap('Choose Condition Orig');
  await phone.tap('Dented');
  await press(topWindow(phone), 'Save');
  await expect(field('Condition Orig')).toHaveValue('Dented');
  await phone.tap('Save');

  expect(await inOffice(phone, office, 'E', 'Sideboard')).toMatchObject([
    { rcest: '3', rccubetot: '0.60', rcroom: 'Hall', rccondition: 'Dented', rcpacktypelist: 'TAPE,4.50' },
  ]);
});

test('a packer notes the state of a piece, and the next one starts from its own', async ({ phone, office, page }) => {
  await phone.open('inventory.html', { job: 'R10234' });
  await phone.tap('Est');
  await phone.tap('Actual');
  const table = await openRow(phone, 'Dining table');
  await press(table, 'Condition');
  const text = page.locator('#txtInventoryCondition');
  await expect(text).toHaveValue('Scratched, top');
  await text.fill('Ring mark,');
  for (const word of ['Chipped', 'leg', 'Carrier packed']) await press(topWindow(phone), word);
  await expect(text).toHaveValue('Ring mark, Chipped leg');
  await phone.tap('Karim Bell');
  await expect(page.locator('#globalLookupList .row').first()).toContainText('SALES REP (');
  await page.locator('#globalLookupList .row').first().click();
  await press(topWindow(phone), 'Photo');
  await takePhoto(phone);
  await phone.tap('Save');
  await expect(table).toContainText('Ring mark, Chipped leg');

  const sideboard = await openRow(phone, 'Sideboard');
  await press(sideboard, 'Condition');
  await expect(text).toHaveValue('');
  await phone.tap('Cancel');
  await press(sideboard, 'Crating');
  await expect(phone.button('Packing: Wooden crate (1)')).toBeVisible();
  await phone.tap('Cancel');
  await press(sideboard, 'Split');
  await phone.tap('2');
  await phone.tap('OK');
  await expect(rowOf(phone, 'Sideboard (2 / 2)')).toBeVisible();
  for (const part of [1, 2]) await page.getByLabel(`Select Sideboard (${part} / 2)`).check();
  await page.getByRole('button', { name: 'Edit Selected' }).click();
  await press(topWindow(phone), 'Void');
  await phone.tap('OK');

  const [stored] = await inOffice(phone, office, 'A', 'Dining table');
  expect(stored).toMatchObject({ rccondition: 'Ring mark, Chipped leg', rcpackshortcut: 'CP' });
  expect(stored?.rcpacker).not.toBe('Karim Bell');
  expect(await inOffice(phone, office, 'A', 'Item Voided')).toHaveLength(2);
});

test('stickers go on where the roll is, after a colleague’s pieces and a restart, and two pieces 148 are told apart', async ({
  phone,
  office,
  page,
}) => {
  await office.reset('mover');
  const startRoll = async (colour: string, lot: string) => {
    await phone.tap('Start Numbers');
    await page.getByRole('button', { name: 'Lot Color' }).click();
    await phone.tap(colour);
    await page.getByLabel('Lot Number', { exact: true }).fill(lot);
    await page.getByLabel('Tag', { exact: true }).fill('148');
    await phone.tap('Save');
  };
  const add = async (name: string) => {
    await phone.tap('Add');
    const entry = page.locator('#furnitureList .item').filter({ has: page.getByText(name, { exact: true }) });
    await entry.locator('.row').click();
    if (await phone.button('Continue').isVisible()) await phone.tap('Continue');
    await phone.tap('Close');
  };
  await phone.open('inventory.html', { job: 'R10251' });
  await phone.tap('Est');
  await phone.tap('Actual');
  await startRoll('RED', '445566');
  await add('Chair');
  await startRoll('BLUE', '445567');
  await add('Desk');
  const theirs = {
    rpidnumber: 'R10251',
    rctype: 'Furniture',
    rcactuals: 'A',
    rcinvent: 'Y',
    rcdesc: 'Piano',
    rcest: '1',
  };
  await office.editRow('Reminvent', { ...theirs, riid: '90001', rcno: '150', rclot: 'RED', rctag: '445566' });
  expect(await phone.send()).toBe(true);
  await page.reload();
  await phone.expectTodaysWork();
  await phone.open('inventory.html', { job: 'R10251' });
  await add('Rug');
  const [rug] = await inOffice(phone, office, 'A', 'Rug', 'R10251');
  expect(rug).toMatchObject({ rclot: 'BLUE', rctag: '445567', rcno: '149' });

  await phone.open('checkList.html');
  const tiles = page.locator('#checkList .row', { hasText: '148' });
  for (const [place, name] of ['RED', 'BLUE'].entries())
    await expect(tiles.nth(place).getByRole('img')).toHaveAccessibleName(name);
});
