/*
 * Drives the pages for materials, working hours and charges, on behalf of the journey through a
 * whole move. Each function opens its own page from the menu, so it can be called from wherever
 * the menu is within reach, and ends by waiting for a visible result. Without that wait, the next
 * step could start too early.
 */
import { expect, type Phone } from '../support/phone';
import { field, openFromJobMenu, openTask, pressButton, rowWithText, tapSave } from './common';

export const materialsScreen = (phone: Phone) => ({
  async book(material: string, usedCount: number): Promise<void> {
    await openTask(phone, 'Packing materials');
    await phone.tap('Add');
    await phone.tap('Select');
    const picker = phone.page.getByRole('dialog', { name: 'Add Materials' });
    await picker.getByText(material).click();
    await pressButton(picker, 'Add 1');
    const counter = rowWithText(phone, material).getByRole('button', { name: /^Used/ });
    // Each click adds one, so the name of the button ends as "Used 2 +" for two. The pattern above
    // leaves the number open, and therefore still finds the button while it changes.
    await counter.click({ clickCount: usedCount });
    await expect(counter).toHaveAccessibleName(`Used ${usedCount} +`);
  },
});

export const timesScreen = (phone: Phone) => ({
  /** The office has planned the start. */
  async book(name: string, start: string, finish: string): Promise<void> {
    // One person can have several lines in a day, such as 07:00 and 12:00, so the start is needed
    // to tell them apart. The locator searches only when it is used, after the page has opened.
    const line = phone.page.locator('#timesheetList .row').filter({ hasText: name }).filter({ hasText: start });
    await openTask(phone, 'Times');
    await line.click();
    await phone.tap('Edit');
    await field(phone, 'Finish').fill(finish);
    await field(phone, 'Finish').blur();
    await phone.tap('Save');
    await phone.tap('Update');
    await expect(line).toContainText(finish);
  },
});

export const accountScreen = (phone: Phone) => ({
  async charge(service: string, rate: string): Promise<void> {
    await openFromJobMenu(phone, 'Account');
    await phone.tap('Add');
    const lookup = phone.page.getByRole('dialog', { name: 'Lookup' });
    await lookup.getByText(service, { exact: true }).click();
    await pressButton(lookup, 'Add');
    await rowWithText(phone, service).click();
    await phone.tap('Edit');
    await field(phone, 'Rate').fill(rate);
    await tapSave(phone);
    await expect(rowWithText(phone, 'Total Charges')).toContainText(rate);
  },

  async takePayment(payer: string, amount: string): Promise<void> {
    await openTask(phone, 'Account');
    await phone.tap('Receipt');
    await field(phone, 'Received From').fill(payer);
    await field(phone, 'Amount').fill(amount);
    await phone.tap('Save');
    await expect(phone.page.locator('#reportTitle')).toHaveText('Receipt');
  },
});
