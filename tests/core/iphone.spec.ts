/*
 * Runs the app as on an iPhone and checks what is special there: files that are closed in the
 * background, sharing instead of downloading, a keyboard that lies over the page, and storage that
 * runs out. The helpers imitate the phone, for example by sending the page to the background or by
 * recording the shared files. The tests then check the stored rows, the shared files, the
 * positions on the page or the tables of the office.
 */
import { limitFreeStorage } from '../support/device';
import { cancelNextShare, sendToBackground, sharedFiles } from '../support/iphone';
import { expectNotBlank, sign, takePhoto } from '../support/media';
import { expect, test, waitForServiceWorker } from '../support/phone';

test.use({ isIphone: true });

test('the app goes on saving after the phone has closed its files, because the user looked at another app', async ({
  phone,
  page,
}) => {
  // Open the app first, so that the user signs in on this phone instead of getting a saved device state.
  await page.goto('/');
  await phone.startWork('JS', { remember: true });
  await phone.stopTimers();
  const appModules = await phone.appModules();
  await phone.addItem('R10234', 'Harp');
  await sendToBackground(page);
  // The files must be opened again for several writes at once, and for a setting.
  await Promise.all(['Lute', 'Drum', 'Bell'].map((name) => phone.addItem('R10234', name)));
  await appModules.evaluate(({ storage }) => storage.set('aside', 'kept'));
  // The reload discards what is only in memory, so the setting must have reached the storage
  // before.
  await phone.waitUntilStored('kept');
  await page.reload();
  await phone.expectTodaysWork();
  const storedData = await (await phone.appModules()).evaluate(async ({ database, storage }) => ({
    items: await database.qp({ query: "SELECT rcdesc FROM Remcost WHERE rcdesc IN ('Harp', 'Lute', 'Drum', 'Bell')" }),
    text: storage.get('aside'),
  }));
  // The order counts as well: the three items that were added at once must be stored in the order
  // in which they were started.
  expect(storedData).toEqual({ items: ['Harp', 'Lute', 'Drum', 'Bell'].map((rcdesc) => ({ rcdesc })), text: 'kept' });
});

test('photos, signatures, PDFs and backups work on an iPhone, which has fewer functions than other phones', async ({
  phone,
  page,
}) => {
  await phone.open('files.html?isJob=true', { job: 'R10234' });
  const appModules = await phone.appModules();
  // Because of "void", the evaluation doesn't wait for the photo. Waiting would block the test,
  // since the photo is taken only further down. The signature below is started in the same way.
  await appModules.evaluate(
    ({ media }) => void media.takePhoto({ rp: 'R10234', table: 'removal', ref: 'Hall', desc: 'Piano' }),
  );
  // The camera is another app, so the phone closes the files of this one.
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
  // A cancelled share is no error, so neither the busy sign nor a dialog may remain. The second
  // export then has to work as usual.
  await expect(page.locator('.busy')).toHaveCount(0);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await page.locator('#btnLoginRefresh').click();
  await phone.tap('Export Backup');
  await expect(page.getByRole('alertdialog')).toContainText('Your backup has been exported.');
  // The first shared file is the PDF from above. The cancelled export must not be in the list, so
  // the backup is the second one.
  const [, [name, text]] = (await sharedFiles(page)) as [unknown, [string, string]];
  expect(name).toMatch(/^Tavu_Backup\d+\.dat$/);
  expect(text).toContain('Hartmann');
});

test('the keyboard of an iPhone covers neither the field that the user types into nor "Save"', async ({
  phone,
  page,
}) => {
  await phone.open('test.html');
  await phone.tap('Windows');
  await phone.tap('Form');
  const field = page.getByLabel('Details / Contents', { exact: true });
  await field.focus();
  // The keyboard of an iPhone lies over the page. It changes the height of the visible part, but not of the page.
  await page.evaluate(() => {
    const visibleArea = visualViewport!;
    // The height of the visual viewport is read-only, so a property of the object itself has to
    // hide it. Nothing has really been resized, so the event must be sent by hand.
    Object.defineProperty(visibleArea, 'height', { value: 420 });
    visibleArea.dispatchEvent(new Event('resize'));
  });
  for (const element of [field, phone.button('Save')]) {
    const findBottom = async () => {
      const { y, height } = (await element.boundingBox())!;
      return y + height;
    };
    // The lower edge must be within the visible 420 pixels: a field at 300 with a height of 100
    // ends at 400 and passes. It is polled, because the page may need a moment to move.
    await expect.poll(findBottom).toBeLessThanOrEqual(420);
  }
});

test('a full device can still send its changes and delete data, because the app has reserved some storage', async ({
  phone,
  page,
  office,
}) => {
  await phone.startWork('JS', { remember: true });
  await phone.stopTimers();
  await phone.addItem('R10234', 'Harp');
  await waitForServiceWorker(page);
  // This function runs inside the page, so it can't use variables of the test. It returns the size
  // in bytes, or 0 as long as the file doesn't exist.
  const measureReserve = async () => {
    const folder = await navigator.storage.getDirectory();
    const file = await folder.getFileHandle('reserve').catch(() => undefined);
    return (await file?.getFile())?.size ?? 0;
  };
  await expect.poll(() => page.evaluate(measureReserve)).toBeGreaterThan(8_000_000);
  const appModules = await phone.appModules();
  // Each start of the app does this. It must not reserve more if the storage is reserved already.
  await appModules.evaluate(({ sql }) => sql.reserveSpace());
  // The file had more than 8,000,000 bytes before, so reserving the same amount again would go far
  // beyond this limit.
  expect(await page.evaluate(measureReserve)).toBeLessThan(9_000_000);
  await limitFreeStorage(page, 0);
  const insertUntilFailure = (textLength: number) =>
    appModules.evaluate(async ({ database }, textLength) => {
      const row = { rpidnumber: 'R10260', rcdesc: 'x'.repeat(textLength), rcstatus: 'I' };
      // A saved row gives an empty string, and the loop goes on. The first failure ends it and
      // returns the cause.
      for (;;) {
        const cause = await database.save('Remcost', row, { bypass: true }).then(
          () => '',
          (error) => error.cause,
        );
        if (cause) return cause;
      }
    }, textLength);
  // The texts get shorter to fill the gaps: when 100,000 characters no longer fit, many rows of
  // 1000 still may, and after them some with a single character. In the end, not even the smallest
  // row can be saved.
  for (const textLength of [100_000, 1000, 1]) expect(await insertUntilFailure(textLength)).toBe('full');

  // This has to succeed although an ordinary row no longer fits.
  expect(await phone.send()).toBe(true);
  // Afterwards, the storage is reserved again for the next time.
  await expect.poll(() => page.evaluate(measureReserve)).toBeGreaterThan(8_000_000);
  const readSentItems = async () => (await office.readRows('Reminvent')).filter(({ rcdesc }) => rcdesc === 'Harp');
  expect(await readSentItems()).toHaveLength(1);
  // The properties are evaluated in order, so the pending changes are counted before the rows that
  // filled the storage are deleted.
  const remaining = await appModules.evaluate(async ({ database }) => ({
    changes: await database.recordCount('Sync'),
    deleted: await database.del('Remcost', 'R10260', { column: 'rpidnumber' }),
  }));
  expect(remaining).toEqual({ changes: 0, deleted: expect.any(Number) });
  // After the deletion, ordinary entries must be possible again without a restart.
  await expect(phone.addItem('R10234', 'Lute')).resolves.toBeUndefined();
});
