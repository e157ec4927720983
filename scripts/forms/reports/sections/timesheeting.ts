import { comparatorFor } from '#core/view/lists/sorting';
import { groupKeyReaders, readTimesheetLines } from '#forms/timesheet/lines';
import { timesheetState } from '#forms/timesheet/timesheetList';
import { reportTimesheetTemplate, type Timesheet } from '#templates/reports/sections/reportTimesheetTemplate';
import type { ReportSection } from '../build/section';
import { checkSetting } from '../build/settings';
import { groupRows } from './common';

const groupings = ['None', 'Job', 'Resource', 'Date'] as const;

export const timesheeting: ReportSection<Timesheet> = {
  async load({ rp: jobNumber, settings }) {
    const grouping = groupings.find((name) => name === settings.timesheetgroup) ?? timesheetState.currentGroup;
    const workedHours = jobNumber ? await readTimesheetLines({ rp: jobNumber, days: 'today' }) : [];
    workedHours.sort(comparatorFor([{ by: 'diarysort' }]));
    const groups = groupRows(workedHours, grouping === 'None' ? undefined : groupKeyReaders[grouping]);
    return { grouping, groups, isOneLine: checkSetting(settings, 'enlargeresourcetype') };
  },
  draw: (timesheet) => ({ reportTimesheetingDiv: reportTimesheetTemplate(timesheet) }),
};
