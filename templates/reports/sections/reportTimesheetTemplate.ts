import { html } from 'lit';
import type { RowGroup } from '#forms/reports/sections/common';
import type { Grouping, LineRow } from '#forms/timesheet/lines';
import { translate } from '#session/language/translation';
import { groupTitle, nameTexts, timeColumns, timeValues } from '#templates/timesheet/timesheetListTemplate';
import { reportTable } from './reportTable';

export interface Timesheet {
  grouping: Grouping | 'None';
  groups: RowGroup<LineRow>[];
  isOneLine?: boolean;
}

/** One person may have been on two visits of the day. */
function name(row: LineRow, grouping: string, isOneLine?: boolean) {
  const [first, ...others] = nameTexts(row, grouping, true);
  const more = grouping === 'Date' && row.diary ? [translate(row.diary.dddesc)] : others;
  if (isOneLine) return [first, ...more].join(' ');
  return html`${first}<span class="reportNote">${more.join(' · ')}</span>`;
}

export const reportTimesheetTemplate = ({ grouping, groups, isOneLine }: Timesheet) =>
  reportTable<LineRow>(
    [
      { title: '', cell: (row) => name(row, grouping, isOneLine) },
      ...timeColumns.map((title, place) => ({
        title,
        className: 'figure',
        cell: (row: LineRow) => timeValues(row)[place],
      })),
    ],
    groups.map(([value, rows]) => ({ heading: grouping === 'None' ? undefined : groupTitle(value, grouping), rows })),
  );
