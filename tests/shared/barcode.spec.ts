import type { Phone } from '../support/phone';
import { expect, test } from '../support/phone';
import { fitCamera, scanKeys } from '../support/scanner';

/** A page that takes its time over each code, and asks for the next as a check-off does. */
async function scanningPage(phone: Phone, camera: 'Yes' | 'No') {
  await phone.startWork();
  const seen = await (await phone.tavu()).evaluateHandle(({ barcode, setSetting }, setting) => {
    setSetting('WarehouseBarcodingCamera', setting);
    const seen = { codes: [] as string[], leave: () => {} };
    async function scan(code: string): Promise<void> {
      await new Promise((done) => setTimeout(done, Math.random() * 20));
      seen.codes.push(code);
      barcode.setStatus(true);
    }
    barcode.enable({ onEnd: (leave) => Object.assign(seen, { leave }) }, { scan });
    return seen;
  }, camera);
  return { codes: () => seen.evaluate(({ codes }) => codes), leave: () => seen.evaluate(({ leave }) => leave()) };
}

test('a burst of scans arrives whole and in order, and only at the receiver on top', async ({ phone, page }) => {
  const { codes, leave } = await scanningPage(phone, 'No');
  const burst = Array.from({ length: 200 }, (_, place) => `A ${place}`);
  await phone.tap('Barcode');
  await scanKeys(page, ...burst);
  await expect.poll(codes, { timeout: 20_000 }).toEqual(burst);

  const forField = (await phone.tavu()).evaluate(({ barcode }) => barcode.manualScan());
  await expect(page.getByRole('dialog')).toBeVisible();
  await scanKeys(page, 'FIELD');
  expect(await forField).toBe('FIELD');

  await phone.tap('Barcode');
  await scanKeys(page, 'OFF');
  await expect(phone.button('Barcode')).toHaveClass(/faded/);
  await phone.tap('Barcode');
  await scanKeys(page, 'ON');
  await expect.poll(async () => (await codes()).slice(200)).toEqual(['ON']);
  await leave();
  await expect(phone.button('Barcode')).toBeHidden();
});

test('the camera reads label after label without a network, each once', async ({ phone, page }) => {
  const { codes, leave } = await scanningPage(phone, 'Yes');
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await phone.offline(true);
  const camera = await fitCamera(page);
  await camera.show('R10234-007');
  await phone.tap('Barcode');
  await expect(page.getByText('Last scan: R10234-007')).toBeVisible({ timeout: 20_000 });
  await camera.show('R10234-008', { degrees: 40 });
  await expect(page.getByText('Last scan: R10234-008')).toBeVisible({ timeout: 20_000 });
  expect(await codes()).toEqual(['R10234-007', 'R10234-008']);

  await phone.tap('Cancel');
  await expect.poll(camera.isOn).toBe(false);
  await camera.refuse();
  await phone.tap('Barcode');
  await expect(page.getByRole('alertdialog')).toContainText('Allow it in the settings');
  await leave();
});
