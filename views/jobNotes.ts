/*
 * Shows the notes of the current job below the form's commands. The job is read at render time, so
 * the page follows a change of current.removal.
 */
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { page } from '#core/view/pages/page';
import { jobNotesForm as form } from '#forms/jobs/details/jobNotesForm';
import { current } from '#session/current';
import { jobNotesTemplate } from '#templates/jobs/jobNotesTemplate';
import '#styles/work/jobs.css';

export default page(
  form,
  { title: 'Notes', forceTitle: true, needsJob: true },
  () => html`${toolbar(form.commands)}<div id="jobNotesDiv" class="jobPair">${jobNotesTemplate(current.removal)}</div>`,
);
