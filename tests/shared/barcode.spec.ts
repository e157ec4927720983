import type { Phone } from '../support/phone';
import { expect, test, waitForServiceWorker } from '../support/phone';
import { mockCamera, scanCodes } from '../support/scanner';

/** A page that takes its time over each code, and asks for the next as a check-off does. */
async function scanningPage(phone: Phone, camera: 'Yes' | 'No') {
  await phone.startWork();
  const seen = await (await phone.appModules()).evaluateHandle(({ barcode, setSetting }, setting) => {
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
  await scanCodes(page, ...burst);
  await expect.poll(codes).toEqual(burst);

  const forField = (await phone.appModules()).evaluate(({ barcode }) => barcode.manualScan());
  await expect(page.getByRole('dialog')).toBeVisible();
  await scanCodes(page, 'FIELD');
  expect(await forField).toBe('FIELD');

  await phone.tap('Barcode');
  await expect(phone.button('Barcode')).toHaveClass(/faded/);
  await scanCodes(page, 'OFF');
  await phone.tap('Barcode');
  await expect(phone.button('Barcode')).not.toHaveClass(/faded/);
  await scanCodes(page, 'ON');
  await expect.poll(async () => (await codes()).slice(200)).toEqual(['ON']);
  await leave();
  await expect(phone.button('Barcode')).toBeHidden();
});

test('the camera reads label after label without a network, each once', async ({ phone, page }) => {
  const { codes, leave } = await scanningPage(phone, 'Yes');
  await waitForServiceWorker(page);
  await phone.setOffline(true);
  const camera = await mockCamera(page);
  await camera.showLabel('R10234-007');
  await phone.tap('Barcode');
  await expect(page.getByText('Last scan: R10234-007')).toBeVisible();
  await camera.showLabel('R10234-008', { degrees: 40 });
  await expect(page.getByText('Last scan: R10234-008')).toBeVisible();
  expect(await codes()).toEqual(['R10234-007', 'R10234-008']);

  await phone.tap('Cancel');
  await expect.poll(camera.isOn).toBe(false);
  await camera.denyAccess();
  await phone.tap('Barcode');
  await expect(page.getByRole('alertdialog')).toContainText('Allow it in the settings');
  await leave();
});

test('a scan reaches one receiver or nobody, and is typed nowhere; what a person types stays', async ({
  phone,
  page,
}) => {
  await phone.open('test.html');
  const appModules = await phone.appModules();
  const taken = await appModules.evaluateHandle(({ barcode }) => {
    const taken = { codes: [] as string[], leave: () => {} };
    const receiver = { scan: (code: string) => void taken.codes.push(code), force: true };
    barcode.enable({ onEnd: (leave) => Object.assign(taken, { leave }) }, receiver);
    return taken;
  });
  const notice = page.getByText('Scan not used');
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  const part = (name: string) => () => phone.tap(name);
  const form = async () => {
    await phone.tap('Windows');
    await phone.tap('Form');
  };
  const afterKeypad = async () => {
    await form();
    await field('Quantity').click();
    await phone.tap('OK');
  };
  const keypad = () => appModules.evaluate(({ calc }) => void calc.openCalc({ init: 12 }));
  const question = () => appModules.evaluate(({ message }) => void message.prompt('How many?', { field: '12' }));
  const lookup = () => appModules.evaluate(({ globalLookup }) => void globalLookup.pick({ kind: 'Room' }));
  const sheet = () => appModules.evaluate(({ choose }) => void choose(['Yes', 'No']));

  /** Where the cursor stands, what it holds, and who gets a scan there. */
  const places = [
    { open: part('List'), box: page.getByRole('searchbox'), text: 'So', by: 'page' },
    { open: part('Fields'), box: field('textInput'), text: 'So', by: 'page' },
    { open: form, box: field('Description'), text: 'So', by: 'nobody' },
    { open: form, box: field('Barcode'), text: 'OLD', by: 'field' },
    { open: afterKeypad, box: field('Quantity'), text: '2', by: 'nobody' },
    { open: keypad, box: page.getByLabel('Value'), text: '12', by: 'nobody' },
    { open: question, box: page.getByLabel('How many?'), text: '12', by: 'nobody' },
    { open: lookup, box: page.getByRole('dialog').getByRole('searchbox'), text: 'So', by: 'nobody' },
    { open: sheet, by: 'nobody' },
  ];
  for (const [place, { open, box, text = '', by }] of places.entries()) {
    await open();
    const held = () => box?.evaluate((element: HTMLInputElement) => element.value.trim()) ?? '';
    if (box && ![afterKeypad, keypad].includes(open)) await box.fill(text);
    const code = `1023400${place}`;
    await scanCodes(page, code);
    const after = by === 'field' ? code : text;
    await expect.poll(held, open.name).toBe(after);
    if (by === 'nobody') await expect(notice).toBeVisible();
    expect((await taken.evaluate(({ codes }) => codes.splice(0))).join(), open.name).toBe(by === 'page' ? code : '');
    await page.keyboard.type('77', { delay: 90 });
    if (box) expect(await held(), open.name).toBe([afterKeypad, keypad].includes(open) ? '77' : `${after}77`);
    await page.keyboard.press('Escape');
    if ([form, afterKeypad].includes(open)) await phone.tap('Discard');
    await expect(page.getByRole('dialog')).toBeHidden();
    await appModules.evaluate(({ message }) => message.popup(' ', 1));
  }

  // The scanner's Enter must not press the button that was tapped last, even where there are two.
  await taken.evaluate(({ leave }) => leave());
  await form();
  await phone.tap('Quantity +');
  await scanCodes(page, '10234005\n');
  await expect(notice).toBeVisible();
  await expect(field('Quantity')).toHaveValue('3');
});
