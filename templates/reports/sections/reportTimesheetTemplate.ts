import { html } from 'lit';
import type { Group } from '#forms/reports/sections/common';
import type { Grouping, LineRow } from '#forms/timesheet/lines';
import { groupTitle, nameCells, timeCells, timeColumns } from '#templates/timesheet/timesheetListTemplate';
import { reportTable } from './reportTable';

export interface Timesheet {
  grouping: Grouping | 'None';
  groups: Group<LineRow>[];
}

function name(row: LineRow, grouping: string) {
  const [first, ...more] = nameCells(row, grouping, true);
  return html`${first}<span class="reportNote">${more.join(' · ')}</span>`;
}

export const reportTimesheetTemplate = ({ grouping, groups }: Timesheet) =>
  reportTable<LineRow>(
    [
      { title: '', cell: (row) => name(row, grouping) },
      ...timeColumns.map((title, place) => ({ title, look: 'figure', cell: (row: LineRow) => timeCells(row)[place] })),
    ],
    groups.map(([value, rows]) => ({ heading: grouping === 'None' ? undefined : groupTitle(value, grouping), rows })),
  );
