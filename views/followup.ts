/*
 * Lists the jobs that wait for a customer's decision, using the same row template as the job
 * lists. The note at the end is given the same form.jobs as the list, so both speak of the same
 * rows.
 */
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { followupForm as form } from '#forms/jobs/search/followupForm';
import * as jobsListTemplate from '#templates/jobs/jobsListTemplate';
import { firstPageNote } from '#templates/jobs/listNotes';
import '#styles/work/jobs.css';

export default page(
  form,
  { title: 'Sales Followup', forceTitle: true },
  () => html`
    ${toolbar(form.commands)}
    ${list('followupList', {
      rows: form.jobs,
      template: jobsListTemplate,
      onTap: form.select,
      searchable: true,
      emptyText: 'No job is waiting for a decision.',
    })}
    ${firstPageNote(form.jobs)}`,
);
