import { comparatorFor } from '#core/view/lists/sorting';
import { groupKeyReaders, readTimesheetLines } from '#forms/timesheet/lines';
import { timesheetState } from '#forms/timesheet/timesheetList';
import { reportTimesheetTemplate, type Timesheet } from '#templates/reports/sections/reportTimesheetTemplate';
import type { ReportSection } from '../build/section';
import { checkSetting } from '../build/settings';
import { groupRows } from './common';

const groupings = ['None', 'Job', 'Resource', 'Date'] as const;

/**
 * The section "Timesheet" of a report: the hours that the crew and the vehicles have worked for the job today. The
 * parameter "timesheetgroup" of the report sets their grouping. By default, it is the same as on the page "Timesheet".
 */
export const timesheeting: ReportSection<Timesheet> = {
  async load({ rp: jobNumber, settings }) {
    const grouping = groupings.find((name) => name === settings.timesheetgroup) ?? timesheetState.currentGroup;
    const workedHours = jobNumber ? await readTimesheetLines({ rp: jobNumber, days: 'today' }) : [];
    workedHours.sort(comparatorFor([{ by: 'diarysort' }]));
    const groups = groupRows(workedHours, grouping === 'None' ? undefined : groupKeyReaders[grouping]);
    // The parameter "enlargeresourcetype" puts the name and the details of a person or vehicle into one line.
    return { grouping, groups, isOneLine: checkSetting(settings, 'enlargeresourcetype') };
  },
  draw: (timesheet) => ({ reportTimesheetingDiv: reportTimesheetTemplate(timesheet) }),
};
