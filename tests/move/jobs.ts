import { expect, type Phone } from '../support/phone';
import { field, openFromDrawer, pickFromList, pressButton, rowWithText, tapSave } from './common';

interface NewJob {
  first: string;
  last: string;
  from: string;
  to: string;
}

export const jobsScreen = (phone: Phone) => ({
  async add({ first, last, from, to }: NewJob): Promise<void> {
    await openFromDrawer(phone, 'Add Job');
    await field(phone, 'Name').first().fill(last);
    await field(phone, 'First Name').fill(first);
    await field(phone, 'Suburb').first().fill(from);
    await field(phone, 'Suburb').last().fill(to);
    await pickFromList(phone, 'Type', 'Household');
    await tapSave(phone);
    await expect(phone.page.locator('#searchList .item')).toHaveText([new RegExp(last, 'i')]);
  },
});

/** Entries are told apart by what the office has noted on them. */
export function diaryScreen(phone: Phone) {
  async function open(): Promise<void> {
    await pressButton(phone.page.getByRole('navigation'), 'Today');
    await phone.tap('3. Jobs');
  }
  return {
    async start(note: string): Promise<void> {
      await open();
      await pressButton(rowWithText(phone, note), 'Start');
      await phone.expectPage('Jobs');
    },

    /** After a new start of the app, a tap on the entry leads back to its tasks. */
    async resume(note: string): Promise<void> {
      await open();
      await expect(rowWithText(phone, note)).toContainText('Started');
      await rowWithText(phone, note).getByText(note).click();
      await phone.expectPage('Jobs');
    },

    async complete(note: string): Promise<void> {
      await open();
      await pressButton(rowWithText(phone, note), 'Started');
      await expect(rowWithText(phone, note)).toContainText('Completed');
    },
  };
}
