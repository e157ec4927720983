import { takePhoto } from '../support/media';
import { expect, type Phone } from '../support/phone';
import { field, openFromJobMenu, pressButton, tapSave, topDialog } from './common';

export function inventoryScreen(phone: Phone) {
  const { page } = phone;
  const itemIn = (list: string, text: string) =>
    page.locator(`${list} .item`).filter({ has: page.getByText(text, { exact: true }) });

  async function goInto(room: string): Promise<void> {
    await page.getByRole('button', { name: /^(All Dests|Residence) / }).click();
    for (const name of ['Residence', room, 'Save & Close']) {
      await page.locator('#invDestRoomList').getByRole('button', { name, exact: true }).last().click();
    }
  }

  async function openLine(piece: string) {
    await page.locator('#inventListDiv').getByRole('searchbox').fill(piece);
    const line = itemIn('#inventoryList', piece);
    await expect(line).toBeVisible();
    // A second tap would fold its buttons away.
    if (!(await line.getByRole('button', { name: 'Edit' }).count())) await line.locator('.row').click();
    return line;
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

    async setFirstNumber(first: number): Promise<void> {
      await phone.tap('Start Numbers');
      await field(phone, 'Item Number').fill(String(first));
      await tapSave(phone);
    },

    /** One tap in the catalogue for each piece; the photo is of the last one. */
    async add(room: string, pieces: string[], { photo = false } = {}): Promise<void> {
      await phone.tap('Add');
      await goInto(room);
      for (const piece of pieces) await itemIn('#furnitureList', piece).locator('.row').click();
      // Its line opens as it is stored: a tap on it before that would fold it up again.
      await expect(page.locator('#inventTapped')).toContainText(pieces.at(-1)!);
      if (photo) {
        await phone.tap('Photo');
        await takePhoto(phone);
      }
      await phone.goBack();
      await expect(itemIn('#inventoryList', pieces.at(-1)!).first()).toBeVisible();
    },

    async pack(piece: string, material: string): Promise<void> {
      const line = await openLine(piece);
      await pressButton(line, 'Packing');
      await phone.tap(`${material} +`);
      await tapSave(phone);
      await expect(line).toContainText(material);
    },

    async noteCondition(piece: string, ...words: string[]): Promise<void> {
      const line = await openLine(piece);
      await pressButton(line, 'Condition');
      for (const word of words) await pressButton(topDialog(phone), word);
      await tapSave(phone);
      await expect(line).toContainText(words.join(' '));
    },

    /** Fills in the form behind this button. */
    async enterSizes(piece: string, form: 'Edit' | 'Crating', sizes: Record<string, string>): Promise<void> {
      await pressButton(await openLine(piece), form);
      if (form === 'Edit') await pressButton(topDialog(phone), 'Details');
      for (const [label, size] of Object.entries(sizes)) await field(phone, label).fill(size);
      await tapSave(phone);
    },

    expectItemCount: (count: number, volume = '') =>
      expect(page.locator('#InvSummary')).toContainText(`All: ${count} (${volume}`),
  };
}
