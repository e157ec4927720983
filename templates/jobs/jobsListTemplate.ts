/*
 * Provides the rows of a job list: the look, the content and the button that opens a job.
 * `isOutOfDate` ties the three together, so a job that needs a sync gets its own row class, an
 * "Out of date" mark and a disabled button at the same time.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { type ListedJob, openJob } from '#forms/jobs/search/jobList';
import { clientName, jobSize, personName } from '#records/jobs/jobValues';
import { needsSync } from '#session/access/login';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/** Returns a name such as "Ada HALE". A company has neither a title nor a first name, and isn't written in capitals. */
function nameOf(job: ListedJob): string {
  // The last name is put in capitals on a copy, so the listed job itself keeps its spelling.
  const { rtitle: title, rfirst: firstName, rlast: lastName } = job;
  return title || firstName ? clientName({ ...job, rlast: lastName.toUpperCase() }) : personName(job);
}

/**
 * A size of 12.6 is shown as "13". Sizes that round to zero, and those that aren't numbers, give
 * an empty string.
 */
function sizeOf(job: ListedJob): string {
  const size = Math.round(Number(jobSize(job)));
  return size ? String(size) : '';
}

/**
 * A blank setting counts as "Circles". Any style other than the two named here leaves the icon
 * out.
 */
function jobIcon() {
  const style = getSetting('ListViewIconStyle').value || 'Circles';
  return style === 'Filled' || style === 'Circles'
    ? html`<span class="jobIcon ${style}">${icon('organize')}</span>`
    : nothing;
}

/**
 * Keep this the single test of staleness. If the row and its button used different ones, a job
 * marked as out of date could still be opened from here.
 */
const isOutOfDate = ({ rsynctoken: syncToken }: ListedJob): boolean => needsSync(syncToken);

export const rowClass = (job: ListedJob): string => (isOutOfDate(job) ? 'jobRow jobOutOfDate' : 'jobRow');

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

export const actions = (job: ListedJob) =>
  button({
    text: translate('Open %1', job.rnumber),
    icon: 'next',
    iconOnly: true,
    enabled: !isOutOfDate(job),
    run: () => openJob(job),
  });
