import { html } from 'lit';
import { page } from '#core/view/pages/page';
import { jobCounts } from '#forms/jobs/details/jobDetailsForm';
import { jobSummaryForm as form } from '#forms/jobs/details/jobSummaryForm';
import { current } from '#session/current';
import { jobDetailsTemplate } from '#templates/jobs/jobDetailsTemplate';
import { summarySections } from '#templates/summary/summarySections';

/** The details of the current job and of the current diary entry, if there is one. */
const jobSection = ({ removal: job, diary: entry } = current) =>
  jobDetailsTemplate({ removal: job, diary: entry.tableID ? entry : undefined, pieces: jobCounts.pieces });

/**
 * The page that shows everything that is known about a job. Its title is that of the menu entry from which the user
 * came, unless the address contains "forcetitle".
 */
export default page(
  form,
  { title: 'Summary', forceTitle: ({ forcetitle }) => !!forcetitle, needsJob: true },
  () => html`
    <div id="jobSummaryAll">
      <div id="jobSummaryDiv">${jobSection()}</div>
      ${summarySections(form.summary, 'jobSummary')}
    </div>`,
);
