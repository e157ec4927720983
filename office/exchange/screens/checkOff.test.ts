import { afterEach, expect, test, vi } from 'vitest';
import { RESULT_UNKNOWN_TEXT } from '#core/sync/requests/syncDialogs';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { message } from '#core/view/dialogs/message';
import { selectItem } from '#forms/checkOff/checking/selectItem';
import { addUnknownItem } from '#forms/checkOff/items/addItems';
import { openItemEditor } from '#forms/checkOff/items/itemActions';
import { addArtwork, saveObject } from '#forms/checkOff/items/objects';
import { checkSummaries } from '#forms/checkOff/state/counts';
import { checkList, openCheckOff, reloadItems } from '#forms/checkOff/state/lines';
import { addInventoryItems, getNewItemDefaults } from '#forms/inventory/adding/addLines';
import { inventoryItems as inventory } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { createReport } from '#forms/reports/build/loadReport';
import { checkSummary } from '#forms/reports/sections/checks';
import { joinWarehouseObjects } from '#forms/warehouse/records/objectRecords';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { claimentity } from '#records/jobs/claimentity';
import { current } from '#session/current';
import { readStoredJob, readStoredLine, startDeviceWithJobs, withSetting } from '../testDevice';

/*
 * With the setting "SingleCheckOffByDiary", each appointment has a check of its own: an item can be ticked at the
 * crating and again at the uplift. The ticks are then rows of `Claimentity`.
 */

/** A job with works of art. Its appointments are 3006 (crating) and 3008 (uplift). */
const ART_JOB = 'R10272';
const device = await startDeviceWithJobs(ART_JOB);

afterEach(() => vi.restoreAllMocks());

test('if each appointment has its own check, a tick does not overwrite that of a colleague for another item', () =>
  withSetting('SingleCheckOffByDiary', 'Yes', async () => {
    current.removal = await readStoredJob(ART_JOB);
    current.diary = { ...current.diary, ddid: '3008', ddtype: 'PACKUP' };
    await openCheckOff({ isDiary: true, isFineArt: true });
    const [ownItem, colleaguesItem] = checkList.rows;
    const createTick = (clcustid: string, clcheckby: string) => ({
      rpidnumber: ART_JOB,
      clcustid,
      clcredid: '3008',
      clcompositeid: `${clcustid}3008`,
      cltype: 'PACKUP',
      clcheckedoff: 'Y',
      clcheckby,
    });
    await selectItem(ownItem!);
    await device.editOfficeRows('Claimentity', createTick(colleaguesItem!.riid, 'KB'));
    expect(await device.send({ rpidnumber: ART_JOB })).toBe(true);
    expect(await device.officeRows('Claimentity')).toMatchObject([
      createTick(colleaguesItem!.riid, 'KB'),
      createTick(ownItem!.riid, 'JS'),
    ]);
    await reloadItems();
    expect(checkSummaries.value).toMatchObject([{ checkYes: 2, checkTotal: 3 }]);
  }));

test('a report counts all items of an appointment, even if the device has received the tick of only one', () =>
  withSetting('SingleCheckOffByDiary', 'Yes', async () => {
    current.removal = await readStoredJob(ART_JOB);
    current.diary = { ...current.diary, ddid: '3008', ddtype: 'PACKUP', rpidnumber: ART_JOB };
    await openCheckOff({ isDiary: true, isFineArt: true });
    const [tickedRow, ...otherRows] = await claimentity.get({ credid: '3008' });
    await claimentity.saveResult([tickedRow!], { clcheckedoff: 'Y' }).saved;
    for (const { tableID } of otherRows) await claimentity.del(tableID);
    // An item of another appointment doesn't count.
    const otherItem = { riid: '90088', rctype: 'Furniture', rcactuals: 'A', rcinvent: 'Y', rcdiary: '3006' };
    const [otherItemId] = await remcost.save({ rpidnumber: ART_JOB, ...otherItem });
    const report = await createReport({ rp: ART_JOB }, { isDiary: true, onChange() {}, async email() {} });
    expect(await checkSummary.load(report)).toMatchObject([{ checkType: 'PACKUP', checkYes: 1, checkTotal: 3 }]);
    await remcost.del(otherItemId!);
  }));

test('an item that was added at an appointment can be ticked there as soon as the office has it', () =>
  withSetting('SingleCheckOffByDiary', 'Yes', async () => {
    current.removal = await readStoredJob(ART_JOB);
    current.diary = { ...current.diary, ddid: '3006', ddtype: 'CRATE', rpidnumber: ART_JOB };
    inventoryState.mode = 'A';
    await inventory.write((writer) =>
      addInventoryItems(writer, [{ ctype: 'Furniture', cdesc: 'Desk' }], getNewItemDefaults()),
    );
    expect(await device.send({ rpidnumber: ART_JOB })).toBe(true);
    await openCheckOff({ isDiary: true, isFineArt: false });
    const desk = checkList.rows.find(({ rcdesc }) => rcdesc === 'Desk');
    await selectItem(desk!);
    expect(checkSummaries.value).toMatchObject([{ checkYes: 1, checkTotal: 4 }]);
  }));

test('if an item arrives while the user fills in the form for its unknown label, both become one item', async () => {
  current.removal = await readStoredJob(ART_JOB);
  const askYesNo = vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
  vi.spyOn(message, 'alert').mockResolvedValue(true);
  const [unknownItem] = await addUnknownItem({ rcno: '77' });
  const wardrobe = {
    rpidnumber: ART_JOB,
    rctype: 'Furniture',
    rcactuals: 'A',
    rcinvent: 'Y',
    rcno: '77',
    rcdesc: 'Wardrobe',
  };
  fillInNextForm({ rcitemcomment: 'Door stuck' }, async () => {
    await device.editOfficeRows('Reminvent', {
      ...wardrobe,
      riid: '90077',
      rccube: '1.2',
      rcest: '1',
      rcitemcomment: 'Heavy',
    });
    expect(await device.send({ rpidnumber: ART_JOB })).toBe(true);
  });
  await openItemEditor(unknownItem!);
  expect(askYesNo).not.toHaveBeenCalled();
  const [storedItem, ...duplicates] = (await remcost.get({ rp: ART_JOB })).filter(({ rcno }) => rcno === '77');
  expect(duplicates).toEqual([]);
  expect(storedItem).toMatchObject({ ...wardrobe, rccube: '1.2', rcest: '1', rcitemcomment: 'Heavy\nDoor stuck' });
  // A photo that the user takes in the open form also belongs to this item.
  expect(file.create({ rp: ART_JOB, table: 'Remcost', item: unknownItem })).toMatchObject({
    fiitem: String(storedItem!.tableID),
  });
});

/** Returns the mock that receives all alerts. */
async function openArtCheckOff() {
  current.removal = await readStoredJob(ART_JOB);
  await openCheckOff({ isDiary: false, isFineArt: true });
  return vi.spyOn(message, 'alert').mockResolvedValue(true);
}

test('if the reply to a scanned object is lost, the user reads that the result is unknown, not that it failed', async () => {
  const alert = await openArtCheckOff();
  await device.simulateFault({ lose: true, type: 'AddArtwork' });
  await addArtwork('OLD77');
  expect((await device.officeRows('Reminvent')).filter(({ rcdesc }) => rcdesc?.endsWith('OLD77'))).toHaveLength(1);
  expect(alert.mock.calls).toEqual([[expect.stringContaining(RESULT_UNKNOWN_TEXT)]]);
});

test('what the user enters about an object while the office can’t be reached is stored, and is sent later', async () => {
  await openArtCheckOff();
  const { tableID } = checkList.rows[0]!;
  await device.simulateFault({ down: true, type: 'SaveObject', times: 2 });
  expect(await saveObject({ tableID, rcitemcomment: 'Frame chipped' }, {}, ['rcitemcomment'])).toBeUndefined();
  const [object] = await joinWarehouseObjects([(await readStoredLine(tableID))!]);
  expect(object).toMatchObject({ cspecial: 'Oil on canvas', ccomments: 'Frame chipped' });
  expect(await saveObject({ tableID, csidemark: 'Lot 7' }, {}, ['csidemark'])).toBeUndefined();
  expect(await device.send()).toBe(true);
  expect((await device.officeRows('Code')).filter(({ csidemark }) => csidemark === 'Lot 7')).toHaveLength(1);
});
