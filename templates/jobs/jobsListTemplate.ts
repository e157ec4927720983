import { html, nothing, type TemplateResult } from 'lit';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { type ListedJob, openJob } from '#forms/jobs/search/jobList';
import { clientName, jobSize, personName } from '#records/jobs/jobValues';
import { needsSync } from '#session/access/login';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/**
 * Returns the customer's name for the list, such as "Ada HALE". A customer without a title and a first name, such as a
 * company, isn't written in capitals.
 */
function nameOf(job: ListedJob): string {
  const { rtitle: title, rfirst: firstName, rlast: lastName } = job;
  return title || firstName ? clientName({ ...job, rlast: lastName.toUpperCase() }) : personName(job);
}

/** Returns the volume or weight of a job without decimals, or an empty text if it isn't known. */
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

/** Whether the job was last downloaded so long ago that it has to be downloaded again before the crew can open it. */
const isOutOfDate = ({ rsynctoken: syncToken }: ListedJob): boolean => needsSync(syncToken);

export const rowClass = (job: ListedJob): string => (isOutOfDate(job) ? 'jobRow jobOutOfDate' : 'jobRow');

/** Shows a job in a list: its number and customer, the towns of origin and destination, its type, status and size. */
export function row(job: ListedJob): TemplateResult {
  const { rnumber: jobNumber, rfsub: originTown, rtsub: destinationTown, rtype: type, rstatus: status } = job;
  return html`
    ${jobIcon()}
    <div>
      <b>${joinWithDashes(jobNumber, nameOf(job))}</b>
      <span class="sub">${joinWithDashes(originTown, destinationTown)}</span>
      <span class="sub">${joinWithDashes(type, status, sizeOf(job))}</span>
      ${isOutOfDate(job) ? html`<span class="state">${icon('sync')}${translate('Out of date')}</span>` : nothing}
    </div>`;
}

/** The button beside a job in the list, which opens the job. */
export const actions = (job: ListedJob) =>
  button({
    text: translate('Open %1', job.rnumber),
    icon: 'next',
    iconOnly: true,
    enabled: !isOutOfDate(job),
    run: () => openJob(job),
  });
