import { expect, type Office, type Phone, test } from '../support/phone';

const entry = ({ page }: Phone, text: string) => page.getByRole('listitem').filter({ hasText: text });
const heading = ({ page }: Phone) => page.getByRole('banner').getByRole('heading');
const pressButton = (phone: Phone, text: string, name: string) =>
  entry(phone, text).getByRole('button', { name, exact: true }).click();
const openEntry = (phone: Phone, text: string) => entry(phone, text).getByText(text).first().click();

async function expectInOffice(phone: Phone, office: Office, values: Record<string, string>): Promise<void> {
  await expect(async () => {
    await phone.send();
    expect(await office.readRows('Diary')).toContainEqual(expect.objectContaining(values));
  }).toPass();
}

/** This entry has fewer tasks than the others. */
async function completeCall(phone: Phone): Promise<void> {
  await pressButton(phone, 'Call the customer', 'Start');
  await phone.expectPage('Jobs');
  for (const title of ['Details', 'Notes']) {
    await phone.tap('Next >');
    await expect(heading(phone)).toContainText(title);
  }
  await phone.tap('Next >');
  await phone.tap('OK');
}

test('the crew starts an entry and completes its tasks one by one; then the diary opens again for the next entry', async ({
  phone,
  page,
  office,
}) => {
  await phone.startWork();
  await phone.tap('Today');
  await phone.tap('3. Jobs');
  await expect(entry(phone, 'Second visitor parking')).toContainText('Labour Unconfirmed');
  await pressButton(phone, 'Lift booked', 'Start');
  await phone.expectPage('Jobs');
  await phone.tap('Today');
  await phone.tap('3. Jobs');
  await expect(entry(phone, 'Lift booked')).toContainText('Started');

  await completeCall(phone);
  await phone.expectPage('3. Jobs');
  await expect(entry(phone, 'Call the customer')).toContainText('Completed');
  await expectInOffice(phone, office, { ddid: '3004', ddcompleted: 'Y', ddcompletedby: 'JS' });
  await expectInOffice(phone, office, { ddid: '3001', ddcompleted: 'S' });

  // The next tap completes the entry, and another one opens it again.
  await pressButton(phone, 'Lift booked', 'Started');
  await pressButton(phone, 'Lift booked', 'Completed');
  await phone.tap('OK');
  await expect(entry(phone, 'Lift booked')).toContainText('Started');
  await page.getByRole('button', { name: /^Today \d/ }).click();
  await expect(entry(phone, 'Call the customer')).toBeHidden();
  await phone.tap('Complete');
  await expect(entry(phone, 'Call the customer')).toContainText('Completed');
});

test('after the last entry of the day, the next task opens instead of the diary', async ({ phone, office }) => {
  const call = (await office.readRows('Diary')).find(({ ddid }) => ddid === '3004');
  await office.editRow('Diary', { ...call, ddtime: '23:00' });
  await phone.open('diarySearch.html?call=daily');
  await completeCall(phone);
  await expect(heading(phone)).toContainText('Materials');
  await expectInOffice(phone, office, { ddid: '3004', ddcompleted: 'Y' });
});

test('the diary can be used while a slow server sends the changes of the office, and then shows them', async ({
  phone,
  page,
  office,
}) => {
  await phone.startWork();
  await phone.expectAllSent();
  const delivery = (await office.readRows('Diary')).find(({ ddid }) => ddid === '3007');
  await office.editRow('Diary', { ...delivery, ddcomment: 'The neighbour is away' });
  let letRequestsPass = () => {};
  const requestsMayPass = new Promise<void>((resolve) => {
    letRequestsPass = resolve;
  });
  await page.context().route(
    () => true,
    async (route) => {
      if (route.request().method() === 'POST') await requestsMayPass;
      await route.fallback();
    },
  );
  // When the diary opens, it only asks the server if the last sync was more than 15 minutes ago.
  await (await phone.appModules()).evaluate(({ storage }) => storage.set('lastBackgroundSync', '200101000000000'));

  await phone.tap('Diary');
  await expect(phone.button('Refresh')).toBeDisabled();
  await page.getByRole('button', { name: /^Tomorrow/ }).click();
  await expect(entry(phone, 'Keys are with the neighbour')).toBeVisible();
  letRequestsPass();
  await expect(entry(phone, 'The neighbour is away')).toBeVisible();

  await phone.tap('Search');
  await page.getByLabel('Desc', { exact: true }).fill('no such work');
  await page.getByRole('dialog').getByRole('button', { name: 'Search' }).click();
  await expect(page.getByText('No Tasks match the current search criteria')).toBeVisible();
});

test('the crew adds an entry to a job, and reading it neither completes nor replaces the one at work', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('diarySearch.html?call=daily');
  await pressButton(phone, 'Lift booked', 'Start');
  await phone.expectPage('Jobs');
  await phone.open('diary.html');
  await phone.tap('Add');
  await page.getByRole('button', { name: /^Description/ }).click();
  await page.getByRole('dialog').getByText('Crating').first().click();
  await page.getByLabel('Comments', { exact: true }).fill('For the mirror');
  await phone.tap('Save');
  await openEntry(phone, 'For the mirror');

  await phone.tap('Edit');
  await page.getByLabel('Details', { exact: true }).fill('<b>Screws</b><img src=x onerror="document.body.remove()">');
  await phone.tap('Save');
  await expect(page.locator('#dddebrief b')).toHaveText('Screws');
  await expect(page.locator('#dddebrief img')).toHaveCount(0);
  await page.goBack();
  await expect(entry(phone, 'Lift booked')).toContainText('Started');
  await expectInOffice(phone, office, { rpidnumber: 'R10234', ddtype: 'CRATE', dddiary: 'W', ddcompleted: 'N' });

  // The same is true for an entry of tomorrow: the job's tasks still belong to the entry that was started.
  for (const wayBack of [['Next >'], ['Menu', 'Job Menu']]) {
    await phone.open('diary.html');
    await openEntry(phone, 'Keys are with the neighbour');
    await expect(page.getByText(/^R10234 .* - Delivery$/)).toBeVisible();
    for (const name of wayBack) await phone.tap(name);
    await expect(page.getByText(/^R10234 .* - Pack and uplift$/)).toBeVisible();
  }
});

test('the summary of a diary entry shows the crew and items of its own job, or none if it has no job', async ({
  phone,
  page,
}) => {
  await phone.open('diarySearch.html');
  await openEntry(phone, 'Lift booked');
  await phone.expectPage('Diary Summary');
  await expect(page.locator('#diarySummaryLabour')).toContainText('Karim Bell');
  await expect(page.getByText('Estimated Inventory')).toBeVisible();
  await phone.tap('Edit');
  await page.getByLabel('Additional Notes', { exact: true }).fill('Mind the <b>step</b>');
  await phone.tap('Save');
  const notes = page.getByRole('region', { name: 'Notes' });
  await expect(notes.locator('b').last()).toHaveText('step');
  await phone.tap('Edit');
  await expect(page.getByLabel('Additional Notes', { exact: true })).toHaveValue('Mind the step');
  await page.getByLabel('Additional Notes', { exact: true }).fill('Mind the step\nand the dog');
  await phone.tap('Save');
  await expect(notes).toContainText('and the dog');
  await expect(notes.locator('b').last()).toHaveText('step');

  await page.goBack();
  await openEntry(phone, 'Load crates for tomorrow');
  await expect(page.getByRole('region', { name: 'Origin' })).toContainText('Depot, bay 2');
  await expect(page.locator('.summarySections .card')).toHaveCount(0);
});

test('an entry without a job has only its own text as a task, and is completed after reading it', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('menu.html?menu=Daily&type=List');
  await phone.tap('3. Jobs');
  await pressButton(phone, 'yearly check', 'Start');
  await expect(page.locator('.taskTitle')).toHaveText(['1. Diary entry']);
  await phone.tap('Next >');
  await expect(page.getByText('Truck 7 has its yearly check tomorrow')).toBeVisible();
  await phone.tap('Next >');
  await phone.tap('OK');
  await phone.expectPage('3. Jobs');
  await expect(entry(phone, 'Lift booked')).toBeVisible();
  await expect(entry(phone, 'yearly check').getByText('Started')).toHaveCount(0);
  await expectInOffice(phone, office, { ddid: '3003', ddcompleted: 'Y' });

  // To start such an entry adds the tasks of the day a second time, for the entry. The day's own ones must still open.
  await phone.open('menu.html?menu=Daily&type=List');
  await phone.tap('1. Vehicle check');
  await expect(page.getByText('Do all lights work?')).toBeVisible();
});
