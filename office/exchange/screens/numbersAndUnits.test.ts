import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { message } from '#core/view/dialogs/message';
import { textsIn } from '#core/view/texts.fixture';
import type { Diary, Remcost, Removal } from '#database/rows';
import { account, accountRows, loadAccount } from '#forms/account/accountList';
import { editCharge } from '#forms/account/lines/lineEditor';
import { closeCheckOff, openCheckOff } from '#forms/checkOff/state/lines';
import { editEntry } from '#forms/diary/entry/editEntry';
import { editInventory } from '#forms/inventory/editor/itemEditor';
import { formatTotal } from '#forms/inventory/list/rowTexts';
import { lines } from '#forms/inventory/state/lines';
import { editJob } from '#forms/jobs/details/editJob';
import { createReport } from '#forms/reports/build/loadReport';
import type { Report } from '#forms/reports/build/section';
import { charges } from '#forms/reports/sections/charges';
import { inventory } from '#forms/reports/sections/inventory/inventory';
import type { InventoryListing } from '#forms/reports/sections/inventory/listedLine';
import { editTimes } from '#forms/timesheet/editing';
import type { LineRow } from '#forms/timesheet/lines';
import { custinvd } from '#records/account/custinvd';
import { setCurrentEntryAndJob, setCurrentRemoval } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { getSetting, setSetting } from '#session/codes';
import { row as accountRow } from '#templates/account/accountListTemplate';
import { diaryDetailsTemplate } from '#templates/diary/diaryDetailsTemplate';
import { jobInformation } from '#templates/jobs/jobInformation';
import { reportChargesTemplate } from '#templates/reports/sections/reportChargesTemplate';
import { reportInventoryTemplate } from '#templates/reports/sections/reportInventoryTemplate';
import { reportTimesheetTemplate } from '#templates/reports/sections/reportTimesheetTemplate';
import { detailsResourcesTemplate } from '#templates/summary/detailsTemplates';
import { timesheetListTemplate } from '#templates/timesheet/timesheetListTemplate';
import { JOB, startDeviceWithJobs } from '../testDevice';

const device = await startDeviceWithJobs(JOB);
const changed = new Map<string, string>();

/** Until the end of the test. */
function settings(values: Record<string, string>): void {
  for (const [name, value] of Object.entries(values)) {
    if (!changed.has(name)) changed.set(name, getSetting(name).value);
    setSetting(name, value);
  }
}

beforeEach(async () => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
  vi.spyOn(message, 'popup').mockReturnValue(undefined);
  await setCurrentRemoval(JOB);
});

afterEach(() => {
  for (const [name, value] of changed) setSetting(name, value);
  changed.clear();
  vi.restoreAllMocks();
});

/** Every place says this figure, as a word of its own. */
function expectIn(figure: string, places: Record<string, unknown>): void {
  for (const [name, drawn] of Object.entries(places)) expect([name, ...textsIn(drawn)]).toContain(figure);
}

test.each([
  ['8.30', 'Point', '8.30', '8.5'],
  ['7,45', 'Comma', '7,45', '7.75'],
  ['0:12', 'Point', '0.12', '0.2'],
])(
  '%s hours, typed by a user with a %s, read %s everywhere, and the office gets %s',
  async (typed, mark, shown, sent) => {
    settings({ decimalseparator: mark, SendSMSOnDiaryEdit: 'Yes' });
    const [entry] = await diary.get({ rp: JOB });
    fillInNextForm({ ddhours: typed, ddhoursact: typed });
    await editEntry(entry as Diary, {});
    const [id = 0] = await remcost.save({
      rpidnumber: JOB,
      rctype: 'Labour',
      rcno: 'Jo',
      rcunique: 'Jo',
      rcstart: '08:00',
    });
    const stored = async () => (await remcost.getByTid(id))[0] as Remcost;
    const row = async (): Promise<LineRow> => ({
      remcost: await stored(),
      removal: {},
      jobsort: '',
      date: '',
      diarysort: '',
    });
    fillInNextForm({ rcact: typed });
    await editTimes(await row());
    const line = await row();
    expectIn(shown, {
      entry: diaryDetailsTemplate({ diary: (await diary.getByTid(entry!.tableID))[0]!, removal: {} }),
      list: timesheetListTemplate({ currentGroup: 'Date', isJob: true }).row?.(line),
      paper: reportTimesheetTemplate({ grouping: 'None', groups: [['', [line]]] }),
    });
    expect(await device.send()).toBe(true);
    expect(await device.officeRows('Diary', { ddid: entry!.ddid })).toMatchObject([
      { ddhours: sent, ddhoursact: sent },
    ]);
    expect(await device.officeRows('Remcost', { rcunique: 'Jo' })).toMatchObject([{ rcact: sent }]);
  },
);

/** A line as it is stored, at 100.00 with a tax of 20 per cent in it, or at nothing and without any. */
const inc = {
  cidqty: '1',
  cidrate: '100.00',
  cidratetax: '16.67',
  cidvalue: '100.00',
  cidtax: '16.67',
  cidtaxrate: '20',
};
const free = { cidqty: '1', cidrate: '0.00', cidratetax: '0', cidvalue: '0.00', cidtax: '0', cidtaxrate: '0' };

test.each<[typed: Record<string, string>, mark: string, line: object, shown: string, sent: object]>([
  [{ cidqty: '2', cidrate: '1,234.50' }, 'Point', free, '2 1234.50 2469.00 0.00', { cidvalue: '2469.00' }],
  [{ cidqty: '2', cidrate: '1.234,50' }, 'Comma', free, '2 1234,50 2469,00 0,00', { cidvalue: '2469.00' }],
  [{ cidqty: '2', cidrate: '0.005' }, 'Point', free, '2 0.005 0.01 0.00', { cidvalue: '0.01' }],
  [{ cidqty: '3' }, 'Point', inc, '3 100.00 299.99 50.00', { cidvalue: '299.99', cidtax: '50.00' }],
  [{ cidqty: '7.333', cidrate: '54.66' }, 'Point', inc, '7.333 65.59 480.98 80.16', { cidqty: '7.333' }],
  [{ cidqty: '3', cidvalue: '100' }, 'Point', inc, '3 40.00 120.00 20.00', { cidvalue: '120.00' }],
  [{ cidrate: '-10' }, 'Point', inc, '1 -12.00 -12.00 -2.00', { cidvalue: '-12.00', cidtax: '-2.00' }],
])(
  'who types %o with a %s reads the same on screen and paper as at the office',
  async (typed, mark, line, shown, sent) => {
    settings({ decimalseparator: mark });
    const [charge] = await custinvd.get({ rp: JOB });
    const { ciinv, tableID } = charge!;
    await custinvd.save({ tableID, ...line });
    fillInNextForm(typed);
    await editCharge(tableID);
    Object.assign(account, { job: JOB, isCollapsed: false, taxDisplay: 'Inc Tax' });
    await loadAccount();
    const figuresIn = (drawn: unknown) =>
      textsIn(drawn)
        .filter((word) => /\d/.test(word))
        .join(' ');
    const own = accountRows.rows.filter(({ group }) => group === ciinv);
    const onScreen = figuresIn(own.map(accountRow));
    const report = await createReport({ rp: JOB }, {} as Parameters<typeof createReport>[1]);
    const onPaper = figuresIn(reportChargesTemplate((await charges.load(report))!, {}));
    expect(onScreen).toContain(shown);
    expect(onPaper).toContain(shown);
    const [due, dueOnPaper] = [onScreen, onPaper].map((text) => text.split(' ').at(-1)!);
    // Only the paper tells by how much too much was paid.
    expect(due).toBe(dueOnPaper!.startsWith('-') ? '0.00' : dueOnPaper);
    expect(await device.send()).toBe(true);
    expect(await device.officeRows('Custinvd', { cidid: charge!.cidid })).toMatchObject([sent]);
  },
);

test('on a visit, too, the quotation lists what was charged on other days', async () => {
  const [visit] = await diary.get({ rp: JOB, desc: 'Pack and uplift' });
  expect(await setCurrentEntryAndJob(visit!)).toBe(true);
  const report = await createReport({ rp: JOB }, {} as Parameters<typeof createReport>[1]);
  const listed = await charges.load(report);
  expectIn('Piano', { quotation: listed && reportChargesTemplate(listed, {}) });
});

test.each([
  ['Feet', '35.31', '1.000'],
  ['Meters', '1', '1.000'],
])('a volume of a user who thinks in %s reads %s everywhere, and is %s m³ at the office', async (unit, typed, sent) => {
  settings({ UserVolume: unit, PreferredWeightDisplay: 'Disabled' });
  const shown = Number(typed).toFixed(2);
  const atOffice = async (table: string, key: Record<string, string>) => {
    expect(await device.send()).toBe(true);
    const [row] = await device.officeRows(table, key);
    return Number(row?.rmeters ?? row?.rccube).toFixed(3);
  };
  fillInNextForm({ rmeters: typed });
  await editJob('Information');
  expectIn(shown, { job: jobInformation((await removal.getByRp(JOB))[0] as Removal) });
  expect(await atOffice('Removal', { rnumber: JOB })).toBe(sent);

  await lines.open();
  const item = lines.all().find(({ rcactuals }) => rcactuals === 'E')!;
  fillInNextForm({ rccube: typed, rcest: '1' });
  await editInventory([item.tableID]);
  const listing = {
    groups: [['', [lines.get(item.tableID)]]],
    open: [],
    extras: [],
    isActual: false,
    isFineArt: false,
  } as unknown as InventoryListing;
  const report = { settings: { showvolume: 'Yes' }, arrangement: {} } as unknown as Report;
  expectIn(shown, { list: formatTotal(lines.get(item.tableID)!), paper: reportInventoryTemplate(listing, report) });
  await lines.close();
  expect(await atOffice('Reminvent', { riid: item.riid })).toBe(sent);
});

test.each([
  ['Meters', 'inventory', () => lines.open().then(lines.close)],
  ['Feet', 'inventory', () => lines.open().then(lines.close)],
  ['Feet', 'check-off', () => openCheckOff({ isDiary: false, isFineArt: false }).then(closeCheckOff)],
])(
  'a job has the volume that the office gives it until who reads %s opens its %s, then that of its goods',
  async (unit, _, open) => {
    settings({ UserVolume: unit });
    const volume = async () => (await removal.getByRp(JOB))[0]?.rmeters;
    expect(await volume()).toBe('42.50');
    await open();
    expect(await volume()).toBe('12.15');
  },
);

test.each([
  ['31', true],
  ['0.00', false],
])('a number of items, or of men under one name, is shown where there is one: %s', async (count, isShown) => {
  settings({ ShowLabourQuantityInSummary: 'Yes' });
  const [job] = await removal.getByRp(JOB);
  const [id] = await remcost.save({ rpidnumber: JOB, rctype: 'Labour', rcno: 'Jo', rcqty: count });
  const [line] = await remcost.getByTid(id);
  const row = { remcost: line!, removal: {}, jobsort: '', date: '', diarysort: '' };
  const drawn = [
    jobInformation({ ...job!, rixpackages: count }),
    timesheetListTemplate({ currentGroup: 'Date', isJob: true }).row?.(row),
    detailsResourcesTemplate.row?.(line!),
  ];
  expect(drawn.map((texts) => textsIn(texts).includes(count))).toEqual(drawn.map(() => isShown));
});

test('the value that the crew gives a piece stands on the paper for the insurance', async () => {
  await lines.open();
  const item = lines.all().find(({ rcactuals }) => rcactuals === 'E')!;
  fillInNextForm({ rcinstotal: '3450' });
  await editInventory([item.tableID]);
  await lines.close();
  const report = await createReport({ rp: JOB, showvalue: 'Yes' }, {} as Parameters<typeof createReport>[1]);
  expectIn('3450', { paper: reportInventoryTemplate((await inventory.load(report))!, report) });
});
