/*
 * Plays through the sync page when sending succeeds, gets cut off, is cancelled or is partly
 * refused, and when a single job is received. The shared setup leaves two unsent changes of
 * R10251, a note and an item, and stops the timers first so that no regular sync sends them before
 * the test does. After each action, the tests compare the dialog or the list with what should
 * still be pending, and some also check the rows in the office.
 */
import { expect, test } from '../support/phone';

// Each journey starts on the sync page, with two pending changes of one job.
test.beforeEach(async ({ phone }) => {
  await phone.startWork();
  await phone.stopTimers();
  await phone.saveJobNote('R10251', 'Dog in the garden');
  await phone.addItem('R10251', 'Harp');
  await phone.open('sync.html');
});

test('if a reply gets lost, the dialog says what is still pending, and the next try doesn’t send it twice', async ({
  phone,
  page,
  office,
}) => {
  const dialog = page.locator('#syncModal');
  // The note and the harp belong to the same job, so the list shows one entry with the number 2.
  // The `s` flag lets the pattern match across line breaks.
  await expect(page.locator('#syncList')).toContainText(/R10251.*2 changes pending/s);
  // The office stores the changes, but the phone never gets the whole reply and must treat them as
  // unsent. The second try therefore sends a harp that already exists, and the office must still
  // end up with one.
  await office.simulateFault({ cut: true });
  await phone.tap('Send');
  await phone.tap('Send All');
  await phone.tap('OK');
  await expect(dialog.getByRole('heading')).toHaveText('Sync Not Complete');
  await expect(dialog.getByRole('status')).toContainText('Still waiting on this device');
  await phone.tap('Close');

  await phone.tap('Send');
  await phone.tap('Send All');
  await expect(dialog.getByRole('heading')).toHaveText('Sync Complete');
  await phone.tap('Details');
  await expect(dialog).toContainText('Mode: Send');
  // The details describe the request to the user, and the password that was used to sign in must
  // not appear in them.
  await expect(dialog).not.toContainText('practice');
  await phone.tap('Close');
  await expect(page.getByText('Nothing to Sync')).toBeVisible();
  expect((await office.readRows('Reminvent')).filter(({ rcdesc }) => rcdesc === 'Harp')).toHaveLength(1);
});

test('a cancelled sync keeps the changes, and removing them from the list needs a confirmation', async ({
  phone,
  page,
  office,
}) => {
  // The reply takes 30 seconds, which leaves time to confirm and to cancel while the request is
  // still on its way.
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

test('"Send Jobs Only" sends neither files nor other changes, and a file that the office refuses stays in the list', async ({
  phone,
  page,
  office,
}) => {
  await (await phone.appModules()).evaluate(async ({ database }) => {
    // A rating is neither part of a job nor a file. After "Send Jobs Only", the two changes of
    // R10251 are gone, while this one and the picture remain: changes 1, files 1.
    await database.save('Rating', { rpidnumber: '2026-03-01' });
    await database.save('File', { rpidnumber: 'R10251', fifilename: 'gate.jpg', fidata: 'AAAA' });
  });
  await phone.tap('Send');
  await phone.tap('Send Jobs Only');
  await expect(page.locator('#syncModal').getByRole('status')).toContainText('changes 1, files 1');
  await phone.tap('Close');
  // The office answers, but with an empty list of files. The app must take that as a refusal and
  // keep the picture, so the count stays at 1.
  await office.simulateFault({ type: 'File', error: '{"File":[]}' });
  await phone.tap('Send gate.jpg');
  await phone.tap('Yes');
  await expect(page.getByRole('alertdialog')).toContainText('The File could not be sent');
  await phone.tap('OK');
  await expect(page.locator('#syncModal').getByRole('status')).toContainText('files 1');
});

test('a job that isn’t on the phone can be received by its number', async ({ phone, page, office }) => {
  const officeJobs = await office.readRows('Removal');
  // Comparing both lists finds a job that the office has but the phone hasn't. The test data must
  // contain at least one, or there is no number to ask for.
  const jobsOnPhone = await (await phone.appModules()).evaluate(({ removal }) => removal.get({}));
  const missingJob = officeJobs.find((job) => !jobsOnPhone.some(({ rnumber }) => rnumber === job.rnumber))!;
  const missingNumber = missingJob.rnumber!;
  await page.getByLabel('Job Number:').fill(missingNumber);
  await phone.tap('Receive');
  await expect(page.getByRole('heading', { name: 'Sync Complete' })).toBeVisible();
  await phone.tap('Close');
  await expect(page.getByRole('button', { name: missingNumber })).toContainText('Received');
});

test('the user reads which change the office has refused and why, and all other changes are sent', async ({
  phone,
  page,
  office,
}) => {
  const dialog = page.locator('#syncModal');
  await phone.saveJobNote('R10234', 'Ring twice');
  // The sync page was already open when the third change was saved. Leaving it and coming back
  // opens the page with that change, too.
  await phone.open('index.html');
  await phone.open('sync.html');
  // The user sees the reason without the leading word, and with the job and the item in front:
  // "FALSE No harps, please." becomes "R10251, Harp: No harps, please."
  await office.simulateFault({ type: 'Reminvent', error: 'FALSE No harps, please.', times: 99 });
  for (const name of ['Send', 'Yes', 'Send All']) await phone.tap(name);
  await expect(page.getByText('R10251, Harp: No harps, please.')).toBeVisible();
  await phone.tap('OK');
  await expect(dialog.getByRole('heading')).toHaveText('Sync Not Complete');
  // Of three pending changes, only the harp is refused. The two notes must have left the phone, so
  // one change remains.
  await expect(dialog.getByRole('status')).toContainText('changes 1, files 0');
  // An empty list in flatMap adds nothing, so jobs without a note drop out.
  const notes = (await office.readRows('Removal')).flatMap(({ rsmspecial }) => rsmspecial || []);
  expect(notes).toEqual(expect.arrayContaining(['Ring twice', 'Dog in the garden']));
});
