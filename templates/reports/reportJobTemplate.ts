import { measures } from '#session/formats/measures';
import '#styles/work/reports.css';
import { html, nothing } from 'lit';
import type { MoveEnd } from '#core/summary/places';
import { mapOrFloorLabel } from '#core/summary/summarySettings';
import type { Removal } from '#database/rows';
import { reportAddress } from '#forms/reports/build/addresses';
import { displayDate } from '#forms/reports/build/displayDate';
import type { Report as FullReport } from '#forms/reports/build/section';
import { isObjectConditionReport } from '#forms/reports/build/settings';
import { clientName, personName, staffName } from '#records/jobs/jobValues';
import { getBuffer } from '#session/codes';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';
import { varcheck } from '#values/varcheck';
import { type ReportField, reportFields } from './reportFields';

/** The part of a report that is needed here. The PDF of a review has this block, too, but no complete report. */
type Report = Pick<FullReport, 'settings' | 'diary'>;

/**
 * The number of a job. A job that was created on this device has a temporary number from 999999 downwards until the
 * office gives it another one. It isn't printed, because nobody could find the job by it later.
 */
const jobNumber = ({ rnumber, rsynctoken }: Removal) =>
  !rsynctoken && /^999\d{3}$/.test(rnumber) ? '' : html`<data>${rnumber}</data>`;

/** The block for a short job summary. It only has the most important fields. */
const shortJobBlock = (job: Removal, { diary, settings }: Report) =>
  reportFields([
    ['Name', clientName(job)],
    ['Job', jobNumber(job)],
    ['Origin', reportAddress('f', job, diary).address],
    ['Destination', reportAddress('t', job, diary).address],
    ['Salesperson', staffName(job.rsalesrep)],
    ['Survey', displayDate(settings, job.rsminspectioniso || job.rsminspection)],
  ]);

/** The fields about the diary entry. The condition report of an object says when it was made and by whom. */
function entryFields({ diary, settings }: Report): ReportField[] {
  if (!diary) return [];
  if (!isObjectConditionReport(settings)) return [['Service', translate(diary.dddesc)]];
  return [
    ['Date', displayDate(settings, diary.dddateiso)],
    ['Time', html`<time>${measures.displayTime(dates.toShortTime())}</time>`],
    ['Completed By', diary.ddcompletedby],
  ];
}

/**
 * The fields about the survey. The parameter "staffmovemgrsalesrep" names who is printed: "sales rep", "move manager"
 * or "both".
 */
function surveyFields(job: Removal, { settings }: Report): (ReportField | false)[] {
  if (settings.rpname === 'JobSummary FA' || isObjectConditionReport(settings)) return [];
  const printedStaff = settings.staffmovemgrsalesrep?.toLowerCase() || 'sales rep';
  return [
    ['Surveyed', displayDate(settings, job.rsminspectioniso || job.rsminspection)],
    ['sales rep', 'both'].includes(printedStaff) && ['Salesperson', staffName(job.rsalesrep)],
    ['move manager', 'both'].includes(printedStaff) && ['Move Manager', getBuffer('Payemp', job.rmanager).record.cdesc],
  ];
}

/** An e-mail address that breaks after the "@" if the line is too narrow, and not before its last letter. */
function emailText(address: string) {
  const [name, domain] = address.split('@');
  return domain ? html`${name}@<wbr>${domain}` : address;
}

/**
 * The address, contact and comments at the origin ("f") or at the destination ("t"). A job summary prints fewer fields.
 */
function placeBlock(end: MoveEnd, job: Removal, { diary, settings }: Report) {
  const { address, access, isFromDiary } = reportAddress(end, job, diary);
  const isOrigin = end === 'f';
  const isSummary = /jobsummary/i.test(settings.rpname ?? '');
  const allFields: (ReportField | false)[] = [
    ['Name', personName(job, isOrigin ? job.rname : job.rtname)],
    ['Address', address],
    (isOrigin || !isSummary) && ['Access', access],
    [mapOrFloorLabel(), isOrigin ? job.rmapref : job.rmapreft],
    ['Email', emailText(isOrigin ? job.remail : job.rtemail)],
    ['Contact', job[`r${end}phone`]],
    ['Mobile', job[`r${end}mobile`]],
  ];
  const hasComments = varcheck.match(settings.showorigindestcomments, 'yes');
  return html`
    <div>
      <h2 class="reportSection">${translate(isOrigin ? 'Origin Details' : 'Destination Details')}</h2>
      ${reportFields(isSummary && isFromDiary ? [[isOrigin ? 'From' : 'To', address]] : allFields)}
      ${reportFields([hasComments && ['Comments', decodeNote(job[`r${end}comment`])]])}
    </div>`;
}

/** The origin and the destination, and the notes for which the parameters of the report ask. */
const placesAndNotes = (job: Removal, report: Report) => html`
  <div class="reportColumns">${placeBlock('f', job, report)}${placeBlock('t', job, report)}</div>
  ${reportFields([
    varcheck.match(report.settings.showcrewnotes, 'yes') && ['Crew Notes', decodeNote(job.rsmspecial)],
    varcheck.match(report.settings.showinternalnotes, 'yes') && ['Internal Notes', decodeNote(job.rsmcomments)],
  ])}`;

/** The block for all other reports. The condition report of an object leaves out the addresses. */
const fullJobBlock = (job: Removal, report: Report) => html`
  <div class="reportColumns">
    <div>
      ${reportFields([
        ['Name', clientName(job)],
        ['Job', jobNumber(job)],
        ['File', job.rfile],
        ['Order', job.rorder],
      ])}
    </div>
    <div>${reportFields([...entryFields(report), ...surveyFields(job, report)])}</div>
  </div>
  ${isObjectConditionReport(report.settings) ? nothing : placesAndNotes(job, report)}`;

/** The block of a report that says whose move it is, and from where to where it goes. */
export const reportJobTemplate = (job: Removal, report: Report) =>
  html`${report.settings.rpname === 'jobSummary' ? shortJobBlock(job, report) : fullJobBlock(job, report)}`;
