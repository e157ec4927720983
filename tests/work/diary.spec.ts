import { expect, type Office, type Phone, test } from '../support/phone';

const entry = ({ page }: Phone, text: string) => page.getByRole('listitem').filter({ hasText: text });
const heading = ({ page }: Phone) => page.getByRole('banner').getByRole('heading');
const press = (phone: Phone, text: string, name: string) =>
  entry(phone, text).getByRole('button', { name, exact: true }).click();
const openRow = (phone: Phone, text: string) => entry(phone, text).getByText(text).first().click();

async function inOffice(phone: Phone, office: Office, wanted: Record<string, string>): Promise<void> {
  await expect(async () => {
    await phone.send();
    expect(await office.readRows('Diary')).toContainEqual(expect.objectContaining(wanted));
  }).toPass();
}

/** The entry with the fewest tasks, from its start to its end. */
async function makeTheCall(phone: Phone): Promise<void> {
  await press(phone, 'Call the customer', 'Start');
  await phone.expectPage('Jobs');
  for (const title of ['Details', 'Notes']) {
    await phone.tap('Next >');
    await expect(heading(phone)).toContainText(title);
  }
  await phone.tap('Next >');
  await phone.tap('OK');
}

test('an entry is started, its tasks are walked, and the diary leads on to the next', async ({
  phone,
  page,
  office,
}) => {
  await phone.startWork();
  await phone.tap('Today');
  await phone.tap('3. Jobs');
  await expect(entry(phone, 'Second visitor parking')).toContainText('Labour Unconfirmed');
  await press(phone, 'Lift booked', 'Start');
  await phone.expectPage('Jobs');
  await phone.tap('Today');
  await phone.tap('3. Jobs');
  await expect(entry(phone, 'Lift booked')).toContainText('Started');

  await makeTheCall(phone);
  await phone.expectPage('3. Jobs');
  await expect(entry(phone, 'Call the customer')).toContainText('Completed');
  await inOffice(phone, office, { ddid: '3004', ddcompleted: 'Y', ddcompletedby: 'JS' });
  await inOffice(phone, office, { ddid: '3001', ddcompleted: 'S' });

  await press(phone, 'Lift booked', 'Started');
  await press(phone, 'Lift booked', 'Completed');
  await phone.tap('OK');
  await expect(entry(phone, 'Lift booked')).toContainText('Started');
  await page.getByRole('button', { name: /^Today \d/ }).click();
  await expect(entry(phone, 'Call the customer')).toBeHidden();
  await phone.tap('Complete');
  await expect(entry(phone, 'Call the customer')).toContainText('Completed');
});

test("the day's last entry is completed although the diary does not open again", async ({ phone, office }) => {
  const call = (await office.readRows('Diary')).find(({ ddid }) => ddid === '3004');
  await office.editRow('Diary', { ...call, ddtime: '23:00' });
  await phone.open('diarySearch.html?call=daily');
  await makeTheCall(phone);
  await expect(heading(phone)).toContainText('Materials');
  await inOffice(phone, office, { ddid: '3004', ddcompleted: 'Y' });
});

test('a slow office holds nobody up, and its news comes in behind', async ({ phone, page, office }) => {
  await phone.startWork();
  await phone.expectAllSent();
  const known = (await office.readRows('Diary')).find(({ ddid }) => ddid === '3007');
  await office.editRow('Diary', { ...known, ddcomment: 'The neighbour is away' });
  let answer = () => {};
  const held = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.context().route(
    () => true,
    async (route) => {
      if (route.request().method() === 'POST') await held;
      await route.fallback();
    },
  );
  await (await phone.appModules()).evaluate(({ storage }) => storage.set('lastBackgroundSync', '200101000000000'));

  await phone.tap('Diary');
  await expect(phone.button('Refresh')).toBeDisabled();
  await page.getByRole('button', { name: /^Tomorrow/ }).click();
  await expect(entry(phone, 'Keys are with the neighbour')).toBeVisible();
  answer();
  await expect(entry(phone, 'The neighbour is away')).toBeVisible();

  await phone.tap('Search');
  await page.getByLabel('Desc', { exact: true }).fill('no such work');
  await page.getByRole('dialog').getByRole('button', { name: 'Search' }).click();
  await expect(page.getByText('No Tasks match the current search criteria')).toBeVisible();
});

test('a task is added to a job and changed; reading it completes no other', async ({ phone, page, office }) => {
  await phone.open('diarySearch.html?call=daily');
  await press(phone, 'Lift booked', 'Start');
  await phone.expectPage('Jobs');
  await phone.open('diary.html');
  await phone.tap('Add');
  await page.getByRole('button', { name: /^Description/ }).click();
  await page.getByRole('dialog').getByText('Crating').first().click();
  await page.getByLabel('Comments', { exact: true }).fill('For the mirror');
  await phone.tap('Save');
  await openRow(phone, 'For the mirror');

  await phone.tap('Edit');
  await page.getByLabel('Details', { exact: true }).fill('<b>Screws</b><img src=x onerror="document.body.remove()">');
  await phone.tap('Save');
  await expect(page.locator('#dddebrief b')).toHaveText('Screws');
  await expect(page.locator('#dddebrief img')).toHaveCount(0);
  await page.goBack();
  await expect(entry(phone, 'Lift booked')).toContainText('Started');
  await inOffice(phone, office, { rpidnumber: 'R10234', ddtype: 'CRATE', dddiary: 'W', ddcompleted: 'N' });

  // Nor does he work for a visit that he has only read.
  for (const wayBack of [['Next >'], ['Menu', 'Job Menu']]) {
    await phone.open('diary.html');
    await openRow(phone, 'Keys are with the neighbour');
    await expect(page.getByText(/^R10234 .* - Delivery$/)).toBeVisible();
    for (const name of wayBack) await phone.tap(name);
    await expect(page.getByText(/^R10234 .* - Pack and uplift$/)).toBeVisible();
  }
});

test("a summary shows its own job's crew and goods, and without a job nobody's", async ({ phone, page }) => {
  await phone.open('diarySearch.html');
  await openRow(phone, 'Lift booked');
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
  await openRow(phone, 'Load crates for tomorrow');
  await expect(page.getByRole('region', { name: 'Origin' })).toContainText('Depot, bay 2');
  await expect(page.locator('.summarySections .card')).toHaveCount(0);
});

test('an entry without a job is completed by reading it', async ({ phone, page, office }) => {
  await phone.open('menu.html?menu=Daily&type=List');
  await phone.tap('3. Jobs');
  await press(phone, 'yearly check', 'Start');
  await expect(page.locator('.taskTitle')).toHaveText(['1. Diary entry']);
  await phone.tap('Next >');
  await expect(page.getByText('Truck 7 has its yearly check tomorrow')).toBeVisible();
  await phone.tap('Next >');
  await phone.tap('OK');
  await phone.expectPage('3. Jobs');
  await expect(entry(phone, 'Lift booked')).toBeVisible();
  await expect(entry(phone, 'yearly check').getByText('Started')).toHaveCount(0);
  await inOffice(phone, office, { ddid: '3003', ddcompleted: 'Y' });

  // Such an entry has the day's tasks once more, which must not keep the day's own from being done.
  await phone.open('menu.html?menu=Daily&type=List');
  await phone.tap('1. Vehicle check');
  await expect(page.getByText('Do all lights work?')).toBeVisible();
});
