import { readFile } from 'node:fs/promises';
import { findAccessibilityProblems } from '../support/accessibility';
import { pickPicture, takePhoto } from '../support/media';
import { expect, type Phone, test } from '../support/phone';

const see = (phone: Phone, text: string | RegExp) => expect(phone.page.getByText(text).first()).toBeVisible();

async function dismiss(phone: Phone, text: string | RegExp): Promise<void> {
  await see(phone, text);
  await phone.tap('OK');
}

const setting = (phone: Phone, label: string) =>
  phone.page.getByRole('listitem').filter({ has: phone.page.getByText(label, { exact: true }) });

async function pickSetting(phone: Phone, label: string, value: string): Promise<void> {
  await phone.page.getByRole('searchbox').fill(label);
  await setting(phone, label).locator('.command').click();
  await phone.page.locator('#globalActionSheet').getByRole('button', { name: value, exact: true }).click();
}

test('a setting works at once, and can be reset whether it was sent or not', async ({ phone }) => {
  const { page } = phone;
  await phone.open('settings.html');
  await page.getByRole('switch', { name: '24-hour clock' }).click();
  await pickSetting(phone, 'Language', 'German');
  await phone.expectPage('Einstellungen');
  expect(await phone.send()).toBe(true);
  // What the office now sends as this user's settings is what he chose.
  await (await phone.appModules()).evaluate(({ sync }) => sync.sendRequest({ loginSync: true }));
  await phone.expectPage('Einstellungen');
  await page.getByRole('searchbox').fill('Sprache');
  await page.getByRole('button', { name: /^(German|Deutsch)$/ }).click();
  await page
    .locator('#globalActionSheet')
    .getByRole('button', { name: /^Engli/ })
    .click();
  await phone.expectPage('Settings');
  await pickSetting(phone, 'Dates', 'MM/DD/YYYY');
  await pickSetting(phone, 'Reset to defaults', 'Reset');
  await phone.tap('OK');
  await dismiss(phone, 'Settings have now been Reset.');
  await phone.send();
  await phone.signOut();
  await phone.startWork();
  await phone.open('settings.html');
  await expect(setting(phone, 'Dates')).toContainText('DD/MM/YYYY');
  await expect(page.getByRole('switch', { name: '24-hour clock' })).toBeChecked();
});

test('every theme can be read, and a picture of his own stays behind the pages', async ({ phone }) => {
  const { page } = phone;
  for (const [theme, bar] of [
    ['Blue', 'rgb(30, 90, 160)'],
    ['Amber', 'rgb(255, 200, 0)'],
  ] as const) {
    await phone.open('settings.html?type=personalise', { job: 'R10234' });
    await pickSetting(phone, 'Theme', theme);
    await expect(page.locator('.navBarMain')).toHaveCSS('background-color', bar);
    for (const address of ['menu.html?menu=Daily&type=List', 'menu.html?menu=Tools', 'delete.html']) {
      await phone.open(address);
      expect(await findAccessibilityProblems(page, 3)).toEqual([]);
    }
  }
  await phone.open('settings.html?type=personalise');
  await pickSetting(phone, 'Theme', 'None');
  await pickSetting(phone, 'Background', 'Image');
  await setting(phone, 'Background picture').locator('.command').click();
  await pickPicture(phone, 'Choose');
  await expect(page.locator('#pages')).toHaveCSS('background-image', /blob:/);
  await page.reload();
  await expect(page.locator('#pages')).toHaveCSS('background-image', /blob:/);
});

test('a job with unsent work goes only after a warning, and stays with the office', async ({ phone, office }) => {
  await phone.open('delete.html', { job: 'R10234' });
  await phone.setOffline(true);
  await phone.addItem('R10234', 'Harp');
  await phone.tap('By: Date');
  await phone.tap('All');
  await phone.page.getByRole('checkbox', { name: /^R10234/ }).check();
  await phone.tap('Delete 1');
  await see(phone, '1 change has not been sent to the office. It will be lost.');
  await phone.tap('Yes');
  await expect(phone.page.getByText('R10234')).toHaveCount(0);
  await phone.expectAllSent();
  await phone.setOffline(false);
  await phone.send();
  expect((await office.readRows('Removal')).map(({ rnumber }) => rnumber)).toContain('R10234');
});

test('after a change of password the old one opens nothing, offline either, and unsent work is there', async ({
  phone,
  office,
}) => {
  const change = async (...passwords: string[]) => {
    for (const [place, id] of ['Old', 'New', 'Confirm'].entries())
      await phone.page.locator(`#password${id}`).fill(passwords[place]!);
    await phone.page.locator('.toolsForm').getByRole('button').click();
  };
  await phone.open('password.html');
  await change('wrong', 'piano7 ü#!', 'piano7 ü#!');
  await dismiss(phone, 'The old password is not correct.');
  await phone.addItem('R10234', 'Harp');
  await office.simulateFault({ type: 'ChangePassword', status: 503 });
  await change('practice', 'piano7 ü#!', 'piano7 ü#!');
  await dismiss(phone, 'Error Changing Password.');
  // The office takes it, but half of its answer is lost.
  await office.simulateFault({ type: 'ChangePassword', cut: true });
  await change('practice', 'piano7 ü#!', 'piano7 ü#!');
  await dismiss(phone, 'Password has been changed successfully.');
  await expect(phone.button('Login')).toBeVisible();
  await phone.setOffline(true);
  await phone.signIn();
  await see(phone, 'The username or password is incorrect.');
  await phone.setOffline(false);
  await phone.signIn('JS', 'piano7 ü#!');
  await phone.expectTodaysWork();
  await phone.send();
  expect((await office.readRows('Reminvent')).filter(({ rcdesc }) => rcdesc === 'Harp')).toHaveLength(1);
  expect(JSON.stringify(await office.readRows('Event'))).not.toContain('piano7');
});

test('a backup needs the password, goes to a file or the office, and brings unsent work to an empty device', async ({
  phone,
  office,
}) => {
  const { page } = phone;
  const backUp = async (password: string, kind: string) => {
    await phone.enterCredentials('js', password);
    await page.locator('#btnLoginRefresh').click();
    await page.locator('#globalActionSheet').getByText(kind, { exact: true }).click();
  };
  await phone.startWork('JS', { remember: true });
  await phone.signOut();
  // The phone would sign him in without it.
  await backUp('', 'Export Backup');
  await see(phone, 'Please type your password here');
  await backUp('wrong', 'Export Backup');
  await see(phone, 'The username or password is incorrect.');
  // The login page has looked for unsent work by now, and looks again only after a minute.
  const fidata = 'Ph0t'.repeat(400_000);
  await (await phone.appModules()).evaluate(
    ({ database }, fidata) => database.save('File', { rpidnumber: 'R10234', fitype: 'Photo', fidata }),
    fidata,
  );
  await (await phone.appModules()).evaluate(async ({ database }) => {
    const [room] = await database.q({ table: 'Code', conditions: [{ name: 'ccode', op: 'eq', val: 'GDN' }] });
    await database.save('Code', { tableID: room?.tableID, cdesc: 'Orchard' });
  });
  await phone.addItem('R10234', 'Harp <&> 100% 🎵');
  const download = page.waitForEvent('download');
  await backUp('practice', 'Export Backup');
  await dismiss(phone, 'Your backup has been exported.');
  const text = await readFile(await (await download).path(), 'utf8');
  await backUp('practice', 'Sync Backup');
  await dismiss(phone, 'Your backup has been exported.');
  const chunks = (await office.readRows('File')).filter(({ fitype }) => fitype === 'Backup');
  expect(chunks[0]).toMatchObject({ firef: `1 / ${chunks.length}`, fifilename: 'Tavu Backup JS' });
  expect(chunks.map((chunk) => chunk.fidata).join('') === text).toBe(true);

  const reloaded = page.waitForEvent('load');
  await (await phone.appModules()).evaluate(({ database }) => void database.deleteDb());
  await reloaded;
  const fileOf = (content: string) => ({ name: 'a.dat', mimeType: 'text/plain', buffer: Buffer.from(content) });
  const chooser = page.waitForEvent('filechooser');
  await backUp('practice', 'Import Backup');
  // Else an iPhone would lose the choice.
  expect(await (await chooser).element().evaluate(({ isConnected }) => isConnected)).toBe(true);
  await (await chooser).setFiles(fileOf(text));
  await page.getByText('Have they been sent since').waitFor();
  await phone.tap('No');
  await dismiss(phone, 'Import complete');
  await phone.expectTodaysWork();
  await phone.open('testTools.html');
  await page.getByLabel('Import Backup').setInputFiles(fileOf(text.slice(0, -9)));
  await dismiss(phone, 'This file is not a whole Tavu backup.');
  expect(await (await phone.appModules()).evaluate(({ removal }) => removal.getByRp('R10234'))).toHaveLength(1);
  await expect(phone.pendingSyncButton).toBeVisible();
  await phone.send();
  expect((await office.readRows('Reminvent')).filter(({ rcdesc }) => rcdesc === 'Harp <&> 100% 🎵')).toHaveLength(1);
  expect((await office.readRows('Code')).filter(({ cdesc }) => cdesc === 'Orchard')).toMatchObject([{ ccode: 'GDN' }]);
});

test('the small pages: a photo of no job, a claim that is not kept, a room of the survey', async ({ phone }) => {
  await phone.open('camera.html');
  await pickPicture(phone, 'Take Photo');
  await expect(phone.page.locator('#picCanvas')).toBeVisible();
  await phone.open('claim.html');
  await phone.tap('Add');
  await expect(phone.page.getByLabel('Raised By', { exact: true })).toHaveValue('JS');
  await phone.tap('Save');
  await dismiss(phone, 'Under Construction');
  await phone.open('clientSurvey.html');
  for (let step = 1; step <= 8; step++) {
    await phone.tap('Next');
    await see(phone, `Step ${step}.`);
  }
  await phone.tap('Add Room');
  await phone.page.getByText('Kitchen', { exact: true }).first().click();
  await phone.page.locator('#clientRoomList').getByText('Kitchen').click();
  await phone.tap('Add Photos');
  await takePhoto(phone);
});
