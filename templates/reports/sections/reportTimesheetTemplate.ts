import { html } from 'lit';
import type { RowGroup } from '#forms/reports/sections/common';
import type { ResourceRow, TimesheetGrouping } from '#forms/timesheet/lines';
import { translate } from '#session/language/translation';
import { describeTimesheetRow, groupTitle, timeColumns, timeValues } from '#templates/timesheet/timesheetListTemplate';
import { reportTable } from './reportTable';

/** The hours of the crew and the vehicles as a report prints them. */
export interface Timesheet {
  grouping: TimesheetGrouping | 'None';
  groups: RowGroup<ResourceRow>[];
  /** Whether the name and the details are on the same line. */
  isOneLine?: boolean;
}

/**
 * The name of a person or a vehicle in the timesheet of a report, with some details. If the hours are grouped by date,
 * the detail is the diary entry, because a person may work at two appointments on the same day.
 */
function nameAndDetails(row: ResourceRow, grouping: string, isOneLine?: boolean) {
  const [name, ...usualDetails] = describeTimesheetRow(row, grouping, true);
  const details = grouping === 'Date' && row.diary ? [translate(row.diary.dddesc)] : usualDetails;
  if (isOneLine) return [name, ...details].join(' ');
  return html`${name}<span class="reportNote">${details.join(' · ')}</span>`;
}

/**
 * Draws a table with the working hours of the crew and the vehicles for a report. The hours can be grouped, for example
 * by date.
 */
export const reportTimesheetTemplate = ({ grouping, groups, isOneLine }: Timesheet) =>
  reportTable<ResourceRow>(
    [
      { title: '', cell: (row) => nameAndDetails(row, grouping, isOneLine) },
      ...timeColumns.map((title, index) => ({
        title,
        className: 'figure',
        cell: (row: ResourceRow) => timeValues(row)[index],
      })),
    ],
    groups.map(([name, rows]) => ({ heading: grouping === 'None' ? undefined : groupTitle(name, grouping), rows })),
  );
