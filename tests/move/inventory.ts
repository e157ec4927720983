/*
 * Taps its way through the inventory page as a user would, and waits for visible results so that
 * the next action finds a settled page. The page has an estimated and an actual list; the actions
 * below work on whichever is open. Packing, conditions and sizes all go the same way: search for
 * the item, select it so that its buttons show, fill in the form and save.
 */
import { takePhoto } from '../support/media';
import { expect, type Phone } from '../support/phone';
import { field, openFromJobMenu, pressButton, tapSave, topDialog } from './common';

export function inventoryScreen(phone: Phone) {
  const { page } = phone;
  // The exact match keeps "Chair" from also finding an item called "Dining chair".
  const itemIn = (list: string, text: string) =>
    page.locator(`${list} .item`).filter({ has: page.getByText(text, { exact: true }) });

  async function selectRoom(room: string): Promise<void> {
    await page.getByRole('button', { name: /^(All Dests|Residence) / }).click();
    for (const name of ['Residence', room, 'Save & Close']) {
      // A name can occur on several buttons, and a click on more than one match would fail.
      await page.locator('#invDestRoomList').getByRole('button', { name, exact: true }).last().click();
    }
  }

  async function selectItem(description: string) {
    await page.locator('#inventListDiv').getByRole('searchbox').fill(description);
    const item = itemIn('#inventoryList', description);
    // Has to come before count(), which doesn't wait and would give 0 for an unfinished list. It
    // also fails if two items match, so the description must be unique in the list.
    await expect(item).toBeVisible();
    // If the item is selected already, another tap would hide its buttons.
    const isSelected = !!(await item.getByRole('button', { name: 'Edit' }).count());
    if (!isSelected) await item.locator('.row').click();
    return item;
  }

  return {
    async openEstimate(): Promise<void> {
      await openFromJobMenu(phone, 'Inventory');
      await phone.expectPage('Estimated Inventory');
    },

    async switchToActual(): Promise<void> {
      await phone.tap('Est');
      await phone.tap('Actual');
      await phone.expectPage('Actual Inventory');
    },

    async setFirstNumber(firstNumber: number): Promise<void> {
      await phone.tap('Start Numbers');
      await field(phone, 'Item Number').fill(String(firstNumber));
      await tapSave(phone);
    },

    /** With `photo`, takes a photo of the last item. */
    async add(room: string, descriptions: string[], { photo = false } = {}): Promise<void> {
      // Needs at least one description, because the last one is used to wait for the result.
      await phone.tap('Add');
      await selectRoom(room);
      for (const description of descriptions) await itemIn('#furnitureList', description).locator('.row').click();
      // Wait until the last item is stored. Only then is it selected, and a tap before that would unselect it.
      await expect(page.locator('#inventTapped')).toContainText(descriptions.at(-1)!);
      if (photo) {
        await phone.tap('Photo');
        await takePhoto(phone);
      }
      await phone.goBack();
      // Items with this description may have been there before, hence first(). This shows that the
      // list is back, not that the item is new.
      await expect(itemIn('#inventoryList', descriptions.at(-1)!).first()).toBeVisible();
    },

    async pack(description: string, material: string): Promise<void> {
      const item = await selectItem(description);
      await pressButton(item, 'Packing');
      await phone.tap(`${material} +`);
      await tapSave(phone);
      await expect(item).toContainText(material);
    },

    async noteCondition(description: string, ...words: string[]): Promise<void> {
      const item = await selectItem(description);
      await pressButton(item, 'Condition');
      for (const word of words) await pressButton(topDialog(phone), word);
      await tapSave(phone);
      // The words have to appear in the order in which they were tapped, separated by spaces.
      await expect(item).toContainText(words.join(' '));
    },

    /** With "Crating", enters the size of a crate for the item. */
    async enterSizes(description: string, form: 'Edit' | 'Crating', sizes: Record<string, string>): Promise<void> {
      await pressButton(await selectItem(description), form);
      // The edit form has its size fields behind "Details", while the crating form shows them at
      // once.
      if (form === 'Edit') await pressButton(topDialog(phone), 'Details');
      for (const [label, size] of Object.entries(sizes)) await field(phone, label).fill(size);
      await tapSave(phone);
    },

    // The parenthesis after the count keeps 3 from matching 30. The closing one is left out, so 3
    // and "1.74" look for "All: 3 (1.74", and the volume may be omitted.
    expectItemCount: (count: number, volume = '') =>
      expect(page.locator('#InvSummary')).toContainText(`All: ${count} (${volume}`),
  };
}
