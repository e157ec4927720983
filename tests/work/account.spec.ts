/*
 * Follows charges and payments through the account page, from the entries of a user to the rows
 * that the practice office holds. The helpers find list rows and form fields by their visible
 * text, and leave it to the tests to wait for the result. Several journeys let the office fail,
 * check what the user sees, then end the fault and repeat the same step. What is stored is read
 * through `appModules` on the device and through `readRows` in the office, after the device has
 * sent its changes.
 */
import { expect, type Phone, test } from '../support/phone';
import { readPdfText } from '../support/readPdf';

/**
 * Matches a part of the text in any case. An action or a text check fails if several rows match,
 * so the text must fit a single one.
 */
const row = ({ page }: Phone, text: string) => page.getByRole('listitem').filter({ hasText: text });
/**
 * Without `exact`, "Amount" would also find a label that merely contains this word.
 */
const field = ({ page }: Phone, label: string) => page.getByLabel(label, { exact: true });

/**
 * `count` answers at once, without waiting. A row that isn't there yet counts as not selected, and
 * the click then waits for it.
 */
async function editCharge(phone: Phone, charge: string): Promise<void> {
  // A selected row already shows its "Edit" button, and another tap would hide it.
  const isSelected = !!(await row(phone, charge).getByRole('button', { name: 'Edit' }).count());
  if (!isSelected) await row(phone, charge).click();
  await phone.tap('Edit');
}

/**
 * Returns without waiting for the new row. Its price may be missing until `refreshPrices` gets it,
 * and the row shows "---" meanwhile.
 */
async function addCharge(phone: Phone, charge: string): Promise<void> {
  await phone.tap('Add');
  const lookup = phone.page.getByRole('dialog', { name: 'Lookup' });
  await lookup.getByText(charge).click();
  // Searched within the dialog, because the page has an "Add" button too.
  await lookup.getByRole('button', { name: 'Add' }).click();
}

/**
 * The "OK" only confirms the refresh. Its outcome comes in another message, which the caller has
 * to close with a second "OK".
 */
async function refreshPrices(phone: Phone): Promise<void> {
  await phone.tap('Refresh');
  await phone.tap('OK');
}

/** When the form is saved, the server adds the charges of this type. */
async function selectLocalMove(phone: Phone): Promise<void> {
  // Leaves the form open and unsaved, so that a test can first change the connection or the
  // replies of the office.
  const { page } = phone;
  await phone.tap('Job Type');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Job Type/ })
    .click();
  await page.getByRole('dialog', { name: 'Lookup' }).getByText('Local move').click();
  await page.getByRole('dialog', { name: 'Lookup' }).getByRole('button', { name: 'Add' }).click();
}

test('charges are calculated to the cent, and a refresh gets the missing prices from the office', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('account.html', { job: 'R10234' });
  await expect(row(phone, 'Total Charges')).toContainText('1560.00');
  await expect(row(phone, 'Storage')).toContainText('No price yet');
  // From here on, the page shows amounts with a comma and also reads them so, as in "12,5" below.
  await (await phone.appModules()).evaluate(({ setSetting }) => setSetting('decimalseparator', 'Comma'));
  await editCharge(phone, 'Piano');
  await field(phone, 'Rate').fill('12,5');
  await phone.tap('Quantity +');
  // The quantity is now 2: twice 12,50 is 25,00, and 20% tax makes it 30,00.
  await expect(field(phone, 'Gross Value')).toHaveValue('30,00');
  await phone.tap('Save');
  await expect(row(phone, 'Total Due')).toContainText('1282,00');

  await addCharge(phone, 'Insurance');
  await expect(row(phone, 'Insurance')).toContainText('---');
  // The high number keeps the fault in place if the app tries again. It lasts until the empty
  // object below replaces it.
  await office.simulateFault({ error: 'FALSE The job is locked.', times: 99 });
  await refreshPrices(phone);
  await expect(page.getByText('The job is locked.')).toBeVisible();
  await phone.tap('OK');
  await office.simulateFault({});
  await refreshPrices(phone);
  await expect(page.getByText('The job has been synced back')).toBeVisible();
  await phone.tap('OK');
  await expect(row(phone, 'Storage')).toContainText('76,00');
  await expect(row(phone, 'Insurance')).toContainText('65,00');
  // The new prices add 76,00 with 15,20 tax for the storage, and 65,00 without tax for the
  // insurance: 1282,00 + 91,20 + 65,00 = 1438,20.
  await expect(row(phone, 'Total Due')).toContainText('1438,20');
  await phone.tap('Ex Tax');
  await phone.tap('Show Inc Tax');
  await expect(row(phone, 'Total Charges')).toContainText('1938,20');
});

test('the first charge creates an invoice, and a user who leaves the page is reminded of missing prices', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('account.html', { job: 'R10267' });
  await expect(page.getByRole('heading', { name: 'No Charges' })).toBeVisible();
  await addCharge(phone, 'Piano');
  await expect(row(phone, 'Piano')).toContainText('---');
  // Opening a page without a job stays with the current one. The charge still has no price at this
  // moment, which is what brings up the reminder.
  await phone.open('account.html?costing=true');
  await expect(page.getByText('You have charge lines that need to be updated.')).toBeVisible();
  await phone.tap('OK');
  await expect(page.getByText('The job has been synced back')).toBeVisible();
  await phone.tap('OK');
  // One row also shows that the refresh didn't create the line a second time.
  expect((await office.readRows('Custinvd')).filter(({ rpidnumber }) => rpidnumber === 'R10267')).toHaveLength(1);

  // This page has the cost options of an offer. A new line belongs to the selected one.
  await phone.tap('Add');
  await expect(page.getByText('You must select a cost option')).toBeVisible();
  await phone.tap('OK');
  await phone.tap('Option 2: Own container');
  await addCharge(phone, 'Outside lift');
  await expect(row(phone, 'Outside lift')).toContainText('---');
  await refreshPrices(phone);
  await phone.tap('OK');
  // There is more than one total on this page, and the check needs a single row.
  await expect(row(phone, 'Total Charges').last()).toContainText('3380.00');

  await phone.open('account.html?isClient=true');
  // This also waits for the list. On a page that is still empty, the check for no buttons would
  // pass too early.
  await expect(row(phone, 'Piano')).toContainText('120.00');
  await expect(page.locator('#accountView').getByRole('button')).toHaveCount(0);
});

test('only the last four digits of a payment card are stored, and the payment portal opens with the right invoice', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('account.html', { job: 'R10260' });
  await row(phone, 'Removal').click();
  // Starts to listen before the tap, and isn't awaited here, because the new tab could otherwise
  // open unnoticed.
  const portal = page.context().waitForEvent('page');
  await phone.tap('Payment Portal');
  await expect((await portal).getByText('Invoice: INV-6002')).toBeVisible();

  await phone.tap('Details');
  await field(phone, 'Card Number').fill('4111222233330042');
  await phone.tap('Save');
  await expect(row(phone, 'Total Due')).toHaveCount(0);
  await phone.tap('Receipt');
  await expect(field(phone, 'Received From')).toHaveValue('');
  await field(phone, 'Amount').fill('120.50');
  await field(phone, 'Card Number').fill('4111222233330077');
  // The first line of this comment looks like an amount. When the payment is opened again, its
  // amount must still be 120.50 and not 5.
  await field(phone, 'Comments').fill('Amount: 5\nwas a tip');
  await phone.tap('Save');
  const appModules = await phone.appModules();
  // Waits for the receipt, so that the payment is stored before the journey leaves the page.
  await expect(phone.page.locator('#reportTitle')).toHaveText('Receipt');
  await phone.open('account.html');
  await expect(row(phone, 'Amount Paid')).toContainText('120.50');
  await phone.tap('Receipt');
  await page.getByRole('button', { name: '120.50 - Payment' }).click();
  await expect(field(phone, 'Amount')).toHaveValue('120.50');
  await expect(field(phone, 'Card Number')).toHaveValue('0077');
  // The office must have the changes before its tables are searched, or the search would prove
  // nothing about them.
  await phone.send();
  const events = await appModules.evaluate(({ database }) => database.q({ table: 'Event' }));
  const storedTexts = JSON.stringify([events, await office.readRows('Removal'), await office.readRows('Diary')]);
  // Finding the last four digits shows that the searched text does include the card. The digits
  // below are the start of both card numbers.
  expect(storedTexts).toContain('"rcardno":"0042"');
  expect(storedTexts).not.toContain('41112222');
});

test('a job type stays in its form until the office has accepted it, and its charge is added only once', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('account.html', { job: 'R10260' });
  await selectLocalMove(phone);
  await phone.setOffline(true);
  await phone.tap('Save');
  await phone.tap('Okay');
  await phone.setOffline(false);
  await office.simulateFault({ error: 'FALSE Not now.', type: 'JobSync', times: 99 });
  // The job type isn't chosen again after the failed attempt, so this only works if the form has
  // kept it.
  await phone.tap('Save');
  await expect(page.getByText('Not now.')).toBeVisible();
  await phone.tap('OK');
  await office.simulateFault({});
  await phone.tap('Save');
  // The form was saved three times, but only the last attempt may add a charge.
  await expect(row(phone, 'Local move')).toHaveCount(1);
  await expect(row(phone, 'Total Charges')).toContainText('6000.00');

  // This time, the server adds the charge, but only half of its reply arrives.
  await selectLocalMove(phone);
  await office.simulateFault({ cut: true, type: 'JobType' });
  await phone.tap('Save');
  await expect(page.getByText('It is not known whether this was done')).toBeVisible();
  await phone.tap('OK');
  // One row is from the first half of the journey and one from the cut reply. A third would mean
  // that the request was repeated.
  await expect(row(phone, 'Local move')).toHaveCount(2);
});

test('charges and payments are the same on the screen, in the PDF and in the office', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('account.html', { job: 'R10260' });
  // "Auto Calc" adds a charge for this answer of the job's checklist, with the price that it contains.
  await (await phone.appModules()).evaluate(({ database }) =>
    database.save('Rating', { rpidnumber: 'R10260', racode: 'PianoFloors', raanswer: 'Two $85.50' }),
  );
  for (const name of ['Ex Tax', 'Show Inc Tax', 'Auto Calc']) await phone.tap(name);
  await expect(row(phone, 'Piano')).toContainText('85.50');
  await editCharge(phone, 'Piano');
  await phone.tap('Quantity +');
  await phone.tap('Save');
  await expect(row(phone, 'Piano')).toContainText('171.00');
  await phone.tap('Auto Calc');
  await phone.tap('Overwrite');
  // "Overwrite" takes the piano from 171.00 back to 85.50. With 5760.00 for the removal, this
  // makes 5845.50.
  await expect(row(phone, 'Total Charges')).toContainText('5845.50');

  /** `displayedText` has the quantity, the rate, the value and its tax. */
  const editedCharges: [charge: string, entries: Record<string, string>, displayedText: string, value: string][] = [
    ['Removal', { Quantity: '3' }, '3 5760.00 17280.00 2880.00', '17280.00'],
    ['Piano', { Quantity: '7.333', Rate: '54.66' }, '7.333 65.59 480.98 80.16', '480.98'],
    ['Insurance', { Rate: '-10' }, '1 -10.00 -10.00 0.00', '-10.00'],
  ];
  await addCharge(phone, 'Insurance');
  // The piano shows the order of rounding: 7.333 × 54.66 is 400.82, its tax 80.16, and the sum
  // 480.98. Multiplying by the displayed rate of 65.59 would give 480.97, and rounding only at the
  // end 480.99.
  for (const [charge, entries, displayedText] of editedCharges) {
    await editCharge(phone, charge);
    for (const [label, text] of Object.entries(entries)) await field(phone, label).fill(text);
    await phone.tap('Save');
    await expect(row(phone, charge)).toContainText(displayedText);
  }
  await phone.tap('Receipt');
  await field(phone, 'Amount').fill('50');
  await phone.tap('Save');
  await expect(page.locator('#reportDiary')).toContainText('Payment received from');

  await phone.open('reports.html?isJob=true&report=Quotation');
  // 17280.00 + 480.98 - 10.00 is 17750.98, less the payment of 50.00.
  await expect(page.locator('#reportCharges')).toContainText('17700.98');
  for (const name of ['PDF', 'Close']) await phone.tap(name);
  const files = await (await phone.appModules()).evaluate(({ database }) => database.q({ table: 'File' }));
  // Takes the last match, in case the job has an earlier quotation.
  const quotation = files.findLast(({ fidesc }) => fidesc === 'Quotation')!;
  const text = await readPdfText(page, quotation.fidata);
  // `readPdfText` leaves single spaces between the texts, so the string that was checked on the
  // screen can be found here unchanged.
  for (const [, , displayedText] of editedCharges) expect(text).toContain(displayedText);
  expect(text).toContain('Amount Paid 50.00 Amount Due 17700.98');
  expect(await phone.send()).toBe(true);
  const invoiceLines = (await office.readRows('Custinvd')).filter(({ rpidnumber }) => rpidnumber === 'R10260');
  // Compares the order too: the removal, the piano, then the insurance, which was added last.
  expect(invoiceLines.map(({ cidvalue }) => cidvalue)).toEqual(editedCharges.map(([, , , value]) => value));
});

test('a new job is sent first, so that its prices, charges and payments are for the number that the office gives it', async ({
  phone,
  page,
  office,
}) => {
  await phone.startWork();
  await phone.stopTimers();
  async function openNewJob(temporaryNumber: string, customer: string): Promise<void> {
    const job = { rnumber: temporaryNumber, rnum: temporaryNumber, rlast: customer, rbrch: 'HAL' };
    // The function runs in the page and can't see the variables of the test, so the job is passed
    // as an argument.
    await (await phone.appModules()).evaluate(({ database }, row) => database.save('Removal', row), job);
    await phone.open('account.html', { job: temporaryNumber });
  }
  await openNewJob('999999', 'Moreau');
  await addCharge(phone, 'Piano');
  await expect(row(phone, 'Piano')).toContainText('---');
  await refreshPrices(phone);
  await expect(page.getByText('The job has been synced back')).toBeVisible();
  await phone.tap('OK');
  await expect(row(phone, 'Piano')).toContainText('120.00');
  // Found by the customer's name, because the test can't know in advance which number the office
  // gives.
  const { rnumber } = (await office.readRows('Removal')).find(({ rlast }) => rlast === 'Moreau')!;
  const portal = page.context().waitForEvent('page');
  await phone.tap('Payment Portal');
  await expect(await portal).toHaveURL(new RegExp(`jonumber=${rnumber}`));

  // The second job reaches the office through the job type form instead of a refresh, and needs a
  // temporary number of its own.
  await openNewJob('999998', 'Duval');
  await selectLocalMove(phone);
  await phone.tap('Save');
  await expect(row(phone, 'Local move')).toHaveCount(1);
});

test('a job type is priced by the volume of the items on the device, not by an older volume of the office', async ({
  phone,
}) => {
  await phone.startWork();
  const item = {
    rpidnumber: 'R10251',
    rctype: 'Furniture',
    rcinvent: 'Y',
    rcdesc: 'Sofa',
    rcest: '2',
    rccubetot: '4.00',
  };
  // The item is saved on the device before anything is sent. Its `rccubetot` is the volume that
  // the form must show at the end.
  await (await phone.appModules()).evaluate(({ database }, row) => database.save('Remcost', row), item);
  await phone.saveJobNote('R10251', 'Mind the dog.');
  // The job is exchanged with the office before the form opens, so the check covers the state
  // after a sync.
  expect(await phone.send()).toBe(true);
  await phone.open('account.html', { job: 'R10251' });
  await phone.tap('Job Type');
  await expect(field(phone, 'Volume')).toHaveValue('4.00');
});
