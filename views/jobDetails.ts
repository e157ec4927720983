/*
 * Shows the details of the current job with its piece counts and the form's commands. The job is
 * read from current on each render.
 */
import { html } from 'lit';
import { page } from '#core/view/pages/page';
import { jobDetailsForm as form, jobCounts } from '#forms/jobs/details/jobDetailsForm';
import { current } from '#session/current';
import { jobDetailsTemplate } from '#templates/jobs/jobDetailsTemplate';

export default page(
  form,
  { title: 'Details', forceTitle: true, needsJob: true },
  () => html`
    <div id="jobDetailsDiv">
      ${jobDetailsTemplate({ removal: current.removal, pieces: jobCounts.pieces, commands: form.commands })}
    </div>`,
);
