/*
 * Runs a report of the open job, then reads, signs or prints it. Call run first: the other actions
 * work on the report that it leaves on the page.
 */
import { sign } from '../support/media';
import { expect, type Phone } from '../support/phone';
import { openFromJobMenu } from './common';

export function reportsScreen(phone: Phone) {
  const { page } = phone;
  return {
    async run(title: string): Promise<void> {
      await openFromJobMenu(phone, 'Report');
      await phone.tap(title);
      await phone.tap('Run');
      await expect(page.locator('#reportTitle')).toHaveText(title);
    },

    expectText: (text: string) => expect(page.locator('#divReportPrint')).toContainText(text),

    async signAsCustomer(): Promise<void> {
      const box = page.getByRole('group', { name: 'Client Signature' }).getByRole('button');
      await box.click();
      await sign(phone);
      // The picture inside the box shows that the signature has been taken over into the report.
      await expect(box.getByRole('img')).toBeVisible();
    },

    async showPdf(): Promise<void> {
      await phone.tap('PDF');
      // The preview may consist of images or canvases, and of several pages; one is enough.
      await expect(page.locator('.layer img, .layer canvas').first()).toBeVisible();
      await phone.tap('Close');
    },
  };
}
