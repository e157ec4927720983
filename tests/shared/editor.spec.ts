import type { JobLine } from '#database/rows';
import { expect, type Phone, test } from '../support/phone';
import { mockCamera, scanCodes, typeByHand } from '../support/scanner';

const field = ({ page }: Phone, label: string) => page.getByLabel(label, { exact: true });

test('a form calculates totals, keeps its entries while a keypad or a list is open, and shows what is missing', async ({
  phone,
  page,
}) => {
  await phone.open('test.html');
  await phone.tap('Windows');
  await phone.tap('Form');
  await phone.tap('Quantity +');
  await expect(field(phone, 'Total')).toHaveValue('5.55');
  await field(phone, 'Quantity').click();
  await expect(page.getByRole('dialog', { name: 'Quantity' })).toBeVisible();
  await typeByHand(page, '4');
  await expect(field(phone, 'Total')).toHaveValue('7.40');

  await field(phone, 'Description').fill('');
  await phone.tap('Choose Weight');
  await expect(page.getByText('Heavy')).toBeVisible();
  await page.goBack();
  await phone.tap('Choose Weight');
  await page.getByText('Heavy').click();
  await expect(field(phone, 'Weight')).toHaveValue('Heavy');
  await phone.tap('Break +');
  await expect(field(phone, 'Break')).toHaveValue('0.15');

  // A tap into the field selects the old time, so that the typed one replaces it.
  await field(phone, 'Start').click();
  await page.keyboard.type('1630');
  await field(phone, 'Finish').click();
  await expect(field(phone, 'Start')).toHaveValue('16:30');
  await field(phone, 'Start').click();
  await page.keyboard.type('0800');
  await field(phone, 'Finish').click();
  await expect(field(phone, 'Start')).toHaveValue('08:00');

  await phone.tap('Save');
  await phone.tap('OK');
  await expect(page.getByRole('alert').getByText('Description is required')).toBeInViewport();
  await field(phone, 'Description').fill('Piano');
  await field(phone, 'Quantity').click();
  await expect(page.getByRole('dialog', { name: 'Quantity' })).toBeVisible();
  await page.goBack();
  await page.goBack();
  await expect(page.getByRole('alertdialog')).toContainText('Discard what has been entered?');
  await phone.tap('Keep editing');
  await phone.tap('Save');
  await expect(page.getByText('Saved: rcdesc, rcest, rccubetot, rcweight, rcstart, rcbreaks')).toBeVisible();
});

test('a form accepts scans and several values from a list, and the keyboard covers neither the field nor "Save"', async ({
  phone,
  page,
}) => {
  await phone.open('test.html');
  await phone.tap('Windows');
  await phone.tap('Form');
  await phone.tap('Scan Barcode');
  await expect(page.getByText('Scan the barcode with your scanner now.')).toBeVisible();
  await scanCodes(page, 'AB 12');
  await expect(field(phone, 'Barcode')).toHaveValue('AB 12');

  const camera = await mockCamera(page);
  await (await phone.appModules()).evaluate(({ setSetting }) => setSetting('WarehouseBarcodingCamera', 'Yes'));
  await camera.showLabel('C7');
  // The same label can be scanned into the field twice, although it was before the lens all the time.
  for (const oldValue of ['first', 'second']) {
    await field(phone, 'Barcode').fill(oldValue);
    await phone.tap('Scan Barcode');
    await expect(field(phone, 'Barcode')).toHaveValue('C7');
  }

  await field(phone, 'Details / Contents').fill('Lamp');
  await phone.tap('Choose Details / Contents');
  // The second tap on "Toys" removes them again.
  for (const name of ['Glass', 'Toys', 'Books', 'Toys']) await page.locator('#globalLookup').getByText(name).click();
  await phone.tap('Add');
  await expect(field(phone, 'Details / Contents')).toHaveValue('Lamp, Glass, Books');

  await field(phone, 'Email').click();
  await page.setViewportSize({ ...page.viewportSize()!, height: 300 });
  await expect(field(phone, 'Email')).toBeInViewport({ ratio: 0.9 });
  await expect(phone.button('Save')).toBeInViewport();
});

test('if saving fails, the form stays open with its entries, and a double tap on "Save" then saves only once', async ({
  phone,
  page,
}) => {
  await phone.open('test.html');
  const appModules = await phone.appModules();
  const result = appModules.evaluate(async ({ dynamicModal, remcost }) => {
    let tries = 0;
    const answer = await dynamicModal.open<{ tableID: number; rcdesc: string }>({
      title: 'Add Item',
      item: {},
      values: [{ text: 'Description', value: 'rcdesc' }],
      // The first try fails, because the device is full.
      saveOverride: (row) => (tries++ ? remcost.save(row) : Promise.reject(new Error('Full', { cause: 'full' }))),
    });
    const lines = await remcost.get([{ name: 'rcdesc', op: 'eq', val: 'Harp' }]);
    return { savedId: answer?.row.tableID, storedIds: lines.map(({ tableID }) => tableID) };
  });
  await field(phone, 'Description').fill('Harp');
  await phone.tap('Save');
  await expect(page.getByRole('alertdialog')).toContainText('This device is full.');
  await phone.tap('OK');
  await phone.button('Save').evaluate((save: HTMLElement) => [save.click(), save.click()]);
  const { savedId, storedIds } = await result;
  expect(storedIds).toEqual([savedId]);
});

test('an item can be reported as missing and deleted in its form, and a search form returns its conditions', async ({
  phone,
}) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const results = appModules.evaluate(async ({ dynamicModal, remcost }) => {
    const [id] = await remcost.save({ rcdesc: 'Harp', rcserial: '7' });
    const formResults: unknown[] = [];
    for (const buttons of [{ missing: true }, { del: 'Harp' }]) {
      const [item = {}] = await remcost.getByTid(id);
      const answer = await dynamicModal.open<JobLine>({
        title: 'Edit Item',
        table: 'Remcost',
        item,
        buttons,
        values: [{ text: 'Serial', value: 'rcserial', group: 'More', groupClass: 'hideable detailsHide' }],
      });
      const [line] = await remcost.getByTid(id);
      formResults.push(`${answer?.status}: ${line ? `${line.rcdesc} ${line.rcmissing}` : 'gone'}`);
    }
    const values = [{ text: 'Number', value: 'rnumber', range: true }] as const;
    return [...formResults, await dynamicModal.search<'Removal'>({ values })];
  });
  await phone.tap('More');
  await expect(field(phone, 'Serial')).toHaveValue('7');
  for (const name of ['Missing', 'Delete', 'OK']) await phone.tap(name);
  await field(phone, 'Number From').fill('100');
  await phone.tap('Search');
  const conditions = [{ name: 'rnumber', op: 'gte', val: '100' }];
  expect(await results).toEqual(['done: Harp Y', 'deleted: gone', conditions]);
});
