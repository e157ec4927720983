/*
 * Checks that hours stored as decimals read the same wherever they are drawn, and survive a round
 * trip through the forms. One line and one diary entry with the same stored value go through the
 * list templates, the report and the time fields. Then the shown text is typed into an emptied
 * field, and saving it must give back exactly the stored value.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type DynamicModalDescription, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Fields, RowValues } from '#core/toolkit/editor/field';
import { OpenForm } from '#core/toolkit/editor/openForm';
import { saveForm } from '#core/toolkit/editor/saving';
import { textsIn } from '#core/view/texts.fixture';
import type { DiaryEntry, JobLine } from '#database/rows';
import type { DiaryPair } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { fillCodes } from '#session/codes.fixture';
import { blankRow } from '#session/rows';
import { diaryDetailsTemplate } from '#templates/diary/diaryDetailsTemplate';
import { reportTimesheetTemplate } from '#templates/reports/sections/reportTimesheetTemplate';
import * as resourceListTemplate from '#templates/timesheet/resourceListTemplate';
import { timesheetListTemplate } from '#templates/timesheet/timesheetListTemplate';
import { diaryEntryFields } from '../diary/entry/entryFields';
import type { ResourceRow } from './lines';
import { resourcesForm } from './resources/resourcesForm';
import { createTimeFields, diaryEntryTimeColumns, lineTimeColumns } from './timeFields';

beforeEach(() => fillCodes([]));

/**
 * The fields are taken from the description that the Edit command hands to the modal, so the test
 * covers what this form really opens with.
 */
async function getResourceFields(line: JobLine): Promise<Fields<RowValues>> {
  const open = vi.spyOn(dynamicModal, 'open').mockResolvedValue(undefined);
  vi.spyOn(remcost, 'getByTid').mockResolvedValue([{ ...line, groupId: '1' }]);
  resourcesForm.lines.set([line]);
  // The command gets no argument, so the line has to be selected before it runs.
  resourcesForm.lines.select(resourcesForm.lines.rows[0]);
  await resourcesForm.commands.find(({ text }) => text === 'Edit')?.run?.();
  const [description] = open.mock.lastCall as unknown as [DynamicModalDescription];
  return description.values;
}

// Stored digits after the point are a fraction of an hour, shown ones are minutes: 0.75 × 60 = 45,
// so 7.75 becomes 7.45. The third value is 8 + 11 / 60, which has no short decimal form.
test.each([
  ['8.5', '8.30'],
  ['7.75', '7.45'],
  ['8.183333333333334', '8.11'],
])('%s hours are shown as %s in every form, list and report', async (stored, shown) => {
  const line = blankRow<JobLine>({ tableID: 1, rctype: 'Labour', rcno: 'Jo', rcact: stored });
  const entry = blankRow<DiaryEntry>({ tableID: 1, ddhours: stored, ddhoursact: stored });
  const row = { remcost: line, removal: {}, jobsort: '', date: '', diarysort: '' } as ResourceRow;

  const drawnViews = {
    timesheet: timesheetListTemplate({ currentGroup: 'Date', isJob: true }).row?.(row),
    resources: resourceListTemplate.row(line),
    entry: diaryDetailsTemplate({ diary: entry, removal: {} } as DiaryPair),
  };
  // The name is in the list only to tell which view failed. A text must match as a whole here,
  // whereas the report below is searched as one string.
  for (const [name, view] of Object.entries(drawnViews)) expect([name, ...textsIn(view)]).toContain(shown);
  expect(JSON.stringify(reportTimesheetTemplate({ grouping: 'None', groups: [['', [row]]] }))).toContain(shown);

  const forms: [RowValues, Fields<RowValues>, string][] = [
    [{ ...entry }, diaryEntryFields.timeFields as Fields<RowValues>, 'ddhoursact'],
    [{ ...entry }, diaryEntryFields.timeFields as Fields<RowValues>, 'ddhours'],
    [{ ...entry }, createTimeFields<DiaryEntry>(diaryEntryTimeColumns).fields as Fields<RowValues>, 'ddhoursact'],
    [{ ...line }, createTimeFields<JobLine>(lineTimeColumns).fields as Fields<RowValues>, 'rcact'],
    [{ ...line }, await getResourceFields(line), 'rcact'],
  ];
  for (const [item, values, column] of forms) {
    expect(new OpenForm(values, { ...item }).get(column)).toBe(shown);
    // The column starts empty, so that setting the shown text is a real change.
    const form = new OpenForm(values, { ...item, [column]: '' });
    form.set(column, shown);
    const saved = await saveForm(form, { title: '', item: {}, values: [] }, Promise.resolve({}));
    // An entered 8.11 has to come back as 8.183333333333334; a value rounded to 8.18 would fail.
    expect(saved?.row[column]).toBe(stored);
  }
});
