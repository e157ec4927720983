import { afterEach, expect, test, vi } from 'vitest';
import { condition } from '#core/condition/condition';
import { conditionView } from '#core/condition/conditionView';
import { barcode } from '#core/toolkit/barcode/barcode';
import { location } from '#core/toolkit/lookup/location';
import { message } from '#core/view/dialogs/message';
import { getOpenModals } from '#core/view/dialogs/modals';
import { PageVisit } from '#core/view/pages/visit';
import { createScanReceiver } from '#forms/checkOff/scanning/scan';
import { isChecked } from '#forms/checkOff/state/checkResults';
import { checkList, openCheckOff } from '#forms/checkOff/state/lines';
import { object } from '#forms/reports/sections/object';
import * as objectForms from '#forms/warehouse/editing/objectForms';
import { moveListedObjects } from '#forms/warehouse/job/lineChanges';
import { findJobObjects } from '#forms/warehouse/job/lines';
import { packObjectsOfJob } from '#forms/warehouse/job/newLines';
import * as warehouse from '#forms/warehouse/search/objectChanges';
import { searchObjects } from '#forms/warehouse/search/searchResults';
import { code } from '#records/codes/code';
import { setCurrentDiary, setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { setRemoval } from '#session/current';
import { startDeviceWithJobs, withSetting } from '../testDevice';

/*
 * Works of art ("objects") are stored in the warehouse, where each is a row of `Code`. If an object is a part of a job,
 * the job also has a line for it (`Remcost` here, `Reminvent` at the office). Labels that end with "A" or "B" are those
 * of objects, and labels that end with "P" are those of containers.
 */

vi.mock('#core/condition/conditionView');

const ART_JOB = 'R10272';
/** Two appointments of the job. The crating is today, and the uplift tomorrow. */
const [CRATING, UPLIFT] = ['3006', '3008'];
const device = await startDeviceWithJobs(ART_JOB);

afterEach(() => {
  vi.restoreAllMocks();
  while (message.isOpen()) message.back();
});

async function selectAppointment(mid: string): Promise<void> {
  await setCurrentRemoval(ART_JOB);
  const [entry] = await diary.get({ mid });
  await setCurrentDiary(entry!.tableID);
}

/** `closing` resolves when the dialog for the condition has closed. */
async function addToCondition(text: string, closing: Promise<unknown>): Promise<void> {
  const { buttons = [] } = await vi.waitUntil(() => getOpenModals()[0]?.draw());
  const [draft] = vi.mocked(conditionView).mock.lastCall!;
  draft.text += text;
  await buttons.find((button) => button.text === 'Save')?.run();
  await closing;
}

const readLabels = async () => (await findJobObjects()).map(({ rcbarcode }) => rcbarcode);
const readLine = async (label: string) => (await findJobObjects(label))[0]!;

test('a new container belongs to the appointment at which it was made, and moving it does not move any other object', async () => {
  await selectAppointment(CRATING);
  vi.spyOn(objectForms, 'chooseContainer').mockImplementation(async ({ send }) => void (await send({ rcdesc: 'Top' })));
  await packObjectsOfJob([(await readLine('20001A')).tableID]);
  expect(await device.officeRows('Reminvent', { rcbarcode: '30003P' })).toMatchObject([{ rcdiary: CRATING }]);

  // The office can't be reached, so the new location is sent later.
  vi.spyOn(location, 'locate').mockResolvedValue({ code: 'DOCK', rows: [] });
  await device.simulateFault({ down: true, type: 'SetLocations' });
  await moveListedObjects([(await readLine('30003P')).tableID]);
  expect(await device.send()).toBe(true);
  expect(await device.officeRows('Reminvent', { rclocation: 'DOCK' })).toMatchObject([{ rcbarcode: '30003P' }]);
});

test.each(['Yes', 'No'])(
  'scanning an object of another appointment ticks it and adds it to this one (own check for each appointment: %s)',
  (setting) =>
    withSetting('SingleCheckOffByDiary', setting, async () => {
      await selectAppointment(CRATING);
      await remcost.save({ tableID: (await readLine('20002B')).tableID, rcdiary: CRATING });
      await selectAppointment(UPLIFT);
      expect(await readLabels()).not.toContain('20002B');
      await openCheckOff({ isDiary: true, isFineArt: true });
      await createScanReceiver(new PageVisit(), Promise.resolve()).scan('20002b');
      const tickedLabels = () => checkList.rows.filter(isChecked).map(({ rcbarcode }) => rcbarcode);
      await vi.waitFor(() => expect(tickedLabels()).toEqual(['20002B']));
      expect(await readLabels()).toContain('20002B');
    }),
);

/** Returns the function that scans a label. The user agrees to add every object that isn't a part of the job. */
async function startUplift() {
  await selectAppointment(UPLIFT);
  await openCheckOff({ isDiary: true, isFineArt: true });
  vi.spyOn(barcode, 'beep').mockReturnValue();
  vi.spyOn(message, 'confirm').mockResolvedValue(1);
  return createScanReceiver(new PageVisit(), Promise.resolve()).scan;
}

test('scanning an object that is in the warehouse but not in the job adds it to the job, and creates no second object', () =>
  withSetting('SingleCheckOffByDiary', 'Yes', async () => {
    const scan = await startUplift();
    const { length: countBefore } = await device.officeRows('Code');
    await scan('20003A');
    const findLine = () => checkList.rows.find(({ rcbarcode }) => rcbarcode === '20003A');
    await vi.waitFor(() => expect(Number(findLine()?.riid)).toBeGreaterThan(0));
    // The first scan has added the object, and the second one ticks it.
    await scan('20003A');
    await vi.waitFor(() => expect(isChecked(findLine()!)).toBe(true));
    expect(await device.officeRows('Code')).toHaveLength(countBefore);
    expect(await readLine('20003A')).toMatchObject({ inid: '9004', rcitemmake: 'Unknown', rcpackshortcut: '30001P' });
  }));

test('scanning a container adds all objects in it to the job, each only once, and Undo removes an object scanned by mistake', () =>
  withSetting('SingleCheckOffByDiary', 'Yes', async () => {
    const createObject = (ccode: string, cnumber: string, containerLabel = '', cextra = 'Artwork') => ({
      ctype: 'Object',
      ccode,
      cnumber,
      cextra,
      cpackapply: containerLabel,
    });
    // The container 30002P contains another one, 30009P, with two objects. The last object is in none.
    const innerContainer = createObject('7001', '30009P', '30002P', 'Container');
    const packedObjects = [createObject('7002', '27002A', '30009P'), createObject('7003', '27003A', '30009P')];
    await device.editOfficeRows('Code', [innerContainer, ...packedObjects, createObject('7004', '27004A')]);
    const scan = await startUplift();
    // Meanwhile, a colleague has already added one of the objects.
    const colleaguesLine = { rpidnumber: ART_JOB, rctype: 'Object', rcinvent: 'Y', rcactuals: 'A', inid: '7003' };
    await device.editOfficeRows('Reminvent', colleaguesLine);
    await scan('30002P');
    /** The objects that the job had before have codes of 9000 and more. */
    const readAddedObjects = async () =>
      (await device.officeRows('Reminvent', { rpidnumber: ART_JOB })).flatMap(({ inid }) =>
        Number(inid) < 9000 ? inid : [],
      );
    await vi.waitFor(async () => expect(await readAddedObjects()).toEqual(['7003', '7001', '7002']));

    expect(await readLine('30009P')).toMatchObject({ rcclientnumber: 'Container' });

    await scan('27004A');
    await vi.waitFor(async () => expect(await readAddedObjects()).toEqual(['7003', '7001', '7002', '7004']));

    await vi.waitFor(() => expect(message.currentToast()?.text).toContain('27004A'));
    const [undo] = message.currentToast()!.commands;
    await undo!.run();
    expect(await device.send({ rpidnumber: ART_JOB })).toBe(true);
    expect(await readAddedObjects()).toEqual(['7003', '7001', '7002']);
  }));

test('the condition in a job and the one in the warehouse are separate, and new text is added to the latest', async () => {
  await selectAppointment(CRATING);
  /** First the condition in the job, then the one in the warehouse. */
  const readConditions = async () => [
    (await device.officeRows('Reminvent', { rcbarcode: '20002A' }))[0]!.rccondition,
    (await device.officeRows('Code', { ctype: 'Object', cnumber: '20002A' }))[0]!.ccondition,
  ];
  const [, conditionInWarehouse] = await readConditions();
  const { tableID } = await readLine('20002A');
  await addToCondition('Scratched', condition.editCondition(tableID));
  await addToCondition('Corner dented', condition.editCondition(tableID, { column: 'rcmarkcomment1' }));
  expect(await device.pendingChanges()).toMatchObject([{ stable: 'Remcost' }, { stable: 'Remcost' }]);
  expect(await device.send({ rpidnumber: ART_JOB })).toBe(true);
  expect(await readConditions()).toEqual(['Scratched', conditionInWarehouse]);

  // In the warehouse, the user adds a text, while the office already has a newer condition.
  await searchObjects('20002A');
  const [storedObject] = await code.getObject('20002A');
  await device.editOfficeRows('Code', { rowid: storedObject!.rowid, ccondition: 'Good, damp' });
  await addToCondition(', loose back', warehouse.editCondition(storedObject!.tableID));
  expect(await readConditions()).toEqual(['Scratched', 'Good, damp, loose back']);
});

test('a change of an object that is sent late overwrites nothing that the warehouse has entered meanwhile', async () => {
  await selectAppointment(CRATING);
  const readOfficeObject = async () => (await device.officeRows('Code', { ctype: 'Object', cnumber: '20001A' }))[0]!;
  const editInWarehouse = async (values: object) =>
    device.editOfficeRows('Code', { rowid: (await readOfficeObject()).rowid!, ...values });
  const { tableID } = (await readLine('20001A')).code!.record;
  await code.save({ tableID, ccondition: 'Good, scratched' });
  await editInWarehouse({ ccondition: 'Good, loose back', cdesc: 'Harbour at dawn' });
  await device.simulateFault({ down: true });
  expect(await device.send()).toBe(false);
  await device.simulateFault({ down: false });
  expect(await device.send()).toBe(true);
  expect(await readOfficeObject()).toMatchObject({
    ccondition: 'Good, loose back, scratched',
    cdesc: 'Harbour at dawn',
  });
  expect(await device.pendingChanges()).toEqual([]);

  // The user changes only the location, but the office gets the whole row.
  await code.save({ tableID, clocation: 'DOCK' });
  await editInWarehouse({ ccondition: 'Restored' });
  expect(await device.send()).toBe(true);
  expect(await readOfficeObject()).toMatchObject({ ccondition: 'Restored', clocation: 'DOCK' });
});

test.each([
  ['in its job', false],
  ['in the warehouse', true],
])(
  'the condition report of an object shows a photo that a colleague has taken, if it is opened %s',
  async (_, isWarehouseCall) => {
    await selectAppointment(UPLIFT);
    const [line] = await remcost.get({ rp: ART_JOB, barcode: '20002A' });
    const photo = {
      rpidnumber: ART_JOB,
      riid: '50101',
      fimref: '50101',
      inid: line!.inid,
      fiencoding: 'image/jpeg',
      fidata: 'AAAA',
    };
    await device.editOfficeRows('File', photo);
    await device.send({ rpidnumber: ART_JOB });
    if (isWarehouseCall) setRemoval();
    const settings = { photo: 'Yes', object: '20002A' };
    const report = { rp: ART_JOB, settings, isWarehouseCall, listArrangements: { object: { group: [], sort: [] } } };
    const [reportedObject] = (await object.load(report as never))!;
    expect(reportedObject!.image).toMatchObject([{ fidata: 'AAAA' }]);
  },
);
