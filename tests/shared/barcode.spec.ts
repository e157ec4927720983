/*
 * Checks who gets a scanned code: the page, a barcode field, or nobody. The tests register a
 * receiver inside the running app, which collects the codes there, and then imitate a scanner or a
 * camera. Between scans they read the collected codes back, to find lost, repeated, swapped or
 * misdirected ones.
 */
import type { Phone } from '../support/phone';
import { expect, test, waitForServiceWorker } from '../support/phone';
import { mockCamera, scanCodes } from '../support/scanner';

/** The page receives scans as Check Off does: it needs some time for each code. */
async function startScanning(phone: Phone, usesCamera: 'Yes' | 'No') {
  await phone.startWork();
  // The receiver stays in the page, and the test holds only a handle to it. Reading through the
  // handle therefore shows the codes that have arrived up to that moment.
  const receiver = await (await phone.appModules()).evaluateHandle(({ barcode, setSetting }, usesCamera) => {
    setSetting('WarehouseBarcodingCamera', usesCamera);
    // This leavePage does nothing; the app's own function replaces it through onEnd below.
    const receiver = { codes: [] as string[], leavePage: () => {} };
    async function scan(code: string): Promise<void> {
      // Waits up to 20 ms, differently for each code. If codes were handled at the same time, they
      // would overtake each other and end up in the wrong order.
      await new Promise((resolve) => setTimeout(resolve, Math.random() * 20));
      receiver.codes.push(code);
      // Ask for the next code.
      barcode.setStatus(true);
    }
    barcode.enable({ onEnd: (leavePage) => Object.assign(receiver, { leavePage }) }, { scan });
    return receiver;
  }, usesCamera);
  return {
    readCodes: () => receiver.evaluate(({ codes }) => codes),
    leavePage: () => receiver.evaluate(({ leavePage }) => leavePage()),
  };
}

test('200 fast scans arrive completely and in order, and a scan for a dialog doesn’t reach the page below it', async ({
  phone,
  page,
}) => {
  const { readCodes, leavePage } = await startScanning(phone, 'No');
  // The texts run from "A 0" to "A 199". They are all different, so any loss, repetition or swap
  // shows.
  const scannedCodes = Array.from({ length: 200 }, (_, index) => `A ${index}`);
  await phone.tap('Barcode');
  await scanCodes(page, ...scannedCodes);
  await expect.poll(readCodes).toEqual(scannedCodes);

  // Not awaited yet: the promise is fulfilled only by the scan that follows, so waiting here would
  // never end.
  const codeForDialog = (await phone.appModules()).evaluate(({ barcode }) => barcode.manualScan());
  await expect(page.getByRole('dialog')).toBeVisible();
  await scanCodes(page, 'FIELD');
  expect(await codeForDialog).toBe('FIELD');

  // The button switches the scanner off and on.
  await phone.tap('Barcode');
  // Wait for the button to change before scanning, or the code might still meet the scanner in its
  // old state.
  await expect(phone.button('Barcode')).toHaveClass(/faded/);
  await scanCodes(page, 'OFF');
  await phone.tap('Barcode');
  await expect(phone.button('Barcode')).not.toHaveClass(/faded/);
  await scanCodes(page, 'ON');
  // The first 200 codes are still in the list. That only "ON" follows them shows that neither
  // "FIELD" nor "OFF" has reached the page.
  await expect.poll(async () => (await readCodes()).slice(200)).toEqual(['ON']);
  await leavePage();
  await expect(phone.button('Barcode')).toBeHidden();
});

test('without a network, the camera reads one label after the other, and each only once', async ({ phone, page }) => {
  const { readCodes, leavePage } = await startScanning(phone, 'Yes');
  // The service worker has to be ready before the network goes, as the app depends on it from then
  // on.
  await waitForServiceWorker(page);
  await phone.setOffline(true);
  const camera = await mockCamera(page);
  await camera.showLabel('R10234-007');
  await phone.tap('Barcode');
  await expect(page.getByText('Last scan: R10234-007')).toBeVisible();
  // A tilted label has to be read too.
  await camera.showLabel('R10234-008', { degrees: 40 });
  await expect(page.getByText('Last scan: R10234-008')).toBeVisible();
  // Each label stayed in view until the next one, and still must not be listed twice.
  expect(await readCodes()).toEqual(['R10234-007', 'R10234-008']);

  await phone.tap('Cancel');
  // Closing the scanner has to release the camera as well.
  await expect.poll(camera.isOn).toBe(false);
  await camera.denyAccess();
  await phone.tap('Barcode');
  await expect(page.getByRole('alertdialog')).toContainText('Allow it in the settings');
  await leavePage();
});

test('a scan goes to the page or to a barcode field, and never changes another field, but typed texts stay', async ({
  phone,
  page,
}) => {
  await phone.open('test.html');
  const appModules = await phone.appModules();
  const pageReceiver = await appModules.evaluateHandle(({ barcode }) => {
    const pageReceiver = { codes: [] as string[], leavePage: () => {} };
    const receiver = { scan: (code: string) => void pageReceiver.codes.push(code), force: true };
    barcode.enable({ onEnd: (leavePage) => Object.assign(pageReceiver, { leavePage }) }, receiver);
    return pageReceiver;
  });
  const unusedScanNotice = page.getByText('Scan not used');
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  const openTab = (name: string) => () => phone.tap(name);
  const openForm = async () => {
    await phone.tap('Windows');
    await phone.tap('Form');
  };
  const openFormAfterKeypad = async () => {
    await openForm();
    await field('Quantity').click();
    await phone.tap('OK');
  };
  // With void, evaluate returns at once instead of waiting for an answer to the dialog. The next
  // three openers do the same.
  const openKeypad = () => appModules.evaluate(({ calc }) => void calc.openCalc({ init: 12 }));
  const openQuestion = () => appModules.evaluate(({ message }) => void message.prompt('How many?', { field: '12' }));
  const openLookup = () => appModules.evaluate(({ globalLookup }) => void globalLookup.pick({ kind: 'Room' }));
  const openActionSheet = () => appModules.evaluate(({ showActionSheet }) => void showActionSheet(['Yes', 'No']));

  // Each situation gives the text its field has before the scan, and who is to receive the code.
  // The last one has no field, so only the page and the notice are checked.
  const situations = [
    { open: openTab('List'), focusedField: page.getByRole('searchbox'), text: 'So', receiver: 'page' },
    { open: openTab('Fields'), focusedField: field('textInput'), text: 'So', receiver: 'page' },
    { open: openForm, focusedField: field('Description'), text: 'So', receiver: 'nobody' },
    { open: openForm, focusedField: field('Barcode'), text: 'OLD', receiver: 'field' },
    { open: openFormAfterKeypad, focusedField: field('Quantity'), text: '2', receiver: 'nobody' },
    { open: openKeypad, focusedField: page.getByLabel('Value'), text: '12', receiver: 'nobody' },
    { open: openQuestion, focusedField: page.getByLabel('How many?'), text: '12', receiver: 'nobody' },
    {
      open: openLookup,
      focusedField: page.getByRole('dialog').getByRole('searchbox'),
      text: 'So',
      receiver: 'nobody',
    },
    { open: openActionSheet, receiver: 'nobody' },
  ];
  for (const [index, { open, focusedField, text = '', receiver }] of situations.entries()) {
    await open();
    const readField = () => focusedField?.evaluate((element: HTMLInputElement) => element.value.trim()) ?? '';
    // A field with a keypad has its number already, and the first typed digit replaces it.
    const hasKeypad = [openFormAfterKeypad, openKeypad].includes(open);
    if (focusedField && !hasKeypad) await focusedField.fill(text);
    // Each situation has a code of its own, from 10234000 to 10234008, so a late one can't be
    // mistaken for the current one.
    const code = `1023400${index}`;
    await scanCodes(page, code);
    // A barcode field is overwritten, not extended: "OLD" becomes "10234003".
    const textAfterScan = receiver === 'field' ? code : text;
    await expect.poll(readField, open.name).toBe(textAfterScan);
    if (receiver === 'nobody') await expect(unusedScanNotice).toBeVisible();
    // splice(0) also empties the list, so that the next situation starts without old codes.
    const codesOfPage = await pageReceiver.evaluate(({ codes }) => codes.splice(0));
    expect(codesOfPage.join(), open.name).toBe(receiver === 'page' ? code : '');
    // The pause of 90 ms makes this slow typing, which has to reach the field, unlike a scan.
    await page.keyboard.type('77', { delay: 90 });
    // "So" becomes "So77", and the barcode field "1023400377", while a keypad holds just "77".
    if (focusedField) expect(await readField(), open.name).toBe(hasKeypad ? '77' : `${textAfterScan}77`);
    await page.keyboard.press('Escape');
    // The forms have been changed, so they ask before closing. Every dialog has to be gone before
    // the next situation opens.
    if ([openForm, openFormAfterKeypad].includes(open)) await phone.tap('Discard');
    await expect(page.getByRole('dialog')).toBeHidden();
    // Replace the notice by an empty one, so that the next situation has to show its own.
    await appModules.evaluate(({ message }) => message.popup(' ', 1));
  }

  // Some scanners end a code with two Enter keys. They must not press the button that was tapped last.
  await pageReceiver.evaluate(({ leavePage }) => leavePage());
  await openForm();
  await phone.tap('Quantity +');
  // The line break adds a second Enter to the scan.
  await scanCodes(page, '10234005\n');
  await expect(unusedScanNotice).toBeVisible();
  // The tap has raised the quantity from 2 to 3. If an Enter pressed the button again, it would be
  // higher.
  await expect(field('Quantity')).toHaveValue('3');
});
