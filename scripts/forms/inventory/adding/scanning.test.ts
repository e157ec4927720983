/*
 * Checks which lines result from scanned labels, and which labels are refused. Most tests spy on
 * `barcode.enable`, take the options that `enableItemScanning` passed as its second argument and
 * call their `scan` directly; the others scan for an existing line or deliver codes to the current
 * receiver. `UseBarcodeField` decides whether a code ends up in `rcbarcode` or, as a number, in
 * `rcno`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { barcode } from '#core/toolkit/barcode/barcode';
import { currentReceiver, deliverScan } from '#core/toolkit/barcode/receivers';
import { message } from '#core/view/dialogs/message';
import { PageVisit, startVisit } from '#core/view/pages/visit';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { addItem, configureInventory, openEmptyInventory } from '../items/items.fixture';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import { storeManualItem } from './manualItem';
import { findFreeBarcodes, nextLabels } from './numbering';
import { enableItemScanning, scanLabelForItem } from './scanning';

// Several tests compare the whole list, so lines left by another test would break them.
beforeEach(openEmptyInventory);

test('in asset management, a scanned item is added to the ticked product, even if a search hides it', async () => {
  Object.assign(inventoryState, { mode: 'A', isAssetJob: true });
  await code.save({ ctype: 'Object', ccode: 'CHAIR', cdesc: 'Office chair' }, { bypass: true });
  const product = await addItem({ rctype: 'Object', rcdesc: 'Office chair', inid: 'CHAIR' });
  inventoryItems.ticks.set([product]);
  // The ticked product should then be missing from `tickedIds()`, so that its id has to come from
  // `ticks.keys`.
  inventoryItems.list.search('D1');
  const enable = vi.spyOn(barcode, 'enable');
  enableItemScanning(new PageVisit());
  await enable.mock.lastCall![1].scan('C2');
  expect(inventoryItems.all().find(({ rcbarcode }) => rcbarcode === 'C2')).toMatchObject({ inid: 'CHAIR' });
});

test('a label with the number of the job before the item number is understood', async () => {
  configureInventory({ UseBarcodeField: 'No' });
  inventoryState.mode = 'A';
  const enable = vi.spyOn(barcode, 'enable');
  enableItemScanning(new PageVisit());
  await enable.mock.lastCall![1].scan(`${current.removal.rnumber}-0050`);
  // The job number is cut off, "0050" is passed on as start number 49, and the item gets the
  // number after it, without leading zeros.
  expect(inventoryItems.all()).toMatchObject([{ rcno: '50' }]);
});

test.each(['Yes', 'No'])(
  'a scanned number has priority over the start number (start number kept: %s)',
  async (isStartNumberKept) => {
    configureInventory({ UseBarcodeField: 'No', AllowRunningNumberFromStartingNumber: isStartNumberKept });
    inventoryState.mode = 'A';
    nextLabels.numberBeforeStart = 99;
    const enable = vi.spyOn(barcode, 'enable');
    enableItemScanning(new PageVisit());
    for (const label of ['470', '475']) await enable.mock.lastCall![1].scan(label);
    await storeManualItem('Chair');
    // If the start number won, the first item would be 100. If it is kept, it moves along to 475;
    // otherwise the last item follows the highest number in use. Both give 476.
    expect(inventoryItems.all().map(({ rcno }) => rcno)).toEqual(['470', '475', '476']);
  },
);

test('a label is in use even if it was scanned in capitals or with the number of the job', async () => {
  configureInventory({ UseBarcodeField: 'Yes' });
  inventoryState.mode = 'A';
  // The alert must resolve, because results are shown in turn and an open message would hold back
  // the second one.
  const alert = vi.spyOn(message, 'alert').mockResolvedValue(true);
  const enable = vi.spyOn(barcode, 'enable');
  enableItemScanning(new PageVisit());
  for (const label of ['ABC12', 'abc12', `${current.removal.rnumber}-0005`, '0005', 'X9-0005'])
    await enable.mock.lastCall![1].scan(label);
  // "abc12" differs from the first label only in case, and "0005" equals the third without its job
  // number. "X9-0005" has another prefix, so it counts as a different label.
  expect(inventoryItems.all().map(({ rcbarcode }) => rcbarcode)).toHaveLength(3);
  expect(alert.mock.calls.map(([, options]) => options?.params)).toEqual(['abc12', '0005']);
});

test.each(['Yes', 'No'])(
  'a new item takes over the notes that were made for its label before (barcode column: %s)',
  async (hasBarcodeColumn) => {
    configureInventory({ UseBarcodeField: hasBarcodeColumn });
    inventoryState.mode = 'A';
    const label = hasBarcodeColumn === 'Yes' ? { rcbarcode: '99001' } : { rcno: '99001' };
    await addItem({ rcdesc: 'Unknown Item', rcactuals: 'A', rcitemcomment: 'Cracked', ...label });
    const enable = vi.spyOn(barcode, 'enable');
    enableItemScanning(new PageVisit());
    await enable.mock.lastCall![1].scan('99001');
    // The array also checks the length: the placeholder must be gone, not just copied.
    expect(inventoryItems.all()).toMatchObject([{ ...label, rcdesc: 'Scanned Item: 99001' }]);
    expect(await inventoryItems.read(inventoryItems.all()[0]!.tableID)).toMatchObject({ rcitemcomment: 'Cracked' });
  },
);

test('after a refused label, the next scan still labels the same line, and new items continue after this label', async () => {
  configureInventory({ UseBarcodeField: 'Yes', InventoryUseBarcodes: 'Yes' });
  inventoryState.mode = 'A';
  await addItem({ rcactuals: 'A', rcbarcode: '71' });
  const desk = await addItem({ rcactuals: 'A', rcdesc: 'Desk' });
  vi.spyOn(message, 'alert').mockResolvedValue(true);
  const scan = vi.spyOn(barcode, 'manualScan');
  // "71" belongs to the other line, so `scanLabelForItem` calls itself for the same desk and gets
  // "72".
  for (const label of ['71', '72']) scan.mockResolvedValueOnce(label);
  await scanLabelForItem(desk);
  expect(inventoryItems.all().map(({ rcbarcode }) => rcbarcode)).toEqual(['71', '72']);
  expect(await findFreeBarcodes(1)).toEqual(['73']);
});

test('each scanned label becomes a line, even if an alert is still open and the user leaves the page at once', async () => {
  configureInventory({ WarehouseBarcodingEnabled: 'Yes', UseBarcodeField: 'Yes', InventoryUseBarcodes: 'Yes' });
  inventoryState.mode = 'A';
  // This alert never closes, so the test would hang if storing a label waited for the message
  // about an earlier one.
  vi.spyOn(message, 'alert').mockReturnValue(new Promise(() => {}));
  const visit = startVisit();
  enableItemScanning(visit);
  // The scans aren't awaited, so they overlap. The second and third "71" must still find the first
  // one in use.
  for (const label of ['71', '71', '71', '72', '73', '74']) deliverScan(label, currentReceiver());
  await visit.waitForPendingWork();
  visit.end();
  await inventoryItems.close();
  // Reads the stored rows instead of the list on the page, which has been closed.
  expect((await remcost.get({ rp: '1234' })).map(({ rcbarcode }) => rcbarcode)).toEqual(['71', '72', '73', '74']);
});
