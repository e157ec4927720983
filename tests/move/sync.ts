import { expect, type Phone } from '../support/phone';

export function syncScreen(phone: Phone) {
  const { page } = phone;
  return {
    async sendAll(): Promise<void> {
      await phone.pendingSyncButton.click();
      await expect(page.locator('#syncList')).toContainText(/changes? pending/);
      await phone.tap('Send');
      await expect(phone.button('Send All')).toBeVisible();
      // Only now: soon after the network is back the phone sends by itself, and "Send" might find nothing left.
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
