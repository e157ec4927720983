/*
 * Drives the inventory page of the phone app in a browser and checks what reaches the office. Each
 * test opens a job, works on items through the page's own buttons, sends the data and compares the
 * office's rows. `selectItem` narrows the list and hands back the row's locator, which the later
 * steps reuse. `sendAndReadItems` closes the loop: it sends, then picks the rows of one job, kind
 * and description. The tests' `phone` and `office` stand for the two ends of the sync.
 */
import type { Locator } from '@playwright/test';
import { takePhoto } from '../support/media';
import { expect, type Office, type Phone, test } from '../support/phone';

/**
 * The exact text keeps similar items apart: "Sideboard" doesn't match a row named "Sideboard (2 /
 * 2)".
 */
const rowOf = (phone: Phone, text: string): Locator =>
  phone.page.locator('#inventoryList .item').filter({ has: phone.page.getByText(text, { exact: true }) });

/**
 * The search stays inside `parent`, because many rows and dialogs have buttons with the same name.
 * Playwright fails the click if more than one button matches.
 */
const pressButton = (parent: Locator, name: string) => parent.getByRole('button', { name, exact: true }).click();
/**
 * Dialogs can lie on top of each other. The last one in the document is taken as the top one.
 */
const topDialog = (phone: Phone): Locator => phone.page.getByRole('dialog').last();

/**
 * The search text stays in the box, so the list remains filtered until the next call. The returned
 * locator finds its row anew at each use, so it survives a redraw as long as the description stays
 * the same.
 */
async function selectItem(phone: Phone, description: string): Promise<Locator> {
  await phone.page.locator('#inventListDiv').getByRole('searchbox').fill(description);
  const row = rowOf(phone, description);
  await row.locator('.row').click();
  return row;
}

/** "E" stands for the estimate, and "A" for packed items. */
async function sendAndReadItems(phone: Phone, office: Office, kind: 'E' | 'A', description: string, job = 'R10234') {
  // A form that is still open may not have stored its entries yet, so sending waits until the
  // dialogs are gone.
  await expect(phone.page.getByRole('dialog')).toHaveCount(0);
  await phone.send();
  const rows = await office.readRows('Reminvent');
  // Only the start of the description has to match. Rows without a description are left out.
  return rows.filter((row) => row.rpidnumber === job && row.rcactuals === kind && row.rcdesc?.startsWith(description));
}

test('a surveyor enters quantity, packing, size and room of an item, and turning the phone keeps the entries', async ({
  phone,
  office,
  page,
}) => {
  await phone.open('inventory.html', { job: 'R10234' });
  // All rows must be drawn without scrolling. On an iPhone, rows that are added later would move the visible ones.
  await expect(page.locator('#inventoryList .item')).toHaveCount(41);
  const row = await selectItem(phone, 'Sideboard');
  await pressButton(row, 'Quantity');
  await phone.tap('2');
  await phone.tap('OK');
  await expect(row.locator('.inventQty')).toHaveText('2');

  // Three taps on tape count up to 3. The carton is added and cleared again, so it must be missing
  // from the packing list that the office gets.
  await pressButton(row, 'Packing');
  for (let tap = 0; tap < 3; tap++) await phone.tap('Tape +');
  await phone.tap('Carton +');
  await expect(phone.button('Tape +')).toHaveText('3');
  await phone.tap('Clear Carton');
  await phone.tap('Save');
  await expect(row).toContainText('Tape (3)');

  await pressButton(row, 'Edit');
  const field = (label: string) => page.getByLabel(label, { exact: true });
  // Raises the quantity from 2 to 3, which the volume below depends on.
  await phone.tap('Quantity +');
  await phone.tap('Details');
  await field('Length (cm)').fill('100');
  await field('Width (cm)').fill('50');
  await field('Height (cm)').fill('40');
  // Turns the phone to landscape while the sizes are typed but not yet saved. A form that was
  // drawn anew from the stored item would lose them.
  await page.setViewportSize({ width: 844, height: 390 });
  await phone.tap('Choose Room');
  await pressButton(topDialog(phone), 'Hall');
  // 1.00 m x 0.50 m x 0.40 m is 0.20 m3, and three pieces make 0.60.
  await expect(field('Total (m3)')).toHaveValue('0.60');
  await phone.tap('Choose Condition Orig');
  await phone.tap('Dented');
  await pressButton(topDialog(phone), 'Save');
  await expect(field('Condition Orig')).toHaveValue('Dented');
  await phone.tap('Save');

  // Comparing with an array also checks its length, so a second row for the sideboard would fail
  // here.
  expect(await sendAndReadItems(phone, office, 'E', 'Sideboard')).toMatchObject([
    { rcest: '3', rccubetot: '0.60', rcroom: 'Hall', rccondition: 'Dented', rcpacktypelist: 'TAPE,4.50' },
  ]);
});

test('a packer notes the condition of an item and splits another one, whose form starts with its own values', async ({
  phone,
  office,
  page,
}) => {
  await phone.open('inventory.html', { job: 'R10234' });
  await phone.tap('Est');
  await phone.tap('Actual');
  const table = await selectItem(phone, 'Dining table');
  await pressButton(table, 'Condition');
  const text = page.locator('#txtInventoryCondition');
  await expect(text).toHaveValue('Scratched, top');
  await text.fill('Ring mark,');
  // Each word is added to the typed text with a space. "Carrier packed" doesn't appear in the
  // text: it arrives at the office as the shortcut "CP".
  for (const word of ['Chipped', 'leg', 'Carrier packed']) await pressButton(topDialog(phone), word);
  await expect(text).toHaveValue('Ring mark, Chipped leg');
  await phone.tap('Karim Bell');
  await expect(page.locator('#globalLookupList .row').first()).toContainText('SALES REP (');
  await page.locator('#globalLookupList .row').first().click();
  await pressButton(topDialog(phone), 'Photo');
  await takePhoto(phone);
  await phone.tap('Save');
  await expect(table).toContainText('Ring mark, Chipped leg');

  const sideboard = await selectItem(phone, 'Sideboard');
  await pressButton(sideboard, 'Condition');
  // The dining table's text was in the same field a moment ago. It must not carry over to the
  // sideboard.
  await expect(text).toHaveValue('');
  await phone.tap('Cancel');
  await pressButton(sideboard, 'Crating');
  await expect(phone.button('Packing: Wooden crate (1)')).toBeVisible();
  await phone.tap('Cancel');
  await pressButton(sideboard, 'Split');
  await phone.tap('2');
  await phone.tap('OK');
  // Both parts must exist before they can be ticked for voiding.
  await expect(rowOf(phone, 'Sideboard (2 / 2)')).toBeVisible();
  for (const part of [1, 2]) await page.getByLabel(`Select Sideboard (${part} / 2)`).check();
  await page.getByRole('button', { name: 'Edit Selected' }).click();
  await pressButton(topDialog(phone), 'Void');
  await phone.tap('OK');

  const [stored] = await sendAndReadItems(phone, office, 'A', 'Dining table');
  expect(stored).toMatchObject({ rccondition: 'Ring mark, Chipped leg', rcpackshortcut: 'CP' });
  // `stored` may be undefined, which would also pass here. The match above has already failed in
  // that case.
  expect(stored?.rcpacker).not.toBe('Karim Bell');
  // Voiding changes the description, so the two halves of the sideboard are found under the new
  // one.
  expect(await sendAndReadItems(phone, office, 'A', 'Item Voided')).toHaveLength(2);
});

test('item numbers follow the roll of stickers, even after a colleague’s items and a restart; colours distinguish equal numbers', async ({
  phone,
  office,
  page,
}) => {
  await office.reset('mover');
  /** All stickers of the roll have this colour and lot number, and the first one has the number 148. */
  const startRoll = async (colour: string, lotNumber: string) => {
    await phone.tap('Start Numbers');
    await page.getByRole('button', { name: 'Lot Color' }).click();
    await phone.tap(colour);
    await page.getByLabel('Lot Number', { exact: true }).fill(lotNumber);
    await page.getByLabel('Tag', { exact: true }).fill('148');
    await phone.tap('Save');
  };
  const addItem = async (name: string) => {
    await phone.tap('Add');
    const catalogueEntry = page.locator('#furnitureList .item').filter({ has: page.getByText(name, { exact: true }) });
    await catalogueEntry.locator('.row').click();
    if (await phone.button('Continue').isVisible()) await phone.tap('Continue');
    await phone.tap('Close');
  };
  await phone.open('inventory.html', { job: 'R10251' });
  await phone.tap('Est');
  await phone.tap('Actual');
  await startRoll('RED', '445566');
  // The chair gets RED 148 and the desk BLUE 148: the same number twice, told apart by the roll.
  await addItem('Chair');
  await startRoll('BLUE', '445567');
  await addItem('Desk');
  const colleaguesItem = {
    rpidnumber: 'R10251',
    rctype: 'Furniture',
    rcactuals: 'A',
    rcinvent: 'Y',
    rcdesc: 'Piano',
    rcest: '1',
  };
  // The colleague's piano has number 150 on the RED roll. If the app counted on from the highest
  // number of the job, the rug would become 151.
  await office.editRow('Reminvent', { ...colleaguesItem, riid: '90001', rcno: '150', rclot: 'RED', rctag: '445566' });
  expect(await phone.send()).toBe(true);
  await page.reload();
  await phone.expectTodaysWork();
  await phone.open('inventory.html', { job: 'R10251' });
  await addItem('Rug');
  const [rug] = await sendAndReadItems(phone, office, 'A', 'Rug', 'R10251');
  // The BLUE roll began with 148 for the desk, so the rug is 149. The form's "Lot Number" is
  // stored in `rctag`, and its "Tag" in `rcno`.
  expect(rug).toMatchObject({ rclot: 'BLUE', rctag: '445567', rcno: '149' });

  await phone.open('checkList.html');
  // Both the chair and the desk have 148 on their tiles, so only the name of the picture tells the
  // colours apart.
  const tiles = page.locator('#checkList .row', { hasText: '148' });
  for (const [index, colour] of ['RED', 'BLUE'].entries())
    await expect(tiles.nth(index).getByRole('img')).toHaveAccessibleName(colour);
});
