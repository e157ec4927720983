import { limitFreeStorage } from '../support/device';
import { cancelNextShare, sendToBackground, sharedFiles } from '../support/iphone';
import { expectNotBlank, sign, takePhoto } from '../support/media';
import { expect, test, waitForServiceWorker } from '../support/phone';

test.use({ isIphone: true });

test('work goes on after the phone has closed the files of an app that was put aside', async ({ phone, page }) => {
  // So that he signs in on this very phone.
  await page.goto('/');
  await phone.startWork('JS', { remember: true });
  await phone.stopTimers();
  const appModules = await phone.appModules();
  await phone.addItem('R10234', 'Harp');
  await sendToBackground(page);
  // Several at once, and the user's own settings with them.
  await Promise.all(['Lute', 'Drum', 'Bell'].map((name) => phone.addItem('R10234', name)));
  await appModules.evaluate(({ storage }) => storage.set('aside', 'kept'));
  await phone.waitUntilStored('kept');
  await page.reload();
  await phone.expectTodaysWork();
  const found = await (await phone.appModules()).evaluate(async ({ database, storage }) => ({
    items: await database.qp({ query: "SELECT rcdesc FROM Remcost WHERE rcdesc IN ('Harp', 'Lute', 'Drum', 'Bell')" }),
    text: storage.get('aside'),
  }));
  expect(found).toEqual({ items: ['Harp', 'Lute', 'Drum', 'Bell'].map((rcdesc) => ({ rcdesc })), text: 'kept' });
});

test('photo, signature, PDF and backup do without what an iPhone lacks', async ({ phone, page }) => {
  await phone.open('files.html?isJob=true', { job: 'R10234' });
  const appModules = await phone.appModules();
  await appModules.evaluate(
    ({ media }) => void media.takePhoto({ rp: 'R10234', table: 'removal', ref: 'Hall', desc: 'Piano' }),
  );
  // The camera is another app.
  await sendToBackground(page);
  await takePhoto(phone);
  await appModules.evaluate(({ signature }) => void signature.init({ ref: 'Docket', desc: 'Client', isJob: true }));
  await sign(phone);
  await page.getByText('Parking permit').click();
  await expectNotBlank(page.getByRole('img', { name: 'Page 1 of 1' }));
  await phone.tap('Export');
  await expect.poll(() => sharedFiles(page)).toEqual([['ParkingPermit.pdf', expect.stringMatching(/^%PDF/)]]);
  await phone.tap('Close');

  await phone.signOut();
  await phone.enterCredentials('js', 'practice');
  await page.locator('#btnLoginRefresh').click();
  await cancelNextShare(page);
  await phone.tap('Export Backup');
  await expect(page.locator('.busy')).toHaveCount(0);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await page.locator('#btnLoginRefresh').click();
  await phone.tap('Export Backup');
  await expect(page.getByRole('alertdialog')).toContainText('Your backup has been exported.');
  const [, [name, text]] = (await sharedFiles(page)) as [unknown, [string, string]];
  expect(name).toMatch(/^Tavu_Backup\d+\.dat$/);
  expect(text).toContain('Hartmann');
});

test('the keyboard lies over the page, and covers neither the field nor "Save"', async ({ phone, page }) => {
  await phone.open('test.html');
  await phone.tap('Windows');
  await phone.tap('Form');
  const field = page.getByLabel('Details / Contents', { exact: true });
  await field.focus();
  await page.evaluate(() => {
    const seen = visualViewport!;
    Object.defineProperty(seen, 'height', { value: 420 });
    seen.dispatchEvent(new Event('resize'));
  });
  for (const part of [field, phone.button('Save')]) {
    await expect
      .poll(async () => ((box) => box!.y + box!.height)((await part.boundingBox())!))
      .toBeLessThanOrEqual(420);
  }
});

test('a full device sends its work once, and can be tidied up', async ({ phone, page, office }) => {
  await phone.startWork('JS', { remember: true });
  await phone.stopTimers();
  await phone.addItem('R10234', 'Harp');
  await waitForServiceWorker(page);
  const reserved = async () => {
    const folder = await navigator.storage.getDirectory();
    const file = await folder.getFileHandle('reserve').catch(() => undefined);
    return (await file?.getFile())?.size ?? 0;
  };
  await expect.poll(() => page.evaluate(reserved)).toBeGreaterThan(8_000_000);
  const appModules = await phone.appModules();
  // Each start asks for it, and finds it there.
  await appModules.evaluate(({ sql }) => sql.reserveSpace());
  expect(await page.evaluate(reserved)).toBeLessThan(9_000_000);
  await limitFreeStorage(page, 0);
  const add = (letters: number) =>
    appModules.evaluate(async ({ database }, length) => {
      const row = { rpidnumber: 'R10260', rcdesc: 'x'.repeat(length), rcstatus: 'I' };
      for (;;) {
        const cause = await database.save('Remcost', row, { bypass: true }).then(
          () => '',
          (error) => error.cause,
        );
        if (cause) return cause;
      }
    }, letters);
  for (const letters of [100_000, 1000, 1]) expect(await add(letters)).toBe('full');

  expect(await phone.send()).toBe(true);
  // For the next send.
  await expect.poll(() => page.evaluate(reserved)).toBeGreaterThan(8_000_000);
  const sent = async () => (await office.readRows('Reminvent')).filter(({ rcdesc }) => rcdesc === 'Harp');
  expect(await sent()).toHaveLength(1);
  const left = await appModules.evaluate(async ({ database }) => ({
    changes: await database.recordCount('Sync'),
    deleted: await database.del('Remcost', 'R10260', { column: 'rpidnumber' }),
  }));
  expect(left).toEqual({ changes: 0, deleted: expect.any(Number) });
  await expect(phone.addItem('R10234', 'Lute')).resolves.toBeUndefined();
});
