import { expect, test } from '../support/phone';

// This page shows every part of the UI kit, so that all of them are tested where somebody uses them.
test.beforeEach(({ phone }) => phone.open('test.html'));

test('a form can be filled in with the keyboard, and keeps its entries while a list is open over it', async ({
  page,
}) => {
  const item = page.locator('#testList .item').filter({ hasText: '3. Book box' }).first();
  const form = page.getByRole('dialog', { name: 'Edit Item' });
  const edit = item.getByRole('button', { name: 'Edit' });
  await edit.press('Enter');
  await form.getByLabel('Description').fill('');
  await form.getByRole('button', { name: 'Save' }).press('Enter');
  await expect(form.getByRole('alert')).toContainText('Say what it is');
  await form.getByLabel('Description').fill('Harp');

  const room = form.getByRole('button', { name: 'Room: ' });
  await room.press('Enter');
  await expect(page.getByRole('dialog', { name: 'Room' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(room).toBeFocused();
  await room.press('Enter');
  await page.getByRole('button', { name: 'Garage' }).press('Enter');
  await expect(room).toHaveAccessibleName('Room: Garage');

  await form.getByRole('button', { name: 'Save' }).press('Enter');
  await expect(form).toBeHidden();
  await page.getByRole('searchbox').fill('harp');
  await expect(page.locator('#testList .row:visible')).toHaveCount(1);
  await expect(page.locator('#testList')).toContainText('Garage (1)');
});

test('the buttons of a row use its current values, and a double tap on "Save" presses nothing below the form', async ({
  page,
}) => {
  const form = page.getByRole('dialog', { name: 'Edit Item' });
  const rename = async (oldName: string, newName: string) => {
    await page.locator('.expansion').getByRole('button', { name: 'Edit' }).click();
    await expect(form.getByLabel('Description')).toHaveValue(oldName);
    await form.getByLabel('Description').fill(newName);
    await form.getByRole('button', { name: 'Save' }).dblclick();
    await expect(form).toBeHidden();
  };
  await page.getByText('7. Wardrobe', { exact: true }).click();
  await rename('7. Wardrobe', 'Harp');
  await rename('Harp', 'Harp in its case');
  await expect(page.getByRole('heading', { name: 'Catalogue' })).toBeVisible();
});

test('the back button closes the top layer first: a question, then the menu below it, then the page', async ({
  page,
  phone,
}) => {
  const menuButton = page.getByRole('button', { name: 'Menu' });
  const menu = page.getByRole('dialog', { name: 'Menu' });
  const question = page.getByRole('alertdialog', { name: 'Check Internet' });
  await menuButton.click();
  await expect(menu).toBeVisible();
  await phone.setOffline(true);
  await (await phone.appModules()).evaluate(({ navigate }) => void navigate.checkConnection(true));
  await expect(question).toBeVisible();
  await page.goBack();
  await expect(question).toBeHidden();
  await expect(menu).toBeVisible();
  await page.goBack();
  await expect(menu).toBeHidden();
  await expect(menuButton).toBeFocused();
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Home' })).toBeVisible();
});

test('a field shows its stored value, and keeps a typed text even if the user leaves the page at once', async ({
  page,
  phone,
}) => {
  await phone.tap('Fields');
  const checkbox = page.getByRole('checkbox', { name: 'checkboxInput' });
  const wasTicked = await checkbox.isChecked();
  await page.getByText('checkboxInput', { exact: true }).dblclick();
  await expect(checkbox).toBeChecked({ checked: !wasTicked });
  await page.getByLabel('textInput', { exact: true }).pressSequentially('Half a word');
  await page.goBack();
  await phone.expectPage('Home');
  await phone.open('test.html');
  await expect(page.getByLabel('textInput', { exact: true })).toHaveValue('Half a word');
});

test('a list of 5,000 rows can be scrolled to its end and searched', async ({ page, phone }) => {
  await phone.tap('5,000 rows');
  await phone.tap('Last');
  await expect(page.getByText('4997. Wardrobe', { exact: true })).toBeInViewport();
  await page.getByRole('searchbox').fill('2502.');
  await expect(page.locator('#testList .item')).toHaveText(/2502. Wardrobe/);
});

test('a tap on the edge of a long toolbar scrolls to its hidden buttons, and presses none of them', async ({
  page,
}) => {
  const toolbar = page.locator('#testView > .toolbar');
  await expect(toolbar.getByRole('button').last()).not.toBeInViewport({ ratio: 1 });
  const { width = 0 } = (await toolbar.boundingBox()) ?? {};
  await toolbar.tap({ position: { x: width - 12, y: 24 } });
  await expect(toolbar.getByRole('button').first()).not.toBeInViewport({ ratio: 1 });
  await expect(page.locator('.layer')).toHaveCount(0);
});
