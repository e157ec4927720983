import { compareAll } from '#core/view/lists/order';
import { groupOf, readLines } from '#forms/timesheet/lines';
import { state } from '#forms/timesheet/sheet';
import { reportTimesheetTemplate, type Timesheet } from '#templates/reports/sections/reportTimesheetTemplate';
import type { Section } from '../build/section';
import { checkSetting } from '../build/settings';
import { grouped } from './common';

const groupings = ['None', 'Job', 'Resource', 'Date'] as const;

/** The hours of the crew and the vehicles on this day of work. */
export const timesheeting: Section<Timesheet> = {
  async load({ rp, settings }) {
    const grouping = groupings.find((name) => name === settings.timesheetgroup) ?? state.currentGroup;
    const lines = rp ? await readLines({ rp, days: 'today' }) : [];
    lines.sort(compareAll([{ by: 'diarysort' }]));
    const groups = grouped(lines, grouping === 'None' ? undefined : groupOf[grouping]);
    return { grouping, groups, isOneLine: checkSetting(settings, 'enlargeresourcetype') };
  },
  draw: (sheet) => ({ reportTimesheetingDiv: reportTimesheetTemplate(sheet) }),
};
