import { html, nothing, type TemplateResult } from 'lit';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { type ListedJob, openJob } from '#forms/jobs/search/jobList';
import { clientName, jobSize, personName } from '#records/jobs/jobValues';
import { needsSync } from '#session/access/login';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/** The name of the customer, for example "Ada HALE". */
const nameOf = (job: ListedJob): string =>
  job.rtitle || job.rfirst ? clientName({ ...job, rlast: job.rlast.toUpperCase() }) : personName(job);

function sizeOf(job: ListedJob): string {
  const size = Math.round(Number(jobSize(job)));
  return size ? String(size) : '';
}

/** The icon in front of a job. The office can choose its style, or leave it out. */
function jobIcon() {
  const style = getSetting('ListViewIconStyle').value || 'Circles';
  return style === 'Filled' || style === 'Circles'
    ? html`<span class="jobIcon ${style}">${icon('organize')}</span>`
    : nothing;
}

export const rowClass = (job: ListedJob): string => (needsSync(job.rsynctoken) ? 'jobRow jobOutOfDate' : 'jobRow');

/** A job in the list: number and name, origin and destination, type, status and volume. */
export const row = (job: ListedJob): TemplateResult => html`
  ${jobIcon()}
  <div>
    <b>${joinWithDashes(job.rnumber, nameOf(job))}</b>
    <span class="sub">${joinWithDashes(job.rfsub, job.rtsub)}</span>
    <span class="sub">${joinWithDashes(job.rtype, job.rstatus, sizeOf(job))}</span>
    ${needsSync(job.rsynctoken) ? html`<span class="state">${icon('sync')}${translate('Out of date')}</span>` : nothing}
  </div>`;

export const actions = (job: ListedJob) =>
  button({
    text: translate('Open %1', job.rnumber),
    icon: 'next',
    iconOnly: true,
    enabled: !needsSync(job.rsynctoken),
    run: () => openJob(job),
  });
