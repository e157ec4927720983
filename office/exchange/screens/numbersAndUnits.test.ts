/*
 * Types numbers into the edit forms for diary entries, times, charges, jobs and inventory items,
 * and follows them to the pages, the reports and the office. A test prepares the typed texts with
 * `fillInNextForm`, calls the editor that uses them, and reads the stored row again for the
 * templates. Sending then shows what the office receives. The tests share one device, so settings
 * changed by a test are put back after it, and the current job and the answers to dialogs are set
 * before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { message } from '#core/view/dialogs/message';
import { textsIn } from '#core/view/texts.fixture';
import type { DiaryEntry, Job, JobLine } from '#database/rows';
import { accountRows, accountState, loadAccount } from '#forms/account/accountList';
import { editCharge } from '#forms/account/lines/lineEditor';
import { closeCheckOff, openCheckOff } from '#forms/checkOff/state/lines';
import { editDiaryEntry } from '#forms/diary/entry/editEntry';
import { editInventory } from '#forms/inventory/editor/itemEditor';
import { formatTotal } from '#forms/inventory/list/rowTexts';
import { inventoryItems } from '#forms/inventory/state/lines';
import { editJob } from '#forms/jobs/details/editJob';
import { createReport } from '#forms/reports/build/loadReport';
import type { Report } from '#forms/reports/build/section';
import { charges } from '#forms/reports/sections/charges';
import { inventory } from '#forms/reports/sections/inventory/inventory';
import type { InventoryListing } from '#forms/reports/sections/inventory/listedItem';
import { editTimes } from '#forms/timesheet/editing';
import type { ResourceRow } from '#forms/timesheet/lines';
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

/*
 * Users type numbers in their own notation and units. Every page and report shows the same number, and the office gets
 * it in its own notation: with a decimal point, in hours or cubic metres.
 */

const device = await startDeviceWithJobs(JOB);
/**
 * Holds the values from before a test's first change, by the name of the setting. It is empty
 * between tests.
 */
const originalSettings = new Map<string, string>();

/** Changes settings until the end of the test. */
function changeSettings(values: Record<string, string>): void {
  for (const [name, value] of Object.entries(values)) {
    // Only the first change of a setting records its value. If a test changed it twice, the second
    // call would otherwise keep the test's own value as the original.
    if (!originalSettings.has(name)) originalSettings.set(name, getSetting(name).value);
    setSetting(name, value);
  }
}

// The answers to dialogs are set for each test, because `afterEach` restores the real functions.
// Questions get the answer "no" at once, so no editor waits for a user.
beforeEach(async () => {
  vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
  vi.spyOn(message, 'popup').mockReturnValue(undefined);
  await setCurrentRemoval(JOB);
});

afterEach(() => {
  // Clearing the map after restoring lets the next test record its own original values.
  for (const [name, value] of originalSettings) setSetting(name, value);
  originalSettings.clear();
  vi.restoreAllMocks();
});

/** The text must stand between spaces. The names of the templates are only for the error message. */
function expectIn(text: string, templatesByName: Record<string, unknown>): void {
  for (const [name, template] of Object.entries(templatesByName)) expect([name, ...textsIn(template)]).toContain(text);
}

// Hours are shown with minutes: 8.30 are eight and a half hours, which are sent as 8.5.
test.each([
  ['8.30', 'Point', '8.30', '8.5'],
  ['7,45', 'Comma', '7,45', '7.75'],
  ['0:12', 'Point', '0.12', '0.2'],
])(
  'hours that are typed as %s (decimal separator: %s) are shown as %s everywhere, and sent as %s',
  async (typedHours, separator, shownHours, sentHours) => {
    changeSettings({ decimalseparator: separator, SendSMSOnDiaryEdit: 'Yes' });
    const [entry] = await diary.get({ rp: JOB });
    // The same text goes into both fields for hours, so the planned and the actual hours must be
    // converted alike. It has to be prepared before the editor opens its form.
    fillInNextForm({ ddhours: typedHours, ddhoursact: typedHours });
    await editDiaryEntry(entry as DiaryEntry, {});
    // Saving without a `tableID` creates a line and returns its id. The `rcunique` value finds the
    // same line at the office later.
    const [lineId = 0] = await remcost.save({
      rpidnumber: JOB,
      rctype: 'Labour',
      rcno: 'Jo',
      rcunique: 'Jo',
      rcstart: '08:00',
    });
    // Reads the line from storage at each call. The editor gets the row as it was before the edit,
    // and the templates get a second one with the stored hours.
    const readTimesheetRow = async (): Promise<ResourceRow> => ({
      remcost: (await remcost.getByTid(lineId))[0] as JobLine,
      removal: {},
      jobsort: '',
      date: '',
      diarysort: '',
    });
    fillInNextForm({ rcact: typedHours });
    await editTimes(await readTimesheetRow());
    const timesheetRow = await readTimesheetRow();
    expectIn(shownHours, {
      entry: diaryDetailsTemplate({ diary: (await diary.getByTid(entry!.tableID))[0]!, removal: {} }),
      timesheet: timesheetListTemplate({ currentGroup: 'Date', isJob: true }).row?.(timesheetRow),
      report: reportTimesheetTemplate({ grouping: 'None', groups: [['', [timesheetRow]]] }),
    });
    // The office gets fractions of an hour instead of minutes: 7,45 becomes 7 + 45/60 = 7.75, and
    // 0:12 becomes 12/60 = 0.2.
    expect(await device.send()).toBe(true);
    expect(await device.officeRows('Diary', { ddid: entry!.ddid })).toMatchObject([
      { ddhours: sentHours, ddhoursact: sentHours },
    ]);
    expect(await device.officeRows('Remcost', { rcunique: 'Jo' })).toMatchObject([{ rcact: sentHours }]);
  },
);

/** The stored price contains a tax of 20%. Users type prices without the tax. */
const taxedCharge = {
  cidqty: '1',
  cidrate: '100.00',
  cidratetax: '16.67',
  cidvalue: '100.00',
  cidtax: '16.67',
  cidtaxrate: '20',
};
/**
 * Without tax, the value is simply quantity times rate, which leaves the notation as the thing to
 * check. Both 1,234.50 with a decimal point and 1.234,50 with a decimal comma give 2 × 1234.50 =
 * 2469.00. A rate of 0.005 must keep its third decimal, or the value would not be 0.01.
 */
const freeCharge = { cidqty: '1', cidrate: '0.00', cidratetax: '0', cidvalue: '0.00', cidtax: '0', cidtaxrate: '0' };

// The shown text has the quantity, the rate, the value and the tax.
test.each<[typed: Record<string, string>, separator: string, charge: object, shownText: string, sentValues: object]>([
  [{ cidqty: '2', cidrate: '1,234.50' }, 'Point', freeCharge, '2 1234.50 2469.00 0.00', { cidvalue: '2469.00' }],
  [{ cidqty: '2', cidrate: '1.234,50' }, 'Comma', freeCharge, '2 1234,50 2469,00 0,00', { cidvalue: '2469.00' }],
  [{ cidqty: '2', cidrate: '0.005' }, 'Point', freeCharge, '2 0.005 0.01 0.00', { cidvalue: '0.01' }],
  [{ cidqty: '3' }, 'Point', taxedCharge, '3 100.00 299.99 50.00', { cidvalue: '299.99', cidtax: '50.00' }],
  [{ cidqty: '7.333', cidrate: '54.66' }, 'Point', taxedCharge, '7.333 65.59 480.98 80.16', { cidqty: '7.333' }],
  [{ cidqty: '3', cidvalue: '100' }, 'Point', taxedCharge, '3 40.00 120.00 20.00', { cidvalue: '120.00' }],
  [{ cidrate: '-10' }, 'Point', taxedCharge, '1 -12.00 -12.00 -2.00', { cidvalue: '-12.00', cidtax: '-2.00' }],
])(
  'if the user types %o for a charge (decimal separator: %s), the page, the report and the office have the same amounts',
  async (typed, separator, charge, shownText, sentValues) => {
    changeSettings({ decimalseparator: separator });
    const [storedCharge] = await custinvd.get({ rp: JOB });
    const { ciinv, tableID } = storedCharge!;
    // The charge keeps its identity and its invoice, but gets the amounts of the case, so that
    // each calculation starts from known numbers.
    await custinvd.save({ tableID, ...charge });
    fillInNextForm(typed);
    // The expected amounts follow from rounding the value without tax first, then the tax, and
    // adding both. For 7.333 × 54.66, that is 400.82 + 80.16 = 480.98, whereas 7.333 times the
    // shown rate of 65.59 would give 480.97. Likewise, 3 × 83.33 = 249.99 with a tax of 50.00
    // gives 299.99. If the value is typed, the rate follows from it: 100 becomes 120.00 with tax,
    // and a third of that is 40.00.
    await editCharge(tableID);
    // The expected texts contain the rate and the value with tax, so the page must display them
    // that way. The state is set before the account is loaded.
    Object.assign(accountState, { job: JOB, isCollapsed: false, taxDisplay: 'Inc Tax' });
    await loadAccount();
    // Keeps the words that contain a digit. Without the labels between them, the quantity, rate,
    // value and tax stand side by side, and one text can be compared with both the page and the
    // report.
    const numbersIn = (template: unknown) =>
      textsIn(template)
        .filter((word) => /\d/.test(word))
        .join(' ');
    // Limits the page to the invoice of the edited charge, so that the last number is the amount
    // due of this invoice.
    const rowsOfInvoice = accountRows.rows.filter(({ group }) => group === ciinv);
    const numbersOnPage = numbersIn(rowsOfInvoice.map(accountRow));
    const report = await createReport({ rp: JOB }, {} as Parameters<typeof createReport>[1]);
    const numbersInReport = numbersIn(reportChargesTemplate((await charges.load(report))!, {}));
    expect(numbersOnPage).toContain(shownText);
    expect(numbersInReport).toContain(shownText);
    // Both end with the amount due. If the customer has paid too much, only the report shows a negative amount.
    const [dueOnPage, dueInReport] = [numbersOnPage, numbersInReport].map((text) => text.split(' ').at(-1)!);
    expect(dueOnPage).toBe(dueInReport!.startsWith('-') ? '0.00' : dueInReport);
    expect(await device.send()).toBe(true);
    // The separator affects the display alone: 2469,00 on the page is still 2469.00 at the office.
    expect(await device.officeRows('Custinvd', { cidid: storedCharge!.cidid })).toMatchObject([sentValues]);
  },
);

test('the quotation lists all charges of a job, even if an appointment on another day is selected', async () => {
  const [appointment] = await diary.get({ rp: JOB, desc: 'Pack and uplift' });
  // If the appointment could not be selected, the quotation would list the charges anyway and the
  // test would prove nothing.
  expect(await setCurrentEntryAndJob(appointment!)).toBe(true);
  const report = await createReport({ rp: JOB }, {} as Parameters<typeof createReport>[1]);
  const chargeSection = await charges.load(report);
  expectIn('Piano', { quotation: chargeSection && reportChargesTemplate(chargeSection, {}) });
});

test.each([
  ['Feet', '35.31', '1.000'],
  ['Meters', '1', '1.000'],
])(
  'with the unit "%s", a volume of %s is shown with two decimals everywhere, and the office gets %s m³',
  async (unit, typedVolume, sentVolume) => {
    changeSettings({ UserVolume: unit, PreferredWeightDisplay: 'Disabled' });
    const shownVolume = Number(typedVolume).toFixed(2);
    // The office keeps the volume of a job in `rmeters` and that of an item in `rccube`, so the
    // first one that is present counts. If the row is missing, the result is "NaN" and the
    // comparison fails.
    const sendAndReadVolume = async (table: string, key: Record<string, string>) => {
      expect(await device.send()).toBe(true);
      const [officeRow] = await device.officeRows(table, key);
      // A cubic metre has about 35.3147 cubic feet, so 35.31 cubic feet are 0.9999 m³, which is
      // 1.000 with three decimals.
      return Number(officeRow?.rmeters ?? officeRow?.rccube).toFixed(3);
    };
    fillInNextForm({ rmeters: typedVolume });
    await editJob('Information');
    expectIn(shownVolume, { job: jobInformation((await removal.getByRp(JOB))[0] as Job) });
    // The volume of the job is checked before the inventory is opened, because opening and closing
    // the inventory replaces it with the volume of the items.
    expect(await sendAndReadVolume('Removal', { rnumber: JOB })).toBe(sentVolume);

    await inventoryItems.open();
    const estimatedItem = inventoryItems.all().find(({ rcactuals }) => rcactuals === 'E')!;
    // With a quantity of 1, the total volume in the list equals the typed volume of the single
    // item.
    fillInNextForm({ rccube: typedVolume, rcest: '1' });
    await editInventory([estimatedItem.tableID]);
    // A listing with one unnamed group and the edited item is enough for the template. The casts
    // allow the fields that this test does not use to be absent.
    const listing = {
      groups: [['', [inventoryItems.get(estimatedItem.tableID)]]],
      open: [],
      extraFields: [],
      isActual: false,
      isFineArt: false,
    } as unknown as InventoryListing;
    const report = { settings: { showvolume: 'Yes' }, listArrangements: {} } as unknown as Report;
    expectIn(shownVolume, {
      list: formatTotal(inventoryItems.get(estimatedItem.tableID)!),
      report: reportInventoryTemplate(listing, report),
    });
    await inventoryItems.close();
    expect(await sendAndReadVolume('Reminvent', { riid: estimatedItem.riid })).toBe(sentVolume);
  },
);

test.each([
  ['Meters', 'inventory', () => inventoryItems.open().then(inventoryItems.close)],
  ['Feet', 'inventory', () => inventoryItems.open().then(inventoryItems.close)],
  ['Feet', 'check-off', () => openCheckOff({ isDiary: false, isFineArt: false }).then(closeCheckOff)],
])(
  'with the unit "%s", a job keeps the volume from the office until its %s is opened, and then has that of its items',
  async (unit, _, openAndClosePage) => {
    changeSettings({ UserVolume: unit });
    const readVolume = async () => (await removal.getByRp(JOB))[0]?.rmeters;
    expect(await readVolume()).toBe('42.50');
    await openAndClosePage();
    // Both units expect the same number, since the job's volume is stored in cubic metres. In
    // cubic feet, 12.15 m³ would be about 429.
    expect(await readVolume()).toBe('12.15');
  },
);

test.each([
  ['31', true],
  ['0.00', false],
])(
  'if a job has %s items, or a line of the crew has as many people, the pages show the number: %s',
  async (count, isShown) => {
    changeSettings({ ShowLabourQuantityInSummary: 'Yes' });
    const [job] = await removal.getByRp(JOB);
    const [lineId] = await remcost.save({ rpidnumber: JOB, rctype: 'Labour', rcno: 'Jo', rcqty: count });
    const [crewLine] = await remcost.getByTid(lineId);
    const timesheetRow = { remcost: crewLine!, removal: {}, jobsort: '', date: '', diarysort: '' };
    // The number of items is set in a copy of the job, while the crew line is really stored and
    // read back.
    const templates = [
      jobInformation({ ...job!, rixpackages: count }),
      timesheetListTemplate({ currentGroup: 'Date', isJob: true }).row?.(timesheetRow),
      detailsResourcesTemplate.row?.(crewLine!),
    ];
    // The text "0.00" is not empty and therefore counts as true in JavaScript, so a template that
    // tests the text itself would show it. Comparing a list of results reveals which of the
    // templates is wrong.
    expect(templates.map((template) => textsIn(template).includes(count))).toEqual(templates.map(() => isShown));
  },
);

test('the insured value that the crew enters for an item is in the report', async () => {
  await inventoryItems.open();
  const estimatedItem = inventoryItems.all().find(({ rcactuals }) => rcactuals === 'E')!;
  fillInNextForm({ rcinstotal: '3450' });
  await editInventory([estimatedItem.tableID]);
  // The report loads its section from the job here instead of getting a prepared listing, so the
  // value must have reached storage by then.
  await inventoryItems.close();
  const report = await createReport({ rp: JOB, showvalue: 'Yes' }, {} as Parameters<typeof createReport>[1]);
  expectIn('3450', { report: reportInventoryTemplate((await inventory.load(report))!, report) });
});
