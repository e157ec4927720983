import { expect, type Phone, test } from '../support/phone';
import { readPdfText } from '../support/readPdf';

const row = ({ page }: Phone, text: string) => page.getByRole('listitem').filter({ hasText: text });
const field = ({ page }: Phone, label: string) => page.getByLabel(label, { exact: true });

async function edit(phone: Phone, text: string): Promise<void> {
  if (!(await row(phone, text).getByRole('button', { name: 'Edit' }).count())) await row(phone, text).click();
  await phone.tap('Edit');
}

async function add(phone: Phone, text: string): Promise<void> {
  await phone.tap('Add');
  const lookup = phone.page.getByRole('dialog', { name: 'Lookup' });
  await lookup.getByText(text).click();
  await lookup.getByRole('button', { name: 'Add' }).click();
}

async function refresh(phone: Phone): Promise<void> {
  await phone.tap('Refresh');
  await phone.tap('OK');
}

async function chooseJobType(phone: Phone): Promise<void> {
  const { page } = phone;
  await phone.tap('Job Type');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Job Type/ })
    .click();
  await page.getByRole('dialog', { name: 'Lookup' }).getByText('Local move').click();
  await page.getByRole('dialog', { name: 'Lookup' }).getByRole('button', { name: 'Add' }).click();
}

test('a charge is changed to the cent, and the office prices what has no price', async ({ phone, page, office }) => {
  await phone.open('account.html', { job: 'R10234' });
  await expect(row(phone, 'Total Charges')).toContainText('1560.00');
  await expect(row(phone, 'Storage')).toContainText('No price yet');
  await (await phone.appModules()).evaluate(({ setSetting }) => setSetting('decimalseparator', 'Comma'));
  await edit(phone, 'Piano');
  await field(phone, 'Rate').fill('12,5');
  await phone.tap('Quantity +');
  await expect(field(phone, 'Gross Value')).toHaveValue('30,00');
  await phone.tap('Save');
  await expect(row(phone, 'Total Due')).toContainText('1282,00');

  await add(phone, 'Insurance');
  await expect(row(phone, 'Insurance')).toContainText('---');
  await office.simulateFault({ error: 'FALSE The job is locked.', times: 99 });
  await refresh(phone);
  await expect(page.getByText('The job is locked.')).toBeVisible();
  await phone.tap('OK');
  await office.simulateFault({});
  await refresh(phone);
  await expect(page.getByText('The job has been synced back')).toBeVisible();
  await phone.tap('OK');
  await expect(row(phone, 'Storage')).toContainText('76,00');
  await expect(row(phone, 'Insurance')).toContainText('65,00');
  await expect(row(phone, 'Total Due')).toContainText('1438,20');
  await phone.tap('Ex Tax');
  await phone.tap('Show Inc Tax');
  await expect(row(phone, 'Total Charges')).toContainText('1938,20');
});

test('a job without an invoice gets one, and who leaves is asked for the prices', async ({ phone, page, office }) => {
  await phone.open('account.html', { job: 'R10267' });
  await expect(page.getByRole('heading', { name: 'No Charges' })).toBeVisible();
  await add(phone, 'Piano');
  await expect(row(phone, 'Piano')).toContainText('---');
  await phone.open('account.html?costing=true');
  await expect(page.getByText('You have charge lines that need to be updated.')).toBeVisible();
  await phone.tap('OK');
  await expect(page.getByText('The job has been synced back')).toBeVisible();
  await phone.tap('OK');
  expect((await office.readRows('Custinvd')).filter(({ rpidnumber }) => rpidnumber === 'R10267')).toHaveLength(1);

  await phone.tap('Add');
  await expect(page.getByText('You must select a cost option')).toBeVisible();
  await phone.tap('OK');
  await phone.tap('Option 2: Own container');
  await add(phone, 'Outside lift');
  await expect(row(phone, 'Outside lift')).toContainText('---');
  await refresh(phone);
  await phone.tap('OK');
  await expect(row(phone, 'Total Charges').last()).toContainText('3380.00');

  await phone.open('account.html?isClient=true');
  await expect(row(phone, 'Piano')).toContainText('120.00');
  await expect(page.locator('#accountView').getByRole('button')).toHaveCount(0);
});

test('of a card only four digits are kept, and the portal is told job and invoice', async ({ phone, page, office }) => {
  await phone.open('account.html', { job: 'R10260' });
  await row(phone, 'Removal').click();
  const opening = page.context().waitForEvent('page');
  await phone.tap('Payment Portal');
  await expect((await opening).getByText('Invoice: INV-6002')).toBeVisible();

  await phone.tap('Details');
  await field(phone, 'Card Number').fill('4111222233330042');
  await phone.tap('Save');
  await expect(row(phone, 'Total Due')).toHaveCount(0);
  await phone.tap('Receipt');
  await expect(field(phone, 'Received From')).toHaveValue('');
  await field(phone, 'Amount').fill('120.50');
  await field(phone, 'Card Number').fill('4111222233330077');
  await field(phone, 'Comments').fill('Amount: 5\nwas a tip');
  await phone.tap('Save');
  const appModules = await phone.appModules();
  await expect(phone.page.locator('#reportTitle')).toHaveText('Receipt');
  await phone.open('account.html');
  await expect(row(phone, 'Amount Paid')).toContainText('120.50');
  await phone.tap('Receipt');
  await page.getByRole('button', { name: '120.50 - Payment' }).click();
  await expect(field(phone, 'Amount')).toHaveValue('120.50');
  await expect(field(phone, 'Card Number')).toHaveValue('0077');
  await phone.send();
  const events = await appModules.evaluate(({ database }) => database.q({ table: 'Event' }));
  const kept = JSON.stringify([events, await office.readRows('Removal'), await office.readRows('Diary')]);
  expect(kept).toContain('"rcardno":"0042"');
  expect(kept).not.toContain('41112222');
});

test('job types wait in their form until the office has answered, and are charged once', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('account.html', { job: 'R10260' });
  await chooseJobType(phone);
  await phone.setOffline(true);
  await phone.tap('Save');
  await phone.tap('Okay');
  await phone.setOffline(false);
  await office.simulateFault({ error: 'FALSE Not now.', type: 'JobSync', times: 99 });
  await phone.tap('Save');
  await expect(page.getByText('Not now.')).toBeVisible();
  await phone.tap('OK');
  await office.simulateFault({});
  await phone.tap('Save');
  await expect(row(phone, 'Local move')).toHaveCount(1);
  await expect(row(phone, 'Total Charges')).toContainText('6000.00');

  await chooseJobType(phone);
  await office.simulateFault({ cut: true, type: 'JobType' });
  await phone.tap('Save');
  await expect(page.getByText('It is not known whether this was done')).toBeVisible();
  await phone.tap('OK');
  await expect(row(phone, 'Local move')).toHaveCount(2);
});

test('what was answered, typed and paid reads the same on screen, in the PDF and at the office', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('account.html', { job: 'R10260' });
  await (await phone.appModules()).evaluate(({ database }) =>
    database.save('Rating', { rpidnumber: 'R10260', racode: 'PianoFloors', raanswer: 'Two $85.50' }),
  );
  for (const name of ['Ex Tax', 'Show Inc Tax', 'Auto Calc']) await phone.tap(name);
  await expect(row(phone, 'Piano')).toContainText('85.50');
  await edit(phone, 'Piano');
  await phone.tap('Quantity +');
  await phone.tap('Save');
  await expect(row(phone, 'Piano')).toContainText('171.00');
  await phone.tap('Auto Calc');
  await phone.tap('Overwrite');
  await expect(row(phone, 'Total Charges')).toContainText('5845.50');

  const typed: [charge: string, entries: Record<string, string>, shown: string, value: string][] = [
    ['Removal', { Quantity: '3' }, '3 5760.00 17280.00 2880.00', '17280.00'],
    ['Piano', { Quantity: '7.333', Rate: '54.66' }, '7.333 65.59 480.98 80.16', '480.98'],
    ['Insurance', { Rate: '-10' }, '1 -10.00 -10.00 0.00', '-10.00'],
  ];
  await add(phone, 'Insurance');
  for (const [charge, entries, shown] of typed) {
    await edit(phone, charge);
    for (const [label, text] of Object.entries(entries)) await field(phone, label).fill(text);
    await phone.tap('Save');
    await expect(row(phone, charge)).toContainText(shown);
  }
  await phone.tap('Receipt');
  await field(phone, 'Amount').fill('50');
  await phone.tap('Save');
  await expect(page.locator('#reportDiary')).toContainText('Payment received from');

  await phone.open('reports.html?isJob=true&report=Quotation');
  await expect(page.locator('#reportCharges')).toContainText('17700.98');
  for (const name of ['PDF', 'Close']) await phone.tap(name);
  const files = await (await phone.appModules()).evaluate(({ database }) => database.q({ table: 'File' }));
  const text = await readPdfText(page, files.findLast(({ fidesc }) => fidesc === 'Quotation')!.fidata);
  for (const [, , shown] of typed) expect(text).toContain(shown);
  expect(text).toContain('Amount Paid 50.00 Amount Due 17700.98');
  expect(await phone.send()).toBe(true);
  const sent = (await office.readRows('Custinvd')).filter(({ rpidnumber }) => rpidnumber === 'R10260');
  expect(sent.map(({ cidvalue }) => cidvalue)).toEqual(typed.map(([, , , value]) => value));
});

test('a job that the office has never had is priced, charged and paid under the number that it gets', async ({
  phone,
  page,
  office,
}) => {
  await phone.startWork();
  await phone.stopTimers();
  async function openNew(rnumber: string, rlast: string): Promise<void> {
    const job = { rnumber, rnum: rnumber, rlast, rbrch: 'HAL' };
    await (await phone.appModules()).evaluate(({ database }, made) => database.save('Removal', made), job);
    await phone.open('account.html', { job: rnumber });
  }
  await openNew('999999', 'Moreau');
  await add(phone, 'Piano');
  await expect(row(phone, 'Piano')).toContainText('---');
  await refresh(phone);
  await expect(page.getByText('The job has been synced back')).toBeVisible();
  await phone.tap('OK');
  await expect(row(phone, 'Piano')).toContainText('120.00');
  const { rnumber } = (await office.readRows('Removal')).find(({ rlast }) => rlast === 'Moreau')!;
  const opening = page.context().waitForEvent('page');
  await phone.tap('Payment Portal');
  await expect(await opening).toHaveURL(new RegExp(`jonumber=${rnumber}`));

  await openNew('999998', 'Duval');
  await chooseJobType(phone);
  await phone.tap('Save');
  await expect(row(phone, 'Local move')).toHaveCount(1);
});

test('a price is asked for what was counted, also after the office has sent its own volume', async ({ phone }) => {
  await phone.startWork();
  const item = {
    rpidnumber: 'R10251',
    rctype: 'Furniture',
    rcinvent: 'Y',
    rcdesc: 'Sofa',
    rcest: '2',
    rccubetot: '4.00',
  };
  await (await phone.appModules()).evaluate(({ database }, row) => database.save('Remcost', row), item);
  await phone.saveJobNote('R10251', 'Mind the dog.');
  expect(await phone.send()).toBe(true);
  await phone.open('account.html', { job: 'R10251' });
  await phone.tap('Job Type');
  await expect(field(phone, 'Volume')).toHaveValue('4.00');
});
