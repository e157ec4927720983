/*
 * Enters new jobs and moves diary entries from start to completion. The diary actions can follow
 * one another in any place with the navigation bar, because they first go back to today's jobs and
 * then look for the row with the comment.
 */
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
    // The form has a suburb for both ends of the move: the first field is the origin, the last the
    // destination.
    await field(phone, 'Suburb').first().fill(from);
    await field(phone, 'Suburb').last().fill(to);
    await pickFromList(phone, 'Type', 'Household');
    await tapSave(phone);
    // Given an array, toHaveText demands exactly one item in the list. Upper and lower case don't
    // matter.
    await expect(phone.page.locator('#searchList .item')).toHaveText([new RegExp(last, 'i')]);
  },
});

/** Entries are found by their comments, such as "Lift booked for 9:15". */
export function diaryScreen(phone: Phone) {
  async function openDiary(): Promise<void> {
    await pressButton(phone.page.getByRole('navigation'), 'Today');
    await phone.tap('3. Jobs');
  }
  return {
    async start(comment: string): Promise<void> {
      await openDiary();
      await pressButton(rowWithText(phone, comment), 'Start');
      await phone.expectPage('Jobs');
    },

    /** Returns to the tasks of a started entry. */
    async resume(comment: string): Promise<void> {
      await openDiary();
      await expect(rowWithText(phone, comment)).toContainText('Started');
      // Tap the comment, not the "Started" button, which would complete the entry.
      await rowWithText(phone, comment).getByText(comment).click();
      await phone.expectPage('Jobs');
    },

    async complete(comment: string): Promise<void> {
      await openDiary();
      await pressButton(rowWithText(phone, comment), 'Started');
      await expect(rowWithText(phone, comment)).toContainText('Completed');
    },
  };
}
