import { takePhoto } from '../support/media';
import { expect, type Office, type Phone, test } from '../support/phone';

const field = ({ page }: Phone, label: string) => page.getByRole('dialog').getByLabel(label, { exact: true });
const block = ({ page }: Phone, name: string) => page.getByRole('region', { name, exact: true }).last();
const listed = ({ page }: Phone) => page.locator('#searchList .item');
const jobIn = async (office: Office, number: string) =>
  (await office.readRows('Removal')).find(({ rnumber }) => rnumber === number)!;

/** The columns in which the office's job differs from what it was, apart from its book-keeping. */
const differences = (before: Record<string, string>, after: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(after).filter(([name, value]) => value !== (before[name] ?? '') && !/sync|updated/.test(name)),
  );

async function pick(phone: Phone, label: string, choice: string): Promise<void> {
  await phone.page.getByRole('button', { name: new RegExp(`^${label}:`) }).click();
  await phone.page.getByRole('dialog').last().getByText(choice, { exact: true }).click();
}

async function save(phone: Phone): Promise<void> {
  await phone.tap('Save');
  await expect(phone.page.getByRole('dialog')).toHaveCount(0);
}

test("a surveyor finds today's job, and the office gets his changes and no others", async ({ phone, page, office }) => {
  const before = await jobIn(office, 'R10260');
  await phone.startWork();
  await phone.tap('Jobs');
  await page.getByRole('button', { name: /^Today \d/ }).click();
  await expect(listed(phone).filter({ hasText: 'R10267' })).toHaveCount(0);
  await page.getByRole('searchbox').fill('vries');
  await listed(phone).getByText('R10260 - Ms Anouk DE VRIES').click();
  await phone.tap('Details');

  await block(phone, 'Notes').getByRole('button', { name: 'Edit' }).click();
  await field(phone, 'Crew Notes').fill('Desks <b>first</b>');
  await save(phone);
  await expect(block(phone, 'Notes')).toContainText('Desks <b>first</b>');
  await block(phone, 'Delivery').getByRole('button', { name: 'Edit' }).click();
  await field(phone, 'Line 1').fill('Tannery Works, unit 11');
  await save(phone);
  await block(phone, 'Information').getByRole('button', { name: 'Edit' }).click();
  await field(phone, 'File').fill('F-7');
  await save(phone);
  await expect(block(phone, 'Delivery')).toContainText('unit 11');

  await phone.open('dsp.html?type=Addresses');
  await page.getByRole('heading', { name: 'Uplift' }).click();
  await phone.tap('Edit');
  await field(phone, 'Post').fill('WY2 7XX');
  await save(phone);
  await expect(page.locator('#dspDetails')).toContainText('WY2 7XX');

  expect(await phone.send()).toBe(true);
  const { rmeters: _, ...changed } = differences(before, await jobIn(office, 'R10260'));
  expect(changed).toEqual({
    rsmspecial: 'Desks <b>first</b>',
    rtadd1: 'Tannery Works, unit 11',
    rfile: 'F-7',
    rfpost: 'WY2 7XX',
  });
});

test('a job added without a network is whole, and follows the number that the office gives it', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('jobs.html?action=Add');
  await field(phone, 'Name').first().fill('Moreau');
  await field(phone, 'First Name').fill('Luc');
  await field(phone, 'Suburb').first().fill('Hallbrook');
  await field(phone, 'Suburb').last().fill('Westerby');
  await pick(phone, 'Type', 'Household');
  await phone.setOffline(true);
  await phone.tap('Edit Number');
  await field(phone, 'Number').fill('R10234');
  await phone.tap('Save');
  await expect(page.getByRole('alertdialog')).toContainText('Number R10234 is already being used.');
  await phone.tap('OK');
  await field(phone, 'Number').fill('999999');
  await save(phone);
  await expect(listed(phone)).toHaveText([/999999 - Luc MOREAU/]);

  await phone.setOffline(false);
  await expect.poll(() => phone.send()).toBe(true);
  const { rnumber } = (await office.readRows('Removal')).find(({ rname }) => rname === 'Moreau/Luc')!;
  const ofJob = async (table: string) => (await office.readRows(table)).filter((row) => row.rpidnumber === rnumber);
  expect(await ofJob('Custcon')).toMatchObject([
    { cctype: 'Uplift', ccsuburb: 'Hallbrook', cccountry: 'United Kingdom' },
    { cctype: 'Delivery', ccname: 'Moreau/Luc' },
  ]);
  expect(await ofJob('Diary')).toMatchObject([{ ddkeyaction: 'Survey', ddassigned: 'JS' }]);
  await expect(listed(phone)).toHaveText([new RegExp(`${rnumber} - Luc MOREAU`)]);
  await expect(page.getByText(`${rnumber} - Moreau`)).toBeVisible();

  await phone.tap(`Open ${rnumber}`);
  await expect(phone.button('Details')).toBeVisible();
  // Back does nothing while the menu is still being read.
  await expect(page.getByLabel('Please wait')).toHaveCount(0);
  await page.goBack();
  await expect(listed(phone)).toHaveCount(1);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a job under a number that the office has given already gets another, and its customer keeps his own', async ({
  phone,
  page,
  office,
}) => {
  const before = await jobIn(office, 'R10102');
  await phone.open('jobs.html?action=Add');
  await field(phone, 'Name').first().fill('Moreau');
  await field(phone, 'Suburb').first().fill('Hallbrook');
  await field(phone, 'Suburb').last().fill('Westerby');
  await pick(phone, 'Type', 'Household');
  await phone.setOffline(true);
  await phone.tap('Edit Number');
  await field(phone, 'Number').fill('R10102');
  await phone.tap('Save');
  await expect(phone.button('Save')).toHaveCount(0);
  await phone.open('inventory.html', { job: 'R10102' });
  await phone.addItem('R10102', 'Harp');

  await phone.setOffline(false);
  await phone.send();
  await expect(page.getByRole('alertdialog')).toContainText('Job R10102 belongs to another customer.');
  await phone.tap('Another Number');
  await save(phone);
  await phone.expectPage('Job Search');
  await expect
    .poll(async () => (await office.readRows('Reminvent')).some(({ rcdesc }) => rcdesc === 'Harp'))
    .toBe(true);
  const { rnumber } = (await office.readRows('Removal')).find(({ rlast }) => rlast === 'Moreau')!;
  const harp = (await office.readRows('Reminvent')).find(({ rcdesc }) => rcdesc === 'Harp')!;
  expect(harp.rpidnumber).toBe(rnumber);
  expect(await jobIn(office, 'R10102')).toEqual(before);
  await expect(page.getByText(`${rnumber} - Moreau`).first()).toBeVisible();
  await phone.expectAllSent();
});

test('Refresh fetches what the office has changed, and the search form finds it', async ({ phone, page, office }) => {
  await phone.open('jobs.html');
  await office.editRow('Removal', { ...(await jobIn(office, 'R10251')), rtsub: 'Farfield' });
  await phone.tap('Refresh');
  await page.getByRole('searchbox').fill('farfield');
  await expect(listed(phone)).toHaveText([/R10251/]);
  await page.getByRole('searchbox').fill('');
  await phone.tap('Search');
  await expect(field(phone, 'To')).toHaveAttribute('autocorrect', 'off');
  await field(phone, 'To').fill('nowhere');
  await page.getByRole('dialog').getByRole('button', { name: 'Search', exact: true }).click();
  await expect(page.getByText('No Jobs match the current search criteria')).toBeVisible();
});

test('who fills in the search form while the jobs are refreshed gets no second one over it', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('jobs.html');
  await office.simulateFault({ type: 'FinaliseSync', slow: 60_000 });
  await phone.tap('Refresh');
  await phone.tap('Search');
  await field(phone, 'To').fill('nowhere');
  await office.simulateFault({});
  await phone.expectAllSent();
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await page.getByRole('dialog').getByRole('button', { name: 'Search', exact: true }).click();
  await expect(page.getByText('No Jobs match the current search criteria')).toBeVisible();
});

test('internal notes show only when asked for, and only where the office allows it', async ({ phone, page }) => {
  const internal = page.getByText('Paid the deposit.');
  await phone.open('jobNotes.html?isEnabled=true', { job: 'R10234' });
  await expect(field(phone, 'Crew Notes')).toBeVisible();
  await phone.tap('Cancel');
  await expect(page.getByText('Lift booked for 9:15.')).toBeVisible();
  await expect(internal).toBeHidden();
  await phone.tap('Show Internal Notes');
  await expect(internal).toBeVisible();

  await (await phone.appModules()).evaluate(({ setSetting }) => {
    setSetting('JobNotesShowInternal', 'No');
    setSetting('JobAmendNotes', 'Yes');
  });
  await expect(internal).toBeHidden();
  await phone.tap('Edit');
  await field(phone, 'Crew (Append)').fill('Bring the long ramp.');
  await expect(field(phone, 'Internal')).toHaveCount(0);
  await save(phone);
  await phone.open('jobSummary.html');
  await expect(block(phone, 'Notes')).toContainText(/oak floor in the hall\.\s+Bring the long ramp\./);
  await expect(internal).toBeHidden();
});

test('notes that were being typed when the system ended the app are in their form again', async ({ phone, page }) => {
  await phone.open('jobNotes.html', { job: 'R10234' });
  await phone.tap('Edit');
  await field(phone, 'Crew Notes').fill('The key is with the neighbour.');
  await page.evaluate(() => dispatchEvent(new Event('pagehide')));
  // The system leaves an app that was put away a moment to finish.
  await phone.waitUntilStored('The key is with the neighbour.');
  await page.reload();
  await phone.expectTodaysWork();
  await phone.open('jobNotes.html', { job: 'R10234' });
  await expect(page.getByText('oak floor')).toBeVisible();
  await phone.tap('Edit');
  await expect(field(phone, 'Crew Notes')).toHaveValue('The key is with the neighbour.');
  await save(phone);
  await expect(page.getByText('The key is with the neighbour.')).toBeVisible();
});

test('the summary has the sections of its own job, and its buttons work', async ({ phone, page }) => {
  const heading = (name: string) => page.getByRole('heading', { name, exact: true });
  await phone.open('jobSummary.html', { job: '' });
  await expect(phone.button('Find a job')).toBeVisible();
  await phone.open('jobSummary.html?again', { job: 'R10234' });
  for (const name of ['Additional Addresses', 'Tasks', 'Labour', 'Estimated Inventory']) {
    await expect(heading(name)).toBeVisible();
  }
  await expect(phone.button('Edit')).toHaveCount(0);

  const storage = page.locator('#jobSummaryAddress');
  await storage.getByRole('button', { name: 'Photo' }).click();
  await takePhoto(phone);
  await expect(storage.getByRole('button', { name: 'Images' })).toHaveText('1');

  const dialled = page.evaluate(
    () =>
      new Promise((tell) =>
        document.addEventListener('click', (tap) => {
          if (!(tap.target instanceof HTMLAnchorElement)) return;
          tap.preventDefault();
          tell(tap.target.href);
        }),
      ),
  );
  await phone.button('Call 07700 900234').first().click();
  expect(await dialled).toBe('tel:07700900234');
  await block(phone, 'Uplift').getByRole('button', { name: 'Email' }).click();
  await expect(page.getByLabel('Subject')).toHaveValue('R10234');

  await phone.open('jobSummary.html', { job: 'R10251' });
  await expect(heading('Tasks').or(heading('Information')).first()).toBeVisible();
  await expect(heading('Additional Addresses')).toBeHidden();
});

test('a printed summary has every line, also those far out of sight', async ({ phone, page }) => {
  await phone.startWork();
  await (await phone.appModules()).evaluate(async ({ bench, database, bb, print, navigate, setCurrentRemoval }) => {
    await database.save(
      'Remcost',
      Array.from({ length: 400 }, (_, at) => ({ ...bench.createItem(at + 1, 'R10251'), rcinvent: 'Y' })),
    );
    await setCurrentRemoval('R10251');
    bb.set('popupCircle', print.print);
    await navigate.toPage('jobSummary.html');
  });
  await phone.tap('Print');
  await expect(page.frameLocator('#printFrame').locator('#jobSummaryInventoryAct .item')).toHaveCount(400);
});

test('a further address is numbered, and the other lists lead to their pages', async ({ phone, page, office }) => {
  await phone.open('dsp.html?type=Addresses', { job: 'R10234' });
  await phone.tap('Add');
  await pick(phone, 'Type', 'Storage');
  await field(phone, 'Suburb').fill('Westerby');
  await pick(phone, 'Country', 'Ireland');
  await expect(page.getByRole('button', { name: 'Country: Ireland' })).toBeVisible();
  await field(phone, 'Email').fill('store@exampel.org');
  await save(phone);
  await page.getByRole('heading', { name: 'Storage 2' }).click();
  await phone.tap('Edit');
  await field(phone, 'Email').fill('store@example.org');
  await save(phone);
  await expect(page.getByText('store@example.org')).toBeVisible();
  await phone.open('dsp.html');
  await expect(page.getByRole('heading', { name: 'Neighbour' })).toBeVisible();

  await phone.open('waybills.html');
  await page.getByText('Household goods to Utrecht').click();
  await expect(block(phone, 'Destination')).toContainText('Van Dijk');
  await (await phone.appModules()).evaluate(({ database, setSetting }) => {
    setSetting('DateDisplayFormat', 'MM/DD/YYYY');
    return database.save('Waybill', { rpidnumber: 'R10267', wcontainers: 'ULD 88', weta: '31/01/27' });
  });
  await phone.open('waybillDetails.html', { job: 'R10267' });
  for (const text of ['LNTU 448120-3', 'ULD 88', '01/31/27']) await expect(page.getByText(text)).toBeVisible();

  await phone.open('followup.html');
  await office.simulateFault({ status: 503, times: 9 });
  await phone.tap('Refresh');
  await expect(page.getByText('The jobs could not be refreshed.')).toBeVisible();
  await page.getByRole('searchbox').fill('okafor');
  await page.getByText('R10251 - Mr Tom OKAFOR').click();
  await expect(block(phone, 'Information')).toContainText('R10251');

  await phone.open('jobs.html');
  await phone.tap('Sort');
  await phone.tap('Sort by Name');
  await expect(listed(phone).first()).not.toContainText('R10234');
  await page.getByRole('button', { name: /^Week/ }).click();
  await phone.tap('Last Week');
  await expect(page.getByRole('button', { name: /^Week/ })).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('searchbox').fill('R10234');
  await expect(listed(phone)).toHaveCount(0);
});

test("the inventory opens the job's notes, and can put the internal ones away", async ({ phone, page }) => {
  await phone.open('inventory.html', { job: 'R10234' });
  await phone.button('Notes').first().click();
  await expect(field(phone, 'Internal Notes')).toHaveValue(/Paid the deposit/);
  await phone.tap('Hide Internal Notes');
  await expect(field(phone, 'Internal Notes')).toHaveCount(0);
  await field(phone, 'Crew Notes').fill('Use the side door.');
  await save(phone);
  await phone.open('jobDetails.html');
  await expect(page.getByText('Use the side door.')).toBeVisible();
  await expect(page.getByText('Paid the deposit.')).toBeVisible();
});
