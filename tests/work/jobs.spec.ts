/*
 * Tests how jobs are found, added, edited, shown and printed on the phone, and how their changes
 * get to the office and back. Most tests act through forms and lists, and several then read the
 * office's tables to see what arrived. Small helpers find fields, sections and listed jobs, while
 * `save` also waits until the form has closed. Some tests cut the network, slow down the office or
 * change settings and data inside the running app, to reach states that tapping alone can't
 * produce.
 */
import { takePhoto } from '../support/media';
import { expect, type Office, type Phone, test } from '../support/phone';

/**
 * Looks only inside dialogs, so the same label on the page behind doesn't count. A form can have a
 * label twice, for example "Suburb" for uplift and delivery. Callers then choose with `first()` or
 * `last()`.
 */
const field = ({ page }: Phone, label: string) => page.getByRole('dialog').getByLabel(label, { exact: true });
const section = ({ page }: Phone, title: string) => page.getByRole('region', { name: title, exact: true }).last();
const listedJobs = ({ page }: Phone) => page.locator('#searchList .item');
/**
 * The number must exist in the office. Otherwise the result is undefined, in spite of its type.
 */
const readJob = async (office: Office, number: string) =>
  (await office.readRows('Removal')).find(({ rnumber }) => rnumber === number)!;

/** Leaves out the time and other data of the sync. */
const findDifferences = (before: Record<string, string>, after: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(after).filter(([name, value]) => value !== (before[name] ?? '') && !/sync|updated/.test(name)),
  );

async function selectValue(phone: Phone, label: string, value: string): Promise<void> {
  // The button's name consists of the label, a colon and the current value, so the pattern finds
  // it whatever is chosen. The label goes into the pattern as it is and must not contain special
  // characters of regular expressions.
  await phone.page.getByRole('button', { name: new RegExp(`^${label}:`) }).click();
  await phone.page.getByRole('dialog').last().getByText(value, { exact: true }).click();
}

/**
 * Waiting for the dialogs to go keeps the next step from acting on a form that is just closing.
 * Where saving is expected to bring up a message, the tests tap "Save" themselves.
 */
async function save(phone: Phone): Promise<void> {
  await phone.tap('Save');
  await expect(phone.page.getByRole('dialog')).toHaveCount(0);
}

test('a surveyor finds and edits a job, and nothing else changes in the office', async ({ phone, page, office }) => {
  // The row has to be read before the first edit, as it is the base for the comparison at the end.
  const before = await readJob(office, 'R10260');
  await phone.startWork();
  await phone.tap('Jobs');
  await page.getByRole('button', { name: /^Today \d/ }).click();
  // Shows that the filter for today has taken effect before the search narrows the list further.
  await expect(listedJobs(phone).filter({ hasText: 'R10267' })).toHaveCount(0);
  await page.getByRole('searchbox').fill('vries');
  await listedJobs(phone).getByText('R10260 - Ms Anouk DE VRIES').click();
  await phone.tap('Details');

  await section(phone, 'Notes').getByRole('button', { name: 'Edit' }).click();
  await field(phone, 'Crew Notes').fill('Desks <b>first</b>');
  await save(phone);
  // The tags must be visible as plain characters. If the app inserted the note as HTML, they would
  // be missing from the text.
  await expect(section(phone, 'Notes')).toContainText('Desks <b>first</b>');
  await section(phone, 'Delivery').getByRole('button', { name: 'Edit' }).click();
  await field(phone, 'Line 1').fill('Tannery Works, unit 11');
  await save(phone);
  await section(phone, 'Information').getByRole('button', { name: 'Edit' }).click();
  await field(phone, 'File').fill('F-7');
  await save(phone);
  await expect(section(phone, 'Delivery')).toContainText('unit 11');

  await phone.open('dsp.html?type=Addresses');
  await page.getByRole('heading', { name: 'Uplift' }).click();
  await phone.tap('Edit');
  await field(phone, 'Post').fill('WY2 7XX');
  await save(phone);
  await expect(page.locator('#dspDetails')).toContainText('WY2 7XX');

  expect(await phone.send()).toBe(true);
  // `rmeters` is the volume. The app keeps it up to date by itself.
  const { rmeters: _, ...changed } = findDifferences(before, await readJob(office, 'R10260'));
  // `toEqual` allows no further columns, so an edit that also altered something else would fail.
  // Each of the four edits accounts for one column: the delivery line for `rtadd1`, and the uplift
  // postcode for `rfpost`.
  expect(changed).toEqual({
    rsmspecial: 'Desks <b>first</b>',
    rtadd1: 'Tannery Works, unit 11',
    rfile: 'F-7',
    rfpost: 'WY2 7XX',
  });
});

test('a job that was added without a network gets its number from the office, with its addresses and its survey', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('jobs.html?action=Add');
  // The first "Suburb" belongs to the uplift address and the last one to the delivery address, as
  // the rows in the office show later.
  await field(phone, 'Name').first().fill('Moreau');
  await field(phone, 'First Name').fill('Luc');
  await field(phone, 'Suburb').first().fill('Hallbrook');
  await field(phone, 'Suburb').last().fill('Westerby');
  await selectValue(phone, 'Type', 'Household');
  await phone.setOffline(true);
  await phone.tap('Edit Number');
  // This job is already on the phone, so the number can be refused without a network.
  await field(phone, 'Number').fill('R10234');
  await phone.tap('Save');
  await expect(page.getByRole('alertdialog')).toContainText('Number R10234 is already being used.');
  await phone.tap('OK');
  // A provisional number, which the office replaces when the job is sent.
  await field(phone, 'Number').fill('999999');
  await save(phone);
  await expect(listedJobs(phone)).toHaveText([/999999 - Luc MOREAU/]);

  await phone.setOffline(false);
  // Sending may not succeed at once after the network returns, so it is repeated until it does.
  await expect.poll(() => phone.send()).toBe(true);
  // The new number isn't known yet, so the job is looked up by its name, stored as last name,
  // slash, first name.
  const { rnumber } = (await office.readRows('Removal')).find(({ rname }) => rname === 'Moreau/Luc')!;
  const readRowsOfJob = async (table: string) =>
    (await office.readRows(table)).filter((row) => row.rpidnumber === rnumber);
  // Both addresses must have moved from 999999 to the new number. The order counts here: uplift
  // first, then delivery.
  expect(await readRowsOfJob('Custcon')).toMatchObject([
    { cctype: 'Uplift', ccsuburb: 'Hallbrook', cccountry: 'United Kingdom' },
    { cctype: 'Delivery', ccname: 'Moreau/Luc' },
  ]);
  expect(await readRowsOfJob('Diary')).toMatchObject([{ ddkeyaction: 'Survey', ddassigned: 'JS' }]);
  await expect(listedJobs(phone)).toHaveText([new RegExp(`${rnumber} - Luc MOREAU`)]);
  await expect(page.getByText(`${rnumber} - Moreau`)).toBeVisible();

  await phone.tap(`Open ${rnumber}`);
  await expect(phone.button('Details')).toBeVisible();
  // The back button does nothing while the menu is still loading.
  await expect(page.getByLabel('Please wait')).toHaveCount(0);
  // The list was opened with `action=Add`. Going back to it must show the list without bringing up
  // the form for a new job again.
  await page.goBack();
  await expect(listedJobs(phone)).toHaveCount(1);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('if the office has another customer under the number of a new job, the new one gets another number', async ({
  phone,
  page,
  office,
}) => {
  // Kept to prove at the end that the other customer's job was left untouched.
  const before = await readJob(office, 'R10102');
  await phone.open('jobs.html?action=Add');
  await field(phone, 'Name').first().fill('Moreau');
  await field(phone, 'Suburb').first().fill('Hallbrook');
  await field(phone, 'Suburb').last().fill('Westerby');
  await selectValue(phone, 'Type', 'Household');
  await phone.setOffline(true);
  // The phone doesn't have the other job, so it accepts the number.
  await phone.tap('Edit Number');
  await field(phone, 'Number').fill('R10102');
  await phone.tap('Save');
  await expect(phone.button('Save')).toHaveCount(0);
  // The item is stored under the disputed number before anything is sent. It has to follow its job
  // when the number changes.
  await phone.open('inventory.html', { job: 'R10102' });
  await phone.addItem('R10102', 'Harp');

  await phone.setOffline(false);
  // The result isn't checked, because this attempt is meant to end in the question about the
  // number.
  await phone.send();
  await expect(page.getByRole('alertdialog')).toContainText('Job R10102 belongs to another customer.');
  await phone.tap('Another Number');
  await save(phone);
  await phone.expectPage('Job Search');
  // The item reaches the office some time after the new number is saved, so the table is read
  // repeatedly until the harp is there.
  await expect
    .poll(async () => (await office.readRows('Reminvent')).some(({ rcdesc }) => rcdesc === 'Harp'))
    .toBe(true);
  const { rnumber } = (await office.readRows('Removal')).find(({ rlast }) => rlast === 'Moreau')!;
  const harp = (await office.readRows('Reminvent')).find(({ rcdesc }) => rcdesc === 'Harp')!;
  expect(harp.rpidnumber).toBe(rnumber);
  // Compares the whole row, so neither the new customer's name nor the addresses may have slipped
  // into the existing job.
  expect(await readJob(office, 'R10102')).toEqual(before);
  await expect(page.getByText(`${rnumber} - Moreau`).first()).toBeVisible();
  await phone.expectAllSent();
});

test('"Refresh" gets a job that the office has changed, and the search finds it', async ({ phone, page, office }) => {
  await phone.open('jobs.html');
  // The row is changed after the page has opened, so the phone still has the old suburb. Only a
  // refresh can make the search find "farfield", which also shows that upper and lower case don't
  // matter.
  await office.editRow('Removal', { ...(await readJob(office, 'R10251')), rtsub: 'Farfield' });
  await phone.tap('Refresh');
  await page.getByRole('searchbox').fill('farfield');
  await expect(listedJobs(phone)).toHaveText([/R10251/]);
  await page.getByRole('searchbox').fill('');
  await phone.tap('Search');
  // Automatic correction on a phone's keyboard could turn a place name into another word.
  await expect(field(phone, 'To')).toHaveAttribute('autocorrect', 'off');
  await field(phone, 'To').fill('nowhere');
  // The page behind has a "Search" button too, the one that opened this form, so the click is
  // limited to the dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Search', exact: true }).click();
  await expect(page.getByText('No Jobs match the current search criteria')).toBeVisible();
});

test('the end of a refresh opens no second search form over the one that the user is filling in', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('jobs.html');
  // The slow answer keeps the refresh running while the user opens the form and types.
  await office.simulateFault({ type: 'FinaliseSync', slow: 60_000 });
  await phone.tap('Refresh');
  await phone.tap('Search');
  await field(phone, 'To').fill('nowhere');
  // Removes the delay, so the refresh can end while the form is open.
  await office.simulateFault({});
  await phone.expectAllSent();
  // One dialog means that no second form has opened. The search below then finds nothing, which
  // shows that "nowhere" is still in the field.
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await page.getByRole('dialog').getByRole('button', { name: 'Search', exact: true }).click();
  await expect(page.getByText('No Jobs match the current search criteria')).toBeVisible();
});

test('internal notes are hidden until the user asks for them, and always if the office wants it', async ({
  phone,
  page,
}) => {
  const internalNote = page.getByText('Paid the deposit.');
  await phone.open('jobNotes.html?isEnabled=true', { job: 'R10234' });
  // With `isEnabled=true` the page opens the form at once. Cancelling it leaves the plain view of
  // the notes.
  await expect(field(phone, 'Crew Notes')).toBeVisible();
  await phone.tap('Cancel');
  await expect(page.getByText('Lift booked for 9:15.')).toBeVisible();
  await expect(internalNote).toBeHidden();
  await phone.tap('Show Internal Notes');
  await expect(internalNote).toBeVisible();

  // The settings change while the note is on the screen. It must vanish without a reload, although
  // the user has just asked for it.
  await (await phone.appModules()).evaluate(({ setSetting }) => {
    setSetting('JobNotesShowInternal', 'No');
    setSetting('JobAmendNotes', 'Yes');
  });
  await expect(internalNote).toBeHidden();
  await phone.tap('Edit');
  // With `JobAmendNotes` the crew's field takes only an addition. The summary must then have the
  // old text followed by the new one, with white space between them.
  await field(phone, 'Crew (Append)').fill('Bring the long ramp.');
  await expect(field(phone, 'Internal')).toHaveCount(0);
  await save(phone);
  await phone.open('jobSummary.html');
  await expect(section(phone, 'Notes')).toContainText(/oak floor in the hall\.\s+Bring the long ramp\./);
  await expect(internalNote).toBeHidden();
});

test('if the phone ends the app while notes are being typed, the form has them again', async ({ phone, page }) => {
  await phone.open('jobNotes.html', { job: 'R10234' });
  await phone.tap('Edit');
  await field(phone, 'Crew Notes').fill('The key is with the neighbour.');
  // Imitates the event that a browser sends when the page is being left. The form is still open
  // and unsaved at this point.
  await page.evaluate(() => dispatchEvent(new Event('pagehide')));
  // The phone gives an app in the background a moment to finish, before it ends the app.
  await phone.waitUntilStored('The key is with the neighbour.');
  await page.reload();
  await phone.expectTodaysWork();
  await phone.open('jobNotes.html', { job: 'R10234' });
  // The page itself still has the old note. The typed text is only a draft, which comes back in
  // the form and becomes the note when it is saved.
  await expect(page.getByText('oak floor')).toBeVisible();
  await phone.tap('Edit');
  await expect(field(phone, 'Crew Notes')).toHaveValue('The key is with the neighbour.');
  await save(phone);
  await expect(page.getByText('The key is with the neighbour.')).toBeVisible();
});

test('the job summary shows only sections with data of its job, and its buttons take photos, call and e-mail', async ({
  phone,
  page,
}) => {
  const heading = (name: string) => page.getByRole('heading', { name, exact: true });
  // Without a current job there is nothing to sum up, so the page offers the search instead.
  await phone.open('jobSummary.html', { job: '' });
  await expect(phone.button('Find a job')).toBeVisible();
  await phone.open('jobSummary.html?again', { job: 'R10234' });
  for (const name of ['Additional Addresses', 'Tasks', 'Labour', 'Estimated Inventory']) {
    await expect(heading(name)).toBeVisible();
  }
  await expect(phone.button('Edit')).toHaveCount(0);

  const storageAddress = page.locator('#jobSummaryAddress');
  await storageAddress.getByRole('button', { name: 'Photo' }).click();
  await takePhoto(phone);
  await expect(storageAddress.getByRole('button', { name: 'Images' })).toHaveText('1');

  // The app starts a call by a click on a link that begins with "tel:".
  const calledNumber = page.evaluate(
    () =>
      new Promise((resolve) =>
        document.addEventListener('click', (event) => {
          // Clicks on other elements, such as the app's own button, are ignored, and the promise
          // goes on waiting for the link.
          if (!(event.target instanceof HTMLAnchorElement)) return;
          // Keeps the browser from following the link, which it would try to hand to a telephone
          // app.
          event.preventDefault();
          resolve(event.target.href);
        }),
      ),
  );
  // The listener above is set up without waiting for its result, since it settles only after this
  // click. The number in the link has no space, unlike the one on the button.
  await phone.button('Call 07700 900234').first().click();
  expect(await calledNumber).toBe('tel:07700900234');
  await section(phone, 'Uplift').getByRole('button', { name: 'Email' }).click();
  await expect(page.getByLabel('Subject')).toHaveValue('R10234');

  await phone.open('jobSummary.html', { job: 'R10251' });
  // Waits until the second job is drawn. On an empty page the check for the hidden heading would
  // pass too early.
  await expect(heading('Tasks').or(heading('Information')).first()).toBeVisible();
  await expect(heading('Additional Addresses')).toBeHidden();
});

test('a printed job summary has all 400 items, although the screen draws only the visible ones', async ({
  phone,
  page,
}) => {
  await phone.startWork();
  // Writes the 400 items straight into the app's database, as entering them by hand would take far
  // too long. The job is made current before the summary opens, so the page finds them.
  await (await phone.appModules()).evaluate(async ({ bench, database, bb, print, navigate, setCurrentRemoval }) => {
    await database.save(
      'Remcost',
      Array.from({ length: 400 }, (_, index) => ({ ...bench.createItem(index + 1, 'R10251'), rcinvent: 'Y' })),
    );
    await setCurrentRemoval('R10251');
    bb.set('popupCircle', print.print);
    await navigate.toPage('jobSummary.html');
  });
  await phone.tap('Print');
  // The printed copy is in a frame of its own. Counting there shows that it doesn't depend on
  // which rows the screen has drawn.
  await expect(page.frameLocator('#printFrame').locator('#jobSummaryInventoryAct .item')).toHaveCount(400);
});

test('a job can have several addresses of one type, and waybills and follow-ups open from their lists', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('dsp.html?type=Addresses', { job: 'R10234' });
  await phone.tap('Add');
  await selectValue(phone, 'Type', 'Storage');
  await field(phone, 'Suburb').fill('Westerby');
  await selectValue(phone, 'Country', 'Ireland');
  await expect(page.getByRole('button', { name: 'Country: Ireland' })).toBeVisible();
  // The address is misspelt on purpose, so that correcting it shows that a second address of the
  // same type can be edited.
  await field(phone, 'Email').fill('store@exampel.org');
  await save(phone);
  // The job already has a storage address, so the new one is listed with a 2.
  await page.getByRole('heading', { name: 'Storage 2' }).click();
  await phone.tap('Edit');
  await field(phone, 'Email').fill('store@example.org');
  await save(phone);
  await expect(page.getByText('store@example.org')).toBeVisible();
  await phone.open('dsp.html');
  await expect(page.getByRole('heading', { name: 'Neighbour' })).toBeVisible();

  await phone.open('waybills.html');
  await page.getByText('Household goods to Utrecht').click();
  await expect(section(phone, 'Destination')).toContainText('Van Dijk');
  await (await phone.appModules()).evaluate(({ database, setSetting }) => {
    setSetting('DateDisplayFormat', 'MM/DD/YYYY');
    // The date is stored with the day first. With the setting above, 31/01/27 must appear as
    // 01/31/27. The promise is returned so that the test waits until the row is saved.
    return database.save('Waybill', { rpidnumber: 'R10267', wcontainers: 'ULD 88', weta: '31/01/27' });
  });
  await phone.open('waybillDetails.html', { job: 'R10267' });
  for (const text of ['LNTU 448120-3', 'ULD 88', '01/31/27']) await expect(page.getByText(text)).toBeVisible();

  await phone.open('followup.html');
  // The office now answers with an error. The refresh must report it, and the jobs already on the
  // phone must still be found.
  await office.simulateFault({ status: 503, times: 9 });
  await phone.tap('Refresh');
  await expect(page.getByText('The jobs could not be refreshed.')).toBeVisible();
  await page.getByRole('searchbox').fill('okafor');
  await page.getByText('R10251 - Mr Tom OKAFOR').click();
  await expect(section(phone, 'Information')).toContainText('R10251');

  await phone.open('jobs.html');
  await phone.tap('Sort');
  await phone.tap('Sort by Name');
  await expect(listedJobs(phone).first()).not.toContainText('R10234');
  // The name of the button only has to begin with "Week", so the same pattern finds it before and
  // after the choice.
  await page.getByRole('button', { name: /^Week/ }).click();
  await phone.tap('Last Week');
  await expect(page.getByRole('button', { name: /^Week/ })).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('searchbox').fill('R10234');
  // The search works within the chosen week, so a job from another time isn't found even by its
  // number.
  await expect(listedJobs(phone)).toHaveCount(0);
});

test("the job's notes can be edited from the inventory, and the internal ones hidden", async ({ phone, page }) => {
  await phone.open('inventory.html', { job: 'R10234' });
  await phone.button('Notes').first().click();
  await expect(field(phone, 'Internal Notes')).toHaveValue(/Paid the deposit/);
  await phone.tap('Hide Internal Notes');
  // Only the field goes away, while the form stays open with the crew's notes.
  await expect(field(phone, 'Internal Notes')).toHaveCount(0);
  await field(phone, 'Crew Notes').fill('Use the side door.');
  await save(phone);
  await phone.open('jobDetails.html');
  await expect(page.getByText('Use the side door.')).toBeVisible();
  // Saving without the hidden field must not empty the internal notes, so the job's details still
  // show them.
  await expect(page.getByText('Paid the deposit.')).toBeVisible();
});
