import { expect, type Phone } from '../support/phone';

/** The page on which the user sends the pending changes. */
export function syncScreen(phone: Phone) {
  const { page } = phone;
  return {
    /** Sends all changes that were made without a network, and waits until the office has them. */
    async sendAll(): Promise<void> {
      await phone.pendingSyncButton.click();
      await expect(page.locator('#syncList')).toContainText(/changes? pending/);
      await phone.tap('Send');
      await expect(phone.button('Send All')).toBeVisible();
      // Go online only now. The app also sends by itself soon afterwards, so that "Send" might find nothing pending.
      await phone.setOffline(false);
      await page.waitForFunction(() => navigator.onLine);
      await phone.tap('Send All');
      await expect(page.locator('#syncModal').getByRole('heading')).toHaveText('Sync Complete');
      await phone.tap('Close');
    },

    async expectNothingPending(): Promise<void> {
      await expect(page.getByText('Nothing to Sync')).toBeVisible();
      await phone.expectAllSent();
    },
  };
}
