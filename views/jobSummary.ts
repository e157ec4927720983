/*
 * Shows the current job, with its diary entry if there is one, above the summary sections of the
 * form.
 */
import { html } from 'lit';
import { page } from '#core/view/pages/page';
import { jobCounts } from '#forms/jobs/details/jobDetailsForm';
import { jobSummaryForm as form } from '#forms/jobs/details/jobSummaryForm';
import { current } from '#session/current';
import { jobDetailsTemplate } from '#templates/jobs/jobDetailsTemplate';
import { summarySections } from '#templates/summary/summarySections';

/**
 * The default is read at each call, so the section follows the current job. An entry without
 * tableID counts as none and is passed as undefined.
 */
const jobSection = ({ removal: job, diary: entry } = current) =>
  jobDetailsTemplate({ removal: job, diary: entry.tableID ? entry : undefined, pieces: jobCounts.pieces });

export default page(
  form,
  { title: 'Summary', forceTitle: ({ forcetitle }) => !!forcetitle, needsJob: true },
  () => html`
    <div id="jobSummaryAll">
      <div id="jobSummaryDiv">${jobSection()}</div>
      ${summarySections(form.summary, 'jobSummary')}
    </div>`,
);
