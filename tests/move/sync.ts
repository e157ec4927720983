import { expect, type Phone } from '../support/phone';

export function syncScreen(phone: Phone) {
  const { page } = phone;
  return {
    /** Call this while the phone is offline. */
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
