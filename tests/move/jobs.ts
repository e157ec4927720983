import { expect, type Phone } from '../support/phone';
import { field, fromDrawer, pick, press, row, save } from './common';

interface NewJob {
  first: string;
  last: string;
  from: string;
  to: string;
}

export const jobsOn = (phone: Phone) => ({
  async add({ first, last, from, to }: NewJob): Promise<void> {
    await fromDrawer(phone, 'Add Job');
    await field(phone, 'Name').first().fill(last);
    await field(phone, 'First Name').fill(first);
    await field(phone, 'Suburb').first().fill(from);
    await field(phone, 'Suburb').last().fill(to);
    await pick(phone, 'Type', 'Household');
    await save(phone);
    await expect(phone.page.locator('#searchList .item')).toHaveText([new RegExp(last, 'i')]);
  },
});

/** Entries are told apart by what the office has noted on them. */
export function diaryOn(phone: Phone) {
  async function open(): Promise<void> {
    await press(phone.page.getByRole('navigation'), 'Today');
    await phone.tap('3. Jobs');
  }
  return {
    async start(note: string): Promise<void> {
      await open();
      await press(row(phone, note), 'Start');
      await phone.seePage('Jobs');
    },

    /** After a new start of the app, a tap on the entry leads back to its tasks. */
    async resume(note: string): Promise<void> {
      await open();
      await expect(row(phone, note)).toContainText('Started');
      await row(phone, note).getByText(note).click();
      await phone.seePage('Jobs');
    },

    async complete(note: string): Promise<void> {
      await open();
      await press(row(phone, note), 'Started');
      await expect(row(phone, note)).toContainText('Completed');
    },
  };
}
