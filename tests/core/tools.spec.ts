/*
 * Tries out the tool pages: settings, themes, deleting jobs, changing the password, backups, and
 * the pages for photos, claims and surveys. Small helpers wait for a text, close a message and
 * change a setting. Most results are checked outside the page that caused them, in the office,
 * after a new login or after a reload, because a page could show a value that was never stored or
 * sent.
 */
import { readFile } from 'node:fs/promises';
import { findAccessibilityProblems } from '../support/accessibility';
import { pickPicture, takePhoto } from '../support/media';
import { expect, type Phone, test } from '../support/phone';

const expectText = (phone: Phone, text: string | RegExp) => expect(phone.page.getByText(text).first()).toBeVisible();

/**
 * Checks the text before it taps OK, so an unexpected message fails the test instead of being
 * closed unseen.
 */
async function closeMessage(phone: Phone, text: string | RegExp): Promise<void> {
  await expectText(phone, text);
  await phone.tap('OK');
}

/**
 * Takes the label as a whole text. A partial match could also find rows that merely mention the
 * word.
 */
const settingRow = (phone: Phone, label: string) =>
  phone.page.getByRole('listitem').filter({ has: phone.page.getByText(label, { exact: true }) });

/**
 * Searches for the label, opens the choices of that row, and taps the value. Label and value must
 * be in the language that the app shows at the moment, which is why the change back from German is
 * written out below.
 */
async function changeSetting(phone: Phone, label: string, value: string): Promise<void> {
  await phone.page.getByRole('searchbox').fill(label);
  await settingRow(phone, label).locator('.command').click();
  await phone.page.locator('#globalActionSheet').getByRole('button', { name: value, exact: true }).click();
}

test('a changed setting has an effect at once, comes back from the office, and can be reset to the default', async ({
  phone,
}) => {
  const { page } = phone;
  await phone.open('settings.html');
  // The switch starts switched on, so this click turns it off. The reset has to turn it on again.
  await page.getByRole('switch', { name: '24-hour clock' }).click();
  await changeSetting(phone, 'Language', 'German');
  await phone.expectPage('Einstellungen');
  // The office must have the new settings before they are requested back. Otherwise the reply
  // would bring the earlier ones.
  expect(await phone.send()).toBe(true);
  // At the next login, the server sends the settings of this user back. The language stays.
  await (await phone.appModules()).evaluate(({ sync }) => sync.sendRequest({ loginSync: true }));
  await phone.expectPage('Einstellungen');
  await page.getByRole('searchbox').fill('Sprache');
  await page.getByRole('button', { name: /^(German|Deutsch)$/ }).click();
  await page
    .locator('#globalActionSheet')
    .getByRole('button', { name: /^Engli/ })
    .click();
  await phone.expectPage('Settings');
  // Moves the date format away from DD/MM/YYYY, so that the reset has something to undo.
  await changeSetting(phone, 'Dates', 'MM/DD/YYYY');
  await changeSetting(phone, 'Reset to defaults', 'Reset');
  await phone.tap('OK');
  await closeMessage(phone, 'Settings have now been Reset.');
  // The next login receives the settings from the office. If the reset stayed on the phone,
  // MM/DD/YYYY would come back.
  await phone.send();
  await phone.signOut();
  await phone.startWork();
  await phone.open('settings.html');
  await expect(settingRow(phone, 'Dates')).toContainText('DD/MM/YYYY');
  await expect(page.getByRole('switch', { name: '24-hour clock' })).toBeChecked();
});

test('texts are readable with each colour theme, and the user’s own background picture survives a restart', async ({
  phone,
}) => {
  const { page } = phone;
  for (const [theme, headerColour] of [
    ['Blue', 'rgb(30, 90, 160)'],
    ['Amber', 'rgb(255, 200, 0)'],
  ] as const) {
    // Opened again for each theme, because the checks below end on another page.
    await phone.open('settings.html?type=personalise', { job: 'R10234' });
    await changeSetting(phone, 'Theme', theme);
    await expect(page.locator('.navBarMain')).toHaveCSS('background-color', headerColour);
    for (const address of ['menu.html?menu=Daily&type=List', 'menu.html?menu=Tools', 'delete.html']) {
      await phone.open(address);
      expect(await findAccessibilityProblems(page, 3)).toEqual([]);
    }
  }
  await phone.open('settings.html?type=personalise');
  await changeSetting(phone, 'Theme', 'None');
  await changeSetting(phone, 'Background', 'Image');
  await settingRow(phone, 'Background picture').locator('.command').click();
  await pickPicture(phone, 'Choose');
  await expect(page.locator('#pages')).toHaveCSS('background-image', /blob:/);
  // A blob address ends with the page that created it. After the reload, the app must make a new
  // one from the stored picture.
  await page.reload();
  await expect(page.locator('#pages')).toHaveCSS('background-image', /blob:/);
});

test('a job with unsent changes is deleted from the phone only after a warning, and never from the office', async ({
  phone,
  office,
}) => {
  await phone.open('delete.html', { job: 'R10234' });
  // Keeps the harp from being sent, so the warning has exactly one change to count.
  await phone.setOffline(true);
  await phone.addItem('R10234', 'Harp');
  await phone.tap('By: Date');
  await phone.tap('All');
  await phone.page.getByRole('checkbox', { name: /^R10234/ }).check();
  await phone.tap('Delete 1');
  await expectText(phone, '1 change has not been sent to the office. It will be lost.');
  await phone.tap('Yes');
  await expect(phone.page.getByText('R10234')).toHaveCount(0);
  // Deleting the job must also drop its unsent change, or the phone would try to send an item of a
  // job that it no longer has.
  await phone.expectAllSent();
  await phone.setOffline(false);
  await phone.send();
  // Checked after sending with a network, when a deletion passed on by mistake would have removed
  // the row in the office.
  expect((await office.readRows('Removal')).map(({ rnumber }) => rnumber)).toContain('R10234');
});

test('after a change of password, the old one is refused even offline, and unsent changes are still there', async ({
  phone,
  office,
}) => {
  // The position of each password selects its field: the first goes to #passwordOld, the second to
  // #passwordNew, the third to #passwordConfirm.
  const changePassword = async (...passwords: [oldPassword: string, newPassword: string, confirmation: string]) => {
    for (const [index, id] of ['Old', 'New', 'Confirm'].entries())
      await phone.page.locator(`#password${id}`).fill(passwords[index]!);
    await phone.page.locator('.toolsForm').getByRole('button').click();
  };
  await phone.open('password.html');
  await changePassword('wrong', 'piano7 ü#!', 'piano7 ü#!');
  await closeMessage(phone, 'The old password is not correct.');
  // Left unsent across the change of password. The last login has to find it and send it once.
  await phone.addItem('R10234', 'Harp');
  // This failure leaves the old password valid, so the next try starts from it again.
  await office.simulateFault({ type: 'ChangePassword', status: 503 });
  await changePassword('practice', 'piano7 ü#!', 'piano7 ü#!');
  await closeMessage(phone, 'Error Changing Password.');
  // The server changes the password, but only half of its reply arrives.
  await office.simulateFault({ type: 'ChangePassword', cut: true });
  await changePassword('practice', 'piano7 ü#!', 'piano7 ü#!');
  // The broken reply can't confirm anything, so the app has to find out in another way that the
  // new password is valid.
  await closeMessage(phone, 'Password has been changed successfully.');
  await expect(phone.button('Login')).toBeVisible();
  // Without a network, only the phone itself can refuse the old password. What it keeps for
  // checking must have changed, too.
  await phone.setOffline(true);
  await phone.signIn();
  await expectText(phone, 'The username or password is incorrect.');
  await phone.setOffline(false);
  await phone.signIn('JS', 'piano7 ü#!');
  await phone.expectTodaysWork();
  await phone.send();
  expect((await office.readRows('Reminvent')).filter(({ rcdesc }) => rcdesc === 'Harp')).toHaveLength(1);
  // The app reports events to the office, and the new password must not be part of them.
  expect(JSON.stringify(await office.readRows('Event'))).not.toContain('piano7');
});

test('a backup needs the password, is saved as a file or sent to the office, and restores unsent changes', async ({
  phone,
  office,
}) => {
  const { page } = phone;
  const selectBackupAction = async (password: string, action: string) => {
    await phone.enterCredentials('js', password);
    await page.locator('#btnLoginRefresh').click();
    await page.locator('#globalActionSheet').getByText(action, { exact: true }).click();
  };
  await phone.startWork('JS', { remember: true });
  await phone.signOut();
  // The phone remembers the password for the login, but not for a backup.
  await selectBackupAction('', 'Export Backup');
  await expectText(phone, 'Please type your password here');
  await selectBackupAction('wrong', 'Export Backup');
  await expectText(phone, 'The username or password is incorrect.');
  // The login page has sent all pending changes by now. It looks for new ones only after a minute, so these stay
  // unsent.
  const fidata = 'Ph0t'.repeat(400_000);
  // Four characters repeated 400,000 times give a file of 1.6 million. It is handed over as an
  // argument, because a function that runs in the page can't see the variables of the test.
  await (await phone.appModules()).evaluate(
    ({ database }, fidata) => database.save('File', { rpidnumber: 'R10234', fitype: 'Photo', fidata }),
    fidata,
  );
  await (await phone.appModules()).evaluate(async ({ database }) => {
    // Changes an existing code by its tableID and gives only the new description. The check at the
    // end expects the row to have kept GDN, so the other columns must survive both the save and
    // the backup.
    const [room] = await database.q({ table: 'Code', conditions: [{ name: 'ccode', op: 'eq', val: 'GDN' }] });
    await database.save('Code', { tableID: room?.tableID, cdesc: 'Orchard' });
  });
  // Angle brackets, an ampersand, a percent sign and an emoji show whether a step of the backup
  // escapes or cuts the text wrongly.
  await phone.addItem('R10234', 'Harp <&> 100% 🎵');
  // The wait starts before the tap. A download that began earlier than the wait would be missed.
  const download = page.waitForEvent('download');
  await selectBackupAction('practice', 'Export Backup');
  await closeMessage(phone, 'Your backup has been exported.');
  const text = await readFile(await (await download).path(), 'utf8');
  await selectBackupAction('practice', 'Sync Backup');
  await closeMessage(phone, 'Your backup has been exported.');
  const chunks = (await office.readRows('File')).filter(({ fitype }) => fitype === 'Backup');
  expect(chunks[0]).toMatchObject({ firef: `1 / ${chunks.length}`, fifilename: 'Tavu Backup JS' });
  // The pieces must give the exported file again when joined in order. Comparing to true keeps a
  // failure from printing millions of characters.
  expect(chunks.map((chunk) => chunk.fidata).join('') === text).toBe(true);

  const reloaded = page.waitForEvent('load');
  // Deleting the database reloads the page, which would break off a call that is still being
  // waited for. So the call returns at once, and the test waits for the load event instead.
  await (await phone.appModules()).evaluate(({ database }) => void database.deleteDb());
  await reloaded;
  const createBackupFile = (content: string) => ({
    name: 'a.dat',
    mimeType: 'text/plain',
    buffer: Buffer.from(content),
  });
  const chooser = page.waitForEvent('filechooser');
  await selectBackupAction('practice', 'Import Backup');
  // The file field must be on the page. Otherwise, an iPhone would forget the selected file.
  expect(await (await chooser).element().evaluate(({ isConnected }) => isConnected)).toBe(true);
  await (await chooser).setFiles(createBackupFile(text));
  await page.getByText('Have they been sent since').waitFor();
  // Says that the changes in the backup have not been sent since, so the app must put them back as
  // pending.
  await phone.tap('No');
  await closeMessage(phone, 'Import complete');
  await phone.expectTodaysWork();
  await phone.open('testTools.html');
  // Without its last nine characters, the file is incomplete. The import must refuse it before it
  // touches anything: the job is still there once, and its changes are still pending.
  await page.getByLabel('Import Backup').setInputFiles(createBackupFile(text.slice(0, -9)));
  await closeMessage(phone, 'This file is not a whole Tavu backup.');
  expect(await (await phone.appModules()).evaluate(({ removal }) => removal.getByRp('R10234'))).toHaveLength(1);
  await expect(phone.pendingSyncButton).toBeVisible();
  await phone.send();
  expect((await office.readRows('Reminvent')).filter(({ rcdesc }) => rcdesc === 'Harp <&> 100% 🎵')).toHaveLength(1);
  expect((await office.readRows('Code')).filter(({ cdesc }) => cdesc === 'Orchard')).toMatchObject([{ ccode: 'GDN' }]);
});

test('the pages for a photo without a job, for a claim and for the survey of a customer work', async ({ phone }) => {
  await phone.open('camera.html');
  await pickPicture(phone, 'Take Photo');
  await expect(phone.page.locator('#picCanvas')).toBeVisible();
  await phone.open('claim.html');
  await phone.tap('Add');
  await expect(phone.page.getByLabel('Raised By', { exact: true })).toHaveValue('JS');
  await phone.tap('Save');
  await closeMessage(phone, 'Under Construction');
  await phone.open('clientSurvey.html');
  // Waits for the text of each step before the next tap, so a step that is skipped or doesn't open
  // is noticed at its number.
  for (let step = 1; step <= 8; step++) {
    await phone.tap('Next');
    await expectText(phone, `Step ${step}.`);
  }
  await phone.tap('Add Room');
  await phone.page.getByText('Kitchen', { exact: true }).first().click();
  // The first tap adds the kitchen to the rooms of the customer, and this one selects it there, so
  // that the photo has a room to belong to.
  await phone.page.locator('#clientRoomList').getByText('Kitchen').click();
  await phone.tap('Add Photos');
  await takePhoto(phone);
});
