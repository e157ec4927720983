import { measures } from '#session/formats/measures';
import '#styles/work/reports.css';
import { html, nothing } from 'lit';
import type { MoveEnd } from '#core/summary/places';
import { mapOrFloorLabel } from '#core/summary/summarySettings';
import type { Job } from '#database/rows';
import { reportAddress } from '#forms/reports/build/addresses';
import { displayDate } from '#forms/reports/build/displayDate';
import type { Report as FullReport } from '#forms/reports/build/section';
import { isObjectConditionReport, type ReportSettings } from '#forms/reports/build/settings';
import { clientName, personName, staffName } from '#records/jobs/jobValues';
import { getBuffer } from '#session/codes';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';
import { varcheck } from '#values/varcheck';
import { type ReportField, reportFields } from './reportFields';

/** The PDF of a review has this block, too, but no complete report. */
type Report = Pick<FullReport, 'settings' | 'diary'>;

/** A temporary number, such as 999999, isn't printed, because nobody could find the job by it. */
function jobNumber({ rnumber: number, rsynctoken: syncToken }: Job) {
  const isTemporary = !syncToken && /^999\d{3}$/.test(number);
  return isTemporary ? '' : html`<data>${number}</data>`;
}

const surveyDate = ({ rsminspectioniso: isoDate, rsminspection: date }: Job, settings: ReportSettings) =>
  displayDate(settings, isoDate || date);

function shortJobBlock(job: Job, { diary, settings }: Report) {
  const { rsalesrep: salesperson } = job;
  return reportFields([
    ['Name', clientName(job)],
    ['Job', jobNumber(job)],
    ['Origin', reportAddress('f', job, diary).address],
    ['Destination', reportAddress('t', job, diary).address],
    ['Salesperson', staffName(salesperson)],
    ['Survey', surveyDate(job, settings)],
  ]);
}

function entryFields({ diary, settings }: Report): ReportField[] {
  if (!diary) return [];
  const { dddesc: service, dddateiso: date, ddcompletedby: completedBy } = diary;
  if (!isObjectConditionReport(settings)) return [['Service', translate(service)]];
  return [
    ['Date', displayDate(settings, date)],
    ['Time', html`<time>${measures.displayTime(dates.toShortTime())}</time>`],
    ['Completed By', completedBy],
  ];
}

function surveyFields(job: Job, { settings }: Report): (ReportField | false)[] {
  if (settings.rpname === 'JobSummary FA' || isObjectConditionReport(settings)) return [];
  const { rsalesrep: salesperson, rmanager: moveManager } = job;
  const namedStaff = settings.staffmovemgrsalesrep?.toLowerCase() || 'sales rep';
  const hasSalesperson = ['sales rep', 'both'].includes(namedStaff);
  const hasMoveManager = ['move manager', 'both'].includes(namedStaff);
  return [
    ['Surveyed', surveyDate(job, settings)],
    hasSalesperson && ['Salesperson', staffName(salesperson)],
    // Unlike `staffName`, this name is empty if the office has no such employee.
    hasMoveManager && ['Move Manager', getBuffer('Payemp', moveManager).record.cdesc],
  ];
}

function emailText(address: string) {
  const [name, domain] = address.split('@');
  return domain ? html`${name}@<wbr>${domain}` : address;
}

function placeBlock(end: MoveEnd, job: Job, { diary, settings }: Report) {
  const { address, access, isFromDiary } = reportAddress(end, job, diary);
  const isOrigin = end === 'f';
  const isJobSummary = /jobsummary/i.test(settings.rpname ?? '');
  const showsAccess = isOrigin || !isJobSummary;
  const { rname: originName, rmapref: originMap, remail: originEmail } = job;
  const { rtname: destinationName, rmapreft: destinationMap, rtemail: destinationEmail } = job;
  const allFields: (ReportField | false)[] = [
    ['Name', personName(job, isOrigin ? originName : destinationName)],
    ['Address', address],
    showsAccess && ['Access', access],
    [mapOrFloorLabel(), isOrigin ? originMap : destinationMap],
    ['Email', emailText(isOrigin ? originEmail : destinationEmail)],
    ['Contact', job[`r${end}phone`]],
    ['Mobile', job[`r${end}mobile`]],
  ];
  const onlyAddress: ReportField[] = [[isOrigin ? 'From' : 'To', address]];
  const showsComments = varcheck.match(settings.showorigindestcomments, 'yes');
  return html`
    <div>
      <h2 class="reportSection">${translate(isOrigin ? 'Origin Details' : 'Destination Details')}</h2>
      ${reportFields(isJobSummary && isFromDiary ? onlyAddress : allFields)}
      ${reportFields([showsComments && ['Comments', decodeNote(job[`r${end}comment`])]])}
    </div>`;
}

function notes({ rsmspecial: crewNotes, rsmcomments: internalNotes }: Job, { settings }: Report) {
  const showsCrewNotes = varcheck.match(settings.showcrewnotes, 'yes');
  const showsInternalNotes = varcheck.match(settings.showinternalnotes, 'yes');
  return reportFields([
    showsCrewNotes && ['Crew Notes', decodeNote(crewNotes)],
    showsInternalNotes && ['Internal Notes', decodeNote(internalNotes)],
  ]);
}

const placesAndNotes = (job: Job, report: Report) => html`
  <div class="reportColumns">${placeBlock('f', job, report)}${placeBlock('t', job, report)}</div>
  ${notes(job, report)}`;

const fullJobBlock = (job: Job, report: Report) => html`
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

/** Only the report "jobSummary" has the short block. "JobSummary" has the full one. */
export const reportJobTemplate = (job: Job, report: Report) =>
  html`${report.settings.rpname === 'jobSummary' ? shortJobBlock(job, report) : fullJobBlock(job, report)}`;
