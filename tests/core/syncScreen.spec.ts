import { expect, test } from '../support/phone';

test.beforeEach(async ({ phone }) => {
  await phone.startWork();
  await phone.stopTimers();
  await phone.saveJobNote('R10251', 'Dog in the garden');
  await phone.addItem('R10251', 'Harp');
  await phone.open('sync.html');
});

test('after a lost answer the window says what waits, and a second try sends it once', async ({
  phone,
  page,
  office,
}) => {
  const window = page.locator('#syncModal');
  await expect(page.locator('#syncList')).toContainText(/R10251.*2 changes pending/s);
  await office.simulateFault({ cut: true });
  await phone.tap('Send');
  await phone.tap('Send All');
  await phone.tap('OK');
  await expect(window.getByRole('heading')).toHaveText('Sync Not Complete');
  await expect(window.getByRole('status')).toContainText('Still waiting on this device');
  await phone.tap('Close');

  await phone.tap('Send');
  await phone.tap('Send All');
  await expect(window.getByRole('heading')).toHaveText('Sync Complete');
  await phone.tap('Details');
  await expect(window).toContainText('Mode: Send');
  await expect(window).not.toContainText('practice');
  await phone.tap('Close');
  await expect(page.getByText('Nothing to Sync')).toBeVisible();
  expect((await office.readRows('Reminvent')).filter(({ rcdesc }) => rcdesc === 'Harp')).toHaveLength(1);
});

test('a cancelled send keeps its changes; taking them off the list asks first', async ({ phone, page, office }) => {
  await office.simulateFault({ slow: 30_000 });
  await page.getByRole('button', { name: /^Send R10251/ }).click();
  await phone.tap('Yes');
  await phone.tap('Cancel Sync');
  await phone.tap('OK');
  await expect(page.getByRole('alertdialog')).toContainText(/Sync was cancelled.\s+Still waiting/);
  await phone.tap('OK');
  await page.getByRole('button', { name: /^R10251/ }).click();
  await phone.tap('Remove from list');
  await expect(page.getByRole('alertdialog')).toContainText('The office will never get these changes.');
  await phone.tap('Yes');
  await expect(page.locator('#syncList')).not.toContainText('R10251');
});

test('"Send Jobs Only" leaves the other changes, and a file that the office refuses stays too', async ({
  phone,
  page,
  office,
}) => {
  await (await phone.appModules()).evaluate(async ({ database }) => {
    await database.save('Rating', { rpidnumber: '2026-03-01' });
    await database.save('File', { rpidnumber: 'R10251', fifilename: 'gate.jpg', fidata: 'AAAA' });
  });
  await phone.tap('Send');
  await phone.tap('Send Jobs Only');
  await expect(page.locator('#syncModal').getByRole('status')).toContainText('changes 1, files 1');
  await phone.tap('Close');
  await office.simulateFault({ type: 'File', error: '{"File":[]}' });
  await phone.tap('Send gate.jpg');
  await phone.tap('Yes');
  await expect(page.getByRole('alertdialog')).toContainText('The File could not be sent');
  await phone.tap('OK');
  await expect(page.locator('#syncModal').getByRole('status')).toContainText('files 1');
});

test('a job is received by its number', async ({ phone, page, office }) => {
  const jobs = await office.readRows('Removal');
  const here = await (await phone.appModules()).evaluate(({ removal }) => removal.get({}));
  const other = jobs.find((job) => !here.some(({ rnumber }) => rnumber === job.rnumber))!.rnumber!;
  await page.getByLabel('Job Number:').fill(other);
  await phone.tap('Receive');
  await expect(page.getByRole('heading', { name: 'Sync Complete' })).toBeVisible();
  await phone.tap('Close');
  await expect(page.getByRole('button', { name: other })).toContainText('Received');
});

test('what the office refuses is named with its reason, and all else goes', async ({ phone, page, office }) => {
  const window = page.locator('#syncModal');
  await phone.saveJobNote('R10234', 'Ring twice');
  await phone.open('index.html');
  await phone.open('sync.html');
  await office.simulateFault({ type: 'Reminvent', error: 'FALSE No harps, please.', times: 99 });
  for (const name of ['Send', 'Yes', 'Send All']) await phone.tap(name);
  await expect(page.getByText('R10251, Harp: No harps, please.')).toBeVisible();
  await phone.tap('OK');
  await expect(window.getByRole('heading')).toHaveText('Sync Not Complete');
  await expect(window.getByRole('status')).toContainText('changes 1, files 0');
  const notes = (await office.readRows('Removal')).flatMap(({ rsmspecial }) => rsmspecial || []);
  expect(notes).toEqual(expect.arrayContaining(['Ring twice', 'Dog in the garden']));
});
