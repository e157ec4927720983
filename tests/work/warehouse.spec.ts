/*
 * Plays warehouse work on the phone: objects are scanned or searched for, then moved, packed,
 * edited and photographed, and the result is compared with the object rows in the office. The
 * helpers find fields and rows, close messages and feed the scanner. Where a scan ends up depends
 * on what is open, so dialogs must be visible or closed before the next code is scanned. Several
 * steps first fail through a simulated fault or a lost network and are then repeated, which shows
 * that the phone kept its state.
 */
import { takePhoto } from '../support/media';
import { expect, type Office, type Phone, test } from '../support/phone';
import { scanCodes } from '../support/scanner';

/**
 * The match on the number is exact and includes the case, so an object scanned as 20002a is read
 * as 20002A. Containers such as 30003P are found here too. An unknown number gives undefined,
 * which makes toMatchObject fail.
 */
const readObject = async (office: Office, number: string) =>
  (await office.readRows('Code')).find(({ ctype, cnumber }) => ctype === 'Object' && cnumber === number);

/**
 * The text is checked before the click, so an unexpected message fails here and is not closed
 * unnoticed. The exact name matters because a loose 'OK' would also match the 'Okay' button of the
 * offline message.
 */
async function closeMessage(phone: Phone, text: string, button = 'OK'): Promise<void> {
  const dialog = phone.page.getByRole('alertdialog');
  await expect(dialog).toContainText(text);
  await dialog.getByRole('button', { name: button, exact: true }).click();
}

/** While the busy indicator covers the page, a scan is ignored. */
const expectIdle = (phone: Phone) => phone.button('Menu').click({ trial: true });

/**
 * The wait is needed because a code scanned before the dialog is open goes to the page behind it,
 * where it would count as an object or a search and not as the new location.
 */
async function scanLocation(phone: Phone, code: string): Promise<void> {
  await expect(phone.page.getByLabel('New Location', { exact: true })).toBeVisible();
  await scanCodes(phone.page, code);
}

const field = (phone: Phone, label: string) => phone.page.getByRole('textbox', { name: label, exact: true });
/** The row starts with the number of the object. */
const objectRow = (phone: Phone, number: string) =>
  phone.page.getByRole('listitem').filter({ hasText: new RegExp(`^\\s*${number}`) });
const selectObject = (phone: Phone, number: string) => objectRow(phone, number).locator('.row').click();
/**
 * check() leaves a box that is ticked already as it is, so this can only add to the selection.
 */
const tickObject = (phone: Phone, number: string) => phone.page.getByRole('checkbox', { name: number }).check();

test('scanned objects are moved together, and stay in the list if the network or the reply is lost', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('locateObject.html');
  await scanCodes(page, '20001A', '20002a');
  await field(phone, 'Object:').click();
  // Three typed digits less one leave 99. It becomes the third entry of the list, and the office
  // does not locate it, which is why the results below say 2 out of 3.
  await page.keyboard.type('999');
  await page.keyboard.press('Backspace');
  await scanCodes(page, '', '20001A');
  await closeMessage(phone, '20001A Already In List');
  const rows = page.locator('#locateList .row');
  await expect(rows).toHaveText(['20001A', '20002a', '99']);

  await phone.tap('Set Location');
  await scanLocation(phone, 'A-0%');
  await closeMessage(phone, 'Invalid Location Entered');
  await phone.tap('Cancel');
  // With the dialog closed, the same kind of scan adds a row to the object list. That row has to
  // be removed again, or the button below would not read 'Locate 3'.
  await scanCodes(page, 'DOCK');
  await objectRow(phone, 'DOCK').getByRole('button', { name: 'Remove' }).click();
  await phone.tap('Set Location');
  await scanLocation(phone, 'b-01');
  await expect(page.locator('#locateTarget')).toContainText('Aisle B, bay 1');

  const moveObjects = async () => {
    await phone.tap('Locate 3');
    await closeMessage(phone, 'locate the objects to B-01?');
  };
  await phone.setOffline(true);
  await moveObjects();
  await closeMessage(phone, 'There is no internet connection', 'Okay');
  await phone.setOffline(false);
  // The connection is cut during the request, so the phone cannot tell whether the office has
  // carried it out. All three rows must stay unmarked so that the move can be repeated.
  await office.simulateFault({ cut: true, type: 'SetLocations' });
  await moveObjects();
  await closeMessage(phone, 'It is not known whether the objects were moved');
  await expect(rows).toHaveText(['20001A', '20002a', '99']);

  await moveObjects();
  // Cancel keeps the rows, with the moved ones marked as located. After the pallet step below, the
  // result is closed with OK and the list is emptied.
  await closeMessage(phone, '2 out of 3 located.', 'Cancel');
  await expect(rows).toHaveText(['20001A - Located', '20002a - Located', '99']);
  await expect(page.getByText('2 Out Of 3 Located To B-01')).toBeVisible();
  expect(await readObject(office, '20002A')).toMatchObject({ clocation: 'B-01' });

  await phone.tap('Set Airline Pallet');
  await field(phone, 'Airline Pallet').fill('PMC7');
  await phone.tap('Save');
  await phone.tap('Locate 3');
  await closeMessage(phone, 'to PMC7?');
  await closeMessage(phone, '2 out of 3 added to Pallet.');
  await expect(rows).toHaveCount(0);
});

test('objects that a search has found are packed, unpacked and moved as soon as the office has accepted it', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('searchObject.html');
  await scanCodes(page, 'art-2');
  await expect(page.locator('#searchObjectList')).toContainText('Art store, rack 2');
  await tickObject(phone, 'Select All');
  await phone.tap('Pack');
  await phone.tap('New Container');
  await field(phone, 'Markings').fill('Fragile, top');
  await field(phone, 'Seal 1').fill('S-17');
  await office.simulateFault({ error: 'FALSE The books are closed.', type: 'SetCasing' });
  await phone.tap('Save');
  await closeMessage(phone, 'The books are closed.');
  // The form stays open with its entries after the refusal, so a second tap is enough. The office
  // row must then have the markings and the seal that were filled in only once.
  await phone.tap('Save');
  await closeMessage(phone, 'New Case Assigned');
  await expect(objectRow(phone, '20002B')).toContainText('30003P');
  expect(await readObject(office, '30003P')).toMatchObject({ cdesc: 'Fragile, top', cseal1: 'S-17' });

  await selectObject(phone, '20002B');
  await expect(phone.button('Pack')).toBeDisabled();
  await phone.tap('Unpack');
  await closeMessage(phone, 'Item(s) Unpacked');
  await expect(objectRow(phone, '20002B')).toContainText('No Packing');

  await tickObject(phone, '20002B');
  await field(phone, 'Search:').fill('');
  await field(phone, 'Search:').press('Enter');
  await closeMessage(phone, 'No Search Value Entered');
  await office.simulateFault({ error: 'FALSE Not now.', type: 'Barcode' });
  await scanCodes(page, 'ART-2');
  await closeMessage(phone, 'Not now.');
  // The button still counts one object, so neither the empty search nor the refused one has
  // cleared the tick. The successful search further down does clear it, and the button disappears.
  await phone.tap('Locate 1');
  await expect(page.locator('#locationModal')).toBeVisible();
  await page.keyboard.press('Escape');
  await scanCodes(page, 'ART-2');
  await expect(phone.button('Locate 1')).toBeHidden();
  await scanCodes(page, 'ART-1');
  await expect(objectRow(phone, '20001A')).toBeVisible();
  // The object was found at ART-2 and has to be there still. If the location dialog went on
  // listening after Escape, the scan of ART-1 would have moved the ticked object there.
  expect(await readObject(office, '20002B')).toMatchObject({ clocation: 'ART-2' });

  await selectObject(phone, '20001A');
  await phone.tap('Details');
  await phone.expectPage('Object');
  await office.simulateFault({ error: 'FALSE Not now.', type: 'SetLocations' });
  await phone.tap('Locate');
  await phone.tap('Clear Location');
  await closeMessage(phone, 'Not now.');
  await expect(page.locator('#objectDiv')).toContainText('ART-1');
  await phone.tap('Locate');
  await phone.tap('Clear Location');
  await closeMessage(phone, 'Location Updated');
  await expect(page.locator('#objectDiv')).not.toContainText(/ART-1|NULL/);

  await phone.open('locations.html');
  const objectsAtLocation = page.locator('#locationObjecstList b');
  await scanCodes(page, 'ART-1');
  // 20001A is missing from this list because its location was cleared in the steps above.
  await expect(objectsAtLocation).toHaveText([/20003A/, /30001P/]);
  await page.getByRole('searchbox').fill('20003');
  await expect(objectsAtLocation).toHaveText([/20003A/]);
  // A new scan drops the text filter, so both objects are listed again although only 20003 was
  // searched for.
  await scanCodes(page, 'ART-1');
  await expect(objectsAtLocation).toHaveText([/20003A/, /30001P/]);
  await office.simulateFault({ error: 'FALSE Not now.', type: 'Barcode' });
  await scanCodes(page, 'ART-1');
  await closeMessage(phone, 'Not now.');
  await expect(objectsAtLocation).toHaveText([/20003A/, /30001P/]);
  const searchField = page.getByRole('textbox', { name: 'Search:' });
  await searchField.fill('ART-2 ');
  await searchField.press('Enter');
  await expect(objectsAtLocation).toContainText([/20002B/]);
});

test('an object that a search has found is edited and moved, and shows only its own pictures', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('searchObject.html');
  await scanCodes(page, 'ART-1');
  await selectObject(phone, '20001A');
  await phone.tap('Images');
  await closeMessage(phone, 'download the item image');
  await closeMessage(phone, 'downloaded');
  await expect(phone.button('Images 1')).toBeVisible();
  await phone.tap('Edit');
  await field(phone, 'Exhibition').fill('Southern light');
  await phone.tap('Save');
  await expect(field(phone, 'Exhibition')).toBeHidden();
  // Only the exhibition was changed, so the width has to come through the save untouched.
  expect(await readObject(office, '20001A')).toMatchObject({ cprojno: 'Southern light', cwidth: '120' });

  await selectObject(phone, '20003A');
  await phone.tap('Images');
  await closeMessage(phone, 'No Images Available');
  await phone.tap('Locate');
  await scanLocation(phone, 'DOCK');
  await closeMessage(phone, 'Location Updated');
  await expect(objectRow(phone, '20003A')).toBeHidden();

  await expectIdle(phone);
  await selectObject(phone, '20001A');
  await phone.tap('Details');
  await phone.expectPage('Object');
  await expect(page.locator('#objectDiv img')).toHaveCount(1);
});

test("a job's objects are added, copied, packed, edited and moved", async ({ phone, page, office }) => {
  // Another object has the number 9001, which is the code of the job's first painting. The two must not be confused.
  await office.editRow('Code', { ctype: 'Object', ccode: '9900', cnumber: '9001', clocation: 'A-02' });
  await phone.startWork('KB');
  await phone.open('objects.html', { job: 'R10272' });
  await phone.tap('Add');
  await phone.tap('Artwork');
  await field(phone, 'Title').fill('Two boats');
  await field(phone, 'Artist').fill('M. Tessler');
  await phone.tap('Save');
  await closeMessage(phone, 'New Object Created');

  await selectObject(phone, '20004A');
  await phone.tap('Copy');
  await phone.tap('Copies: +');
  await phone.tap('Create');
  // The counter starts at 1, so one tap on plus makes two copies. They get the next numbers,
  // 20005A and 20006A, which are ticked further down.
  await closeMessage(phone, '2 copies of 20004A created');
  await phone.tap('Edit');
  await page.getByLabel('Weight (kgs)', { exact: true }).fill('10');
  await phone.tap('Save');
  await closeMessage(phone, 'Object Modified');
  // The weight is entered in kilograms and stored in pounds as well: 10 / 0.45359 is about 22.05.
  expect(await readObject(office, '20004A')).toMatchObject({ clbs: '22.05' });

  await tickObject(phone, '20005A');
  await tickObject(phone, '20006A');
  await phone.tap('Pack');
  await phone.tap('Existing Container');
  await field(phone, 'Container').fill('39999P');
  await phone.tap('Save');
  await closeMessage(phone, 'Container 39999P not found');
  // The form is still open after the unknown container, and the scan replaces the number in the
  // field without clearing it first.
  await scanCodes(page, '30002P');
  await phone.tap('Save');
  await closeMessage(phone, 'Selected Items Packed Into 30002P');
  await expect(objectRow(phone, '20006A')).toContainText('30002P');
  await tickObject(phone, '20006A');
  await phone.tap('Unpack');
  // A count of 1 shows that packing has cleared the earlier ticks. If the tick on 20005A had
  // stayed, two objects would be unpacked.
  await closeMessage(phone, '1 object(s) unpacked');
  await expect(objectRow(phone, '20006A')).toContainText('No Packing');

  await scanCodes(page, '20001');
  await expect(page.locator('#objectsList .row')).toHaveCount(1);
  await selectObject(phone, '20001A');
  await phone.tap('Locate');
  await scanLocation(phone, 'B-01');
  await closeMessage(phone, 'Object Location Changed');
  await expect(objectRow(phone, '20001A')).toContainText('B-01');
  expect(await readObject(office, '20001A')).toMatchObject({ clocation: 'B-01' });
  expect(await readObject(office, '9001')).toMatchObject({ clocation: 'A-02' });

  // The job's line of the object has neither size nor weight, so the form shows those of the warehouse.
  await (await phone.appModules()).evaluate(({ setSetting }) => {
    setSetting('PreferredWeightDisplay', 'Lbs');
    setSetting('PreferredMeasure', 'in');
  });
  await phone.tap('Edit');
  // 120 cm / 2.54 is about 47.24 inches; the pattern leaves the decimals open.
  await expect(page.getByLabel('Width (in)', { exact: true })).toHaveValue(/^47/);
  await field(phone, 'Title').fill('Harbour at dusk');
  await phone.tap('Save');
  await closeMessage(phone, 'Object Modified');
  // Only the title was changed while the form showed inches and pounds. The metric values must not
  // drift by being converted there and back: 47.24 inches, for example, would return as 119.99 cm.
  expect(await readObject(office, '20001A')).toMatchObject({
    cwidth: '120',
    ckgs: expect.stringMatching(/^9(\.00)?$/),
    ciso: 'WM-17',
  });

  const unconfirmedMove = objectRow(phone, '20001A').getByText('Move not confirmed');
  await expect(unconfirmedMove).toBeHidden();
  // Wait for the sync that follows a change of the job. If it lost the network, its message would come first.
  await phone.expectAllSent();
  await phone.setOffline(true);
  await phone.tap('Locate');
  await phone.tap('Clear Location');
  await closeMessage(phone, 'There is no internet connection', 'Okay');
  await expect(unconfirmedMove).toBeVisible();
  await phone.setOffline(false);
  // The cleared location was kept on the phone while it was offline. Sending it now removes the
  // mark from the row and empties the location in the office.
  await phone.send();
  await expect(unconfirmedMove).toBeHidden();
  expect(await readObject(office, '20001A')).toMatchObject({ clocation: '' });
});

test('an object leads to its last job, where its parts and containers are added and edited', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('searchObject.html');
  await scanCodes(page, '20001A');
  await selectObject(phone, '20001A');
  await phone.tap('Condition');
  await page.locator('#selectCondition textarea').fill('Frame chipped');
  await phone.tap('Save');
  await expect(page.locator('#searchObjectList')).toContainText('Frame chipped');
  await phone.tap('Last Job');
  await expect(page.getByText('R10272 - Westerby Museum')).toBeVisible();
  await expect(page.locator('#searchObjectList')).toBeHidden();

  // No job is passed here: the page uses the one that 'Last Job' has just opened.
  await phone.open('objects.html');
  await phone.tap('Add');
  await phone.tap('Component');
  await phone.tap('Choose Part Of');
  await page.getByRole('dialog').getByText('Seated figure').click();
  await field(phone, 'Title').fill('Bolt');
  await field(phone, 'Artist').fill('R. Olawe');
  await phone.tap('Save');
  await closeMessage(phone, 'New Object Created');
  expect(await readObject(office, '20004B')).toMatchObject({ cdeftype: '20002A' });

  await phone.tap('Add');
  await phone.tap('Container');
  await field(phone, 'Markings').fill('Small parts');
  await page.getByLabel('Width (cm)', { exact: true }).fill('35');
  await phone.tap('Save');
  await closeMessage(phone, 'New Container Added');
  // The test of packing expects 30003P for its new container, too, so both rely on the office
  // starting with the same data.
  await selectObject(phone, '30003P');
  await phone.tap('Edit');
  await field(phone, 'Seal 2').fill('S-2');
  await phone.tap('Save');
  await closeMessage(phone, 'Object Modified');
  expect(await readObject(office, '30003P')).toMatchObject({ cwidth: '35.00', cseal2: 'S-2' });

  await phone.tap('Photo');
  await takePhoto(phone);
  await expect(phone.button('Images 1')).toBeVisible();
  await phone.tap('Details');
  await phone.expectPage('Object');
  await phone.tap('Locate');
  await phone.tap('Choose Location');
  await page.getByText('Aisle A, bay 2').click();
  await expect(field(phone, 'New Location')).toHaveValue('A-02');
  await phone.tap('Set Location');
  await closeMessage(phone, 'Object Location Changed');
  await expect(page.locator('#objectDiv')).toContainText('A-02');

  await phone.open('jobObjects.html');
  await phone.tap('Sort');
  await phone.tap('Description');
  // The order follows the descriptions and not the numbers: 'Bolt' is 20004B and comes first,
  // while 'Seated figure' is 20002A and stands before 'Small parts', 30003P.
  await expect(page.locator('#jobObjectsList b')).toHaveText([/20004B/, /20001A/, /20002B/, /20002A/, /30003P/]);
  const objects = page.locator('#jobObjectsList');
  await expect(objects.getByRole('heading', { name: 'Objects' })).toHaveCount(5);
  await objects.getByLabel('Select All').nth(1).check();
  await expect(objects.getByLabel('20001A')).toBeChecked();
  // nth(1) is the second group, which holds 20001A. The two ticked boxes are its 'Select All' and
  // the object itself, so no other group was selected.
  await expect(objects.getByRole('checkbox', { checked: true })).toHaveCount(2);
});
