import { checkOffScreen } from '../support/checkOff';
import { expect, Phone, test } from '../support/phone';
import { mockCamera, scanCodes } from '../support/scanner';
import { spaceOutTaps } from '../support/taps';

test('a delivery is checked off by tap, number and scan, with a piece missing and one too many', async ({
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
  const lines = await readLines('R10234');
  expect(lines.find(({ rcno }) => rcno === '9')).toMatchObject({ rckgstotal: '10.0', rclbstotal: '22.05' });
  expect(lines.filter((line) => line.rcmarkoff2 === 'Y').map(({ rcno }) => rcno)).toEqual(['3', '5', '7', '12']);
  expect(lines.filter((line) => line.rcitemcomment).map(({ rcno }) => rcno)).toEqual(['7', '9']);

  await phone.open('reports.html');
  for (const name of ['Checked items', 'Run']) await phone.tap(name);
  await expect(page.locator('#reportJob')).toContainText('R10234');
  await expect(page.locator('#reportInventory tr', { hasText: 'Unknown Item' })).toHaveCount(1);
});

test('what comes off the truck is checked off anew, and the loading stays as it was', async ({ phone, page }) => {
  const { open, tile, expectCount } = checkOffScreen(phone);
  const labels = (first: number, last: number) =>
    Array.from({ length: last - first + 1 }, (_, place) => String(10234000 + first + place));
  await open('R10234', {}, '3001');
  await scanCodes(page, ...labels(9, 35));
  await expectCount('Loading', 35, 35);
  await open('R10234', {}, '3007');
  await scanCodes(page, ...labels(1, 1));
  await expect(page.getByText('Already Checked Off')).toBeVisible();
  await phone.tap('Next Check');
  await page.getByLabel('Type', { exact: true }).fill('Delivery');
  await phone.tap('Save');
  await expectCount('Delivery', 1, 35);
  await scanCodes(page, ...labels(2, 2), ...labels(2, 4));
  await expectCount('Delivery', 4, 35);
  await tile(3).click();
  await expect(page.getByText('Status: Unchecked')).toBeVisible();
  await expectCount('Delivery', 3, 35);
  await expectCount('Loading', 35, 35);
});

test('a forgotten piece is one, and asks for nothing more', async ({ phone }) => {
  const { open, expectCount, readLines } = checkOffScreen(phone);
  await open('R10234');
  const total = (await readLines('R10234')).length;
  await phone.tap('Add Items');
  await phone.tap('Store');
  for (const _ of ['its number', 'how many']) await phone.tap('Ok');
  await expectCount('Delivery', 0, total + 1);
  await expect(phone.button('Save')).toHaveCount(0);
  expect((await readLines('R10234')).filter(({ rcto }) => rcto === 'Store')).toMatchObject([
    { rcdesc: 'Item', rccube: '0' },
  ]);
});

test('a burst of 200 scans gives 200 marks in a new check, which outlive the deletion of an older one', async ({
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
  const marks = (await readLines('R10234')).filter((line) => line.rcmarkoff2 === 'Y' && line.rcmarktime2);
  expect(marks.map((line) => `${line.rcmarkby2} ${line.rclocation} ${line.rcmarkoff3}`)).toEqual(
    Array(200).fill('JS A-01 '),
  );
});

test('two phones check different pieces without a network, and all see all marks afterwards', async ({
  phone,
  browser,
  address,
  office,
}) => {
  const context = await browser.newContext({ baseURL: address });
  await spaceOutTaps(context);
  const other = new Phone(await context.newPage());
  await other.startWork('KB');
  const crew = [phone, other];
  for (const [place, one] of crew.entries()) {
    await checkOffScreen(one).open('R10234');
    await one.setOffline(true);
    await checkOffScreen(one)
      .tile(place + 1)
      .click();
  }
  for (const one of [...crew, phone]) {
    await one.setOffline(false);
    await expect.poll(() => one.send()).toBe(true);
  }
  for (const one of crew) await expect(checkOffScreen(one).tiles.getByRole('img', { name: 'Checked' })).toHaveCount(2);
  const marked = (await office.readRows('Reminvent')).filter((line) => line.rcmarkoff2 === 'Y');
  expect(marked.map(({ rcmarkby2 }) => rcmarkby2)).toEqual(['JS', 'KB']);

  // What the first check has found goes on in the next one, which both name alike, and nobody loses a tick.
  for (const [place, one] of [other, phone].entries()) {
    const { tile, expectCount } = checkOffScreen(one);
    await tile(place + 1).click();
    await one.tap('Next Check');
    await one.page.getByLabel('Type', { exact: true }).fill('Into store');
    await one.tap('Save');
    await expectCount('Into store', place + 1, 35);
    await expectCount('Delivery', 2, 35);
    if (one === other) for (const each of [other, phone]) await expect.poll(() => each.send()).toBe(true);
  }
  await other.page.context().close();
});

test('works of art have a check for each diary entry, and the office names a new one', async ({ phone, page }) => {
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

test('the camera reads on from label to label, and what it does not know goes into the debrief', async ({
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
  const checked = page.locator('#checkList .checkY');
  const before = await checked.count();
  await camera.showLabel('10234010');
  await expect(checked).toHaveCount(before + 1);
  await phone.tap('Cancel');
  await expect(statusIcon(10)).toHaveAccessibleName('Checked');
  const [entry] = await appModules.evaluate(({ diary }) => diary.getByMid('3007'));
  expect(entry?.dddebrief).toMatch(/^Erroneous Scans: Date: .* : STRAY1, $/);
});
