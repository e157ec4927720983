import { html } from 'lit';
import { buttonGroup, toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { jobsForm as form } from '#forms/jobs/search/jobsForm';
import * as jobsListTemplate from '#templates/jobs/jobsListTemplate';
import { firstPageNote } from '#templates/jobs/listNotes';
import '#styles/work/jobs.css';

const noJobs = ['No Records', 'No Jobs match the current search criteria'] as const;

export default page(
  form,
  { title: 'Job Search', forceTitle: true },
  () => html`
    <div id="searchGroup" class="jobSearchBar">${buttonGroup(form.ranges)}${toolbar(form.commands)}</div>
    ${list('searchList', { rows: form.jobs, template: jobsListTemplate, onTap: form.open, searchable: true, emptyText: noJobs, blockSize: 8, initialRows: 8 })}
    ${firstPageNote(form.jobs)}`,
);
