import { sign } from '../support/media';
import { expect, type Phone } from '../support/phone';
import { fromJobMenu } from './common';

export function reportsOn(phone: Phone) {
  const { page } = phone;
  return {
    async run(title: string): Promise<void> {
      await fromJobMenu(phone, 'Report');
      await phone.tap(title);
      await phone.tap('Run');
      await expect(page.locator('#reportTitle')).toHaveText(title);
    },

    see: (text: string) => expect(page.locator('#divReportPrint')).toContainText(text),

    async haveSigned(): Promise<void> {
      const box = page.getByRole('group', { name: 'Client Signature' }).getByRole('button');
      await box.click();
      await sign(phone);
      await expect(box.getByRole('img')).toBeVisible();
    },

    async showPdf(): Promise<void> {
      await phone.tap('PDF');
      await expect(page.locator('.layer img, .layer canvas').first()).toBeVisible();
      await phone.tap('Close');
    },
  };
}
