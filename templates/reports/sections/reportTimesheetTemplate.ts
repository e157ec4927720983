/*
 * Prints timesheet rows as a report table, with the person and some details in the first column
 * and the times in the others. The groups arrive as pairs of name and rows, and are turned into
 * the headed groups that `reportTable` expects.
 */
import { html } from 'lit';
import type { RowGroup } from '#forms/reports/sections/common';
import type { ResourceRow, TimesheetGrouping } from '#forms/timesheet/lines';
import { translate } from '#session/language/translation';
import { describeTimesheetRow, groupTitle, timeColumns, timeValues } from '#templates/timesheet/timesheetListTemplate';
import { reportTable } from './reportTable';

export interface Timesheet {
  /**
   * With "None" the names of the groups are dropped and no heading rows are drawn.
   */
  grouping: TimesheetGrouping | 'None';
  groups: RowGroup<ResourceRow>[];
  isOneLine?: boolean;
}

/** A person may have two appointments on the same day. Grouped by date, only the diary entry tells them apart. */
function nameAndDetails(row: ResourceRow, grouping: string, isOneLine?: boolean) {
  const [name, ...usualDetails] = describeTimesheetRow(row, grouping, true);
  // A row without a diary entry keeps its usual details, even if grouped by date.
  const details = grouping === 'Date' && row.diary ? [translate(row.diary.dddesc)] : usualDetails;
  if (isOneLine) return [name, ...details].join(' ');
  return html`${name}<span class="reportNote">${details.join(' · ')}</span>`;
}

export const reportTimesheetTemplate = ({ grouping, groups, isOneLine }: Timesheet) =>
  reportTable<ResourceRow>(
    [
      { title: '', cell: (row) => nameAndDetails(row, grouping, isOneLine) },
      ...timeColumns.map((title, index) => ({
        title,
        className: 'figure',
        // Titles and values are matched by position, so `timeValues` has to keep the order of
        // `timeColumns`.
        cell: (row: ResourceRow) => timeValues(row)[index],
      })),
    ],
    groups.map(([name, rows]) => ({ heading: grouping === 'None' ? undefined : groupTitle(name, grouping), rows })),
  );
