import { checkOffScreen } from '../support/checkOff';
import { expect, Phone, test } from '../support/phone';
import { mockCamera, scanCodes } from '../support/scanner';
import { spaceOutTaps } from '../support/taps';

test('a delivery is checked off by taps, typed numbers and scans, with a missing item and an unknown one', async ({
  phone,
  page,
}) => {
  const { open, tile, tiles, statusIcon, expectCount, longPress, readLines } = checkOffScreen(phone);
  await open('R10234');
  const total = (await readLines('R10234')).length;
  await expectCount('Loading', 8, total);

  await tile(3).dblclick();
  await expect(page.getByText('Status: Checked Off')).toBeVisible();
  await phone.tap('Hide Checked');
  await expect(tile(3)).toBeHidden();
  await phone.tap('Show Checked');
  for (const key of '12') await page.locator('.checkPad').getByRole('button', { name: key }).click();
  await expect(tiles).toHaveCount(1);
  await tile(12).click();
  await expect(tiles).toHaveCount(total);

  await scanCodes(page, 'X1', 'X2', '10234005');
  await expect(page.getByText('barcode: X1 does not exist')).toBeVisible();
  await expectCount('Delivery', 3, total);
  await phone.tap('Do not Check off Item');
  await expect(page.getByText('barcode: X2 does not exist')).toBeVisible();
  await phone.tap('Create as New Item');
  await phone.tap('OK');
  await expect(statusIcon('X2')).toHaveAccessibleName('Unknown Item');

  await longPress(tile(7));
  await page.getByLabel('Comments', { exact: true }).fill('Not on the van');
  await phone.tap('Missing');
  await expect(statusIcon(7)).toHaveAccessibleName('Missing');
  await tile(7).click();
  await expect(page.getByText('Item flagged as Missing')).toBeVisible();
  await phone.tap('OK');
  await expectCount('Delivery', 4, total + 1);
  await expect(page.locator('.checkGroup').last()).toHaveText(/Residence\s+\(4 of/);

  await longPress(tile(9));
  await page.getByLabel('Comments', { exact: true }).fill('Under the stairs');
  await page.getByLabel('Weight (kgs)', { exact: true }).fill('10');
  await phone.tap('Save');
  await expect(page.getByText('Object Modified')).toBeVisible();
  const items = await readLines('R10234');
  expect(items.find(({ rcno }) => rcno === '9')).toMatchObject({ rckgstotal: '10.0', rclbstotal: '22.05' });
  // `rcmarkoff2` is the result of the second check, the delivery. "Y" means that the item was found.
  expect(items.filter((item) => item.rcmarkoff2 === 'Y').map(({ rcno }) => rcno)).toEqual(['3', '5', '7', '12']);
  expect(items.filter((item) => item.rcitemcomment).map(({ rcno }) => rcno)).toEqual(['7', '9']);

  await phone.open('reports.html');
  for (const name of ['Checked items', 'Run']) await phone.tap(name);
  await expect(page.locator('#reportJob')).toContainText('R10234');
  await expect(page.locator('#reportInventory tr', { hasText: 'Unknown Item' })).toHaveCount(1);
});

test('items are checked again when they are delivered, and the results of the loading stay', async ({
  phone,
  page,
}) => {
  const { open, tile, expectCount } = checkOffScreen(phone);
  /** For example, 10234009 is the barcode of item 9. */
  const barcodesOf = (firstItem: number, lastItem: number) =>
    Array.from({ length: lastItem - firstItem + 1 }, (_, index) => String(10234000 + firstItem + index));
  const [upliftId, deliveryId] = ['3001', '3007'];
  await open('R10234', {}, upliftId);
  await scanCodes(page, ...barcodesOf(9, 35));
  await expectCount('Loading', 35, 35);
  await open('R10234', {}, deliveryId);
  await scanCodes(page, ...barcodesOf(1, 1));
  await expect(page.getByText('Already Checked Off')).toBeVisible();
  await phone.tap('Next Check');
  await page.getByLabel('Type', { exact: true }).fill('Delivery');
  await phone.tap('Save');
  await expectCount('Delivery', 1, 35);
  // The second scan of item 2 changes nothing.
  await scanCodes(page, ...barcodesOf(2, 2), ...barcodesOf(2, 4));
  await expectCount('Delivery', 4, 35);
  await tile(3).click();
  await expect(page.getByText('Status: Unchecked')).toBeVisible();
  await expectCount('Delivery', 3, 35);
  await expectCount('Loading', 35, 35);
});

test('an item that was forgotten in the inventory can be added without any entries', async ({ phone }) => {
  const { open, expectCount, readLines } = checkOffScreen(phone);
  await open('R10234');
  const total = (await readLines('R10234')).length;
  await phone.tap('Add Items');
  await phone.tap('Store');
  for (const _question of ['its number', 'how many']) await phone.tap('Ok');
  await expectCount('Delivery', 0, total + 1);
  await expect(phone.button('Save')).toHaveCount(0);
  expect((await readLines('R10234')).filter(({ rcto }) => rcto === 'Store')).toMatchObject([
    { rcdesc: 'Item', rccube: '0' },
  ]);
});

test('200 scans without a pause tick 200 items, and the ticks stay when an older check is deleted', async ({
  phone,
  page,
}) => {
  const { open, check, expectCount, longPress, readLines } = checkOffScreen(phone);
  await open('R10234', { UseBarcodeField: 'No' });
  const total = (await readLines('R10234')).length + 200;
  await phone.tap('Add Items');
  await phone.tap('Store');
  for (const answer of ['101', '200']) {
    await page.locator('.message').getByRole('textbox').fill(answer);
    await phone.tap('Ok');
  }
  await expectCount('Delivery', 0, total);
  await phone.tap('Add Check');
  await page.getByLabel('Type', { exact: true }).fill('Into store');
  await page.getByLabel('Location', { exact: true }).fill('A-01');
  await phone.tap('Save');
  await expect(phone.button('Save')).toBeHidden();

  await page.evaluate(() => {
    for (let number = 101; number <= 300; number++) {
      for (const key of [...`R10234-0${number}`, 'Enter']) dispatchEvent(new KeyboardEvent('keydown', { key }));
    }
  });
  await expectCount('Into store', 200, total);
  expect((await readLines('R10234')).filter((line) => line.rcmarkoff3 === 'Y')).toHaveLength(200);

  await longPress(check('Delivery'));
  await phone.tap('Delete');
  await phone.tap('OK');
  await expectCount('2. Into store', 200, total);
  // The third check is now the second one, so its results have moved from `rcmarkoff3` to `rcmarkoff2`.
  const foundItems = (await readLines('R10234')).filter((item) => item.rcmarkoff2 === 'Y' && item.rcmarktime2);
  expect(foundItems.map((item) => `${item.rcmarkby2} ${item.rclocation} ${item.rcmarkoff3}`)).toEqual(
    Array(200).fill('JS A-01 '),
  );
});

test('two people tick different items without a network, and afterwards both phones and the office have all ticks', async ({
  phone,
  browser,
  address,
  office,
}) => {
  const context = await browser.newContext({ baseURL: address });
  await spaceOutTaps(context);
  const colleaguesPhone = new Phone(await context.newPage());
  await colleaguesPhone.startWork('KB');
  const bothPhones = [phone, colleaguesPhone];
  for (const [index, device] of bothPhones.entries()) {
    await checkOffScreen(device).open('R10234');
    await device.setOffline(true);
    await checkOffScreen(device)
      .tile(index + 1)
      .click();
  }
  // The first phone sends again at the end, to receive the tick of the second one.
  for (const device of [...bothPhones, phone]) {
    await device.setOffline(false);
    await expect.poll(() => device.send()).toBe(true);
  }
  for (const device of bothPhones)
    await expect(checkOffScreen(device).tiles.getByRole('img', { name: 'Checked' })).toHaveCount(2);
  const foundItems = (await office.readRows('Reminvent')).filter((item) => item.rcmarkoff2 === 'Y');
  expect(foundItems.map(({ rcmarkby2 }) => rcmarkby2)).toEqual(['JS', 'KB']);

  // Both add a next check with the same name. It becomes one check with the ticks of both.
  for (const [index, device] of [colleaguesPhone, phone].entries()) {
    const { tile, expectCount } = checkOffScreen(device);
    await tile(index + 1).click();
    await device.tap('Next Check');
    await device.page.getByLabel('Type', { exact: true }).fill('Into store');
    await device.tap('Save');
    await expectCount('Into store', index + 1, 35);
    await expectCount('Delivery', 2, 35);
    if (device === colleaguesPhone)
      for (const sender of [colleaguesPhone, phone]) await expect.poll(() => sender.send()).toBe(true);
  }
  await colleaguesPhone.page.context().close();
});

test('works of art have their own check at each diary entry, and unknown ones get a number from the office', async ({
  phone,
  page,
}) => {
  const { open, tile, tiles, statusIcon, expectCount, longPress } = checkOffScreen(phone);
  await phone.startWork('KB');
  await open('R10272', { SingleCheckOffByDiary: 'Yes' }, '3006');
  await tile('20001A').click();
  await expectCount('CRATE : 3006', 1, 3);
  await longPress(tile('20002A'));
  await phone.tap('Not Collected');
  await expect(statusIcon('20002A')).toHaveAccessibleName('Not Collected');
  await tile('20002A').click();
  await expect(page.getByText('Please mark item Collected first.')).toBeVisible();
  await phone.tap('OK');

  await scanCodes(page, 'OLD77');
  await phone.tap('Create as New Item');
  await expect(page.getByText('New Object Created')).toBeVisible();
  await phone.tap('OK');
  await expectCount('CRATE : 3006', 1, 4);
  await scanCodes(page, 'OLD77');
  await expect(page.getByText("has already been added with the scan of 'OLD77'")).toBeVisible();
  await phone.tap('OK');

  await open('R10272', {}, '3008');
  await expectCount('PACKUP : 3008', 0, 3);
  await expect(tiles).toHaveCount(3);
});

test('the camera reads one label after the other, and lists unknown ones in the notes of the diary entry', async ({
  phone,
  page,
}) => {
  const { open, statusIcon } = checkOffScreen(phone);
  await open('R10234', { AllowErroneousScan: 'Yes', WarehouseBarcodingCamera: 'Yes' }, '3007');
  const camera = await mockCamera(page);
  const appModules = await phone.appModules();
  await camera.showLabel('STRAY1');
  await appModules.evaluate(({ barcode }) => barcode.setStatus());
  await expect(page.locator('.checkScans')).toContainText('STRAY1');
  const tickedTiles = page.locator('#checkList .checkY');
  const countBefore = await tickedTiles.count();
  await camera.showLabel('10234010');
  await expect(tickedTiles).toHaveCount(countBefore + 1);
  await phone.tap('Cancel');
  await expect(statusIcon(10)).toHaveAccessibleName('Checked');
  const [entry] = await appModules.evaluate(({ diary }) => diary.getByMid('3007'));
  expect(entry?.dddebrief).toMatch(/^Erroneous Scans: Date: .* : STRAY1, $/);
});
