/*
 * Lists the timesheet records below the form's commands and passes a tapped one to
 * `timesheetForm.select`.
 */
import '#styles/work/timesheet.css';
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { timesheetForm } from '#forms/timesheet/timesheetForm';
import { timesheetRows, timesheetState } from '#forms/timesheet/timesheetList';
import { timesheetListTemplate } from '#templates/timesheet/timesheetListTemplate';

/**
 * Created once with the shared state object, so later changes must be made inside that object.
 */
const template = timesheetListTemplate(timesheetState);

/**
 * For `forcetitle`, the presence of the parameter is enough, even without a value. `isJob` must be
 * exactly 'true'.
 */
export default page(
  timesheetForm,
  { title: 'Timesheet', forceTitle: (params) => 'forcetitle' in params, needsJob: ({ isJob }) => isJob === 'true' },
  () => html`
    ${toolbar(timesheetForm.commands)}
    ${list('timesheetList', {
      rows: timesheetRows,
      template,
      onTap: timesheetForm.select,
      className: 'fixedHeaders',
      emptyText: ['No Records', 'No Timesheet Records match the current search criteria'],
    })}`,
);
