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

/** The part of a report that is needed here. The PDF of a review has this block, too, but no complete report. */
type Report = Pick<FullReport, 'settings' | 'diary'>;

/**
 * The number of a job in a report. A job that was created on this device has a temporary number, such as 999999, until
 * the server gives it the final number. The temporary number isn't printed, because nobody could find the job by it.
 */
function jobNumber({ rnumber: number, rsynctoken: syncToken }: Job) {
  const isTemporary = !syncToken && /^999\d{3}$/.test(number);
  return isTemporary ? '' : html`<data>${number}</data>`;
}

/** Returns the day of a job's survey, in the date format of the report. */
const surveyDate = ({ rsminspectioniso: isoDate, rsminspection: date }: Job, settings: ReportSettings) =>
  displayDate(settings, isoDate || date);

/**
 * Draws the block about the job in a short job summary, which only has the most important fields. "f" (from) and "t"
 * (to) stand for the ends of the move.
 */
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

/**
 * Returns the fields about the diary entry of a report. A report about the condition of a work of art says when and by
 * whom it was made. Other reports only name the service, such as "Pack and uplift".
 */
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

/**
 * Returns the fields about the survey of a job. The report's parameter "staffmovemgrsalesrep" says who is named: "sales
 * rep", "move manager" or "both". Reports about works of art don't have these fields.
 */
function surveyFields(job: Job, { settings }: Report): (ReportField | false)[] {
  if (settings.rpname === 'JobSummary FA' || isObjectConditionReport(settings)) return [];
  const { rsalesrep: salesperson, rmanager: moveManager } = job;
  const namedStaff = settings.staffmovemgrsalesrep?.toLowerCase() || 'sales rep';
  const hasSalesperson = ['sales rep', 'both'].includes(namedStaff);
  const hasMoveManager = ['move manager', 'both'].includes(namedStaff);
  return [
    ['Surveyed', surveyDate(job, settings)],
    hasSalesperson && ['Salesperson', staffName(salesperson)],
    // The name of this employee ("Payemp"). Unlike `staffName`, it is empty if the office has no such person.
    hasMoveManager && ['Move Manager', getBuffer('Payemp', moveManager).record.cdesc],
  ];
}

/** Draws an e-mail address that is only split after the "@" if the line is too narrow. */
function emailText(address: string) {
  const [name, domain] = address.split('@');
  return domain ? html`${name}@<wbr>${domain}` : address;
}

/**
 * Draws the address, the contact and the comments at the origin ("f") or the destination ("t") of a move. If a diary
 * entry has its own address, a job summary only prints this address. `access` says how to get into the building.
 */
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

/** Draws the notes on a job, if the parameters of the report ask for them. */
function notes({ rsmspecial: crewNotes, rsmcomments: internalNotes }: Job, { settings }: Report) {
  const showsCrewNotes = varcheck.match(settings.showcrewnotes, 'yes');
  const showsInternalNotes = varcheck.match(settings.showinternalnotes, 'yes');
  return reportFields([
    showsCrewNotes && ['Crew Notes', decodeNote(crewNotes)],
    showsInternalNotes && ['Internal Notes', decodeNote(internalNotes)],
  ]);
}

/** Draws the origin ("f") and the destination ("t") of the move, and the notes on the job. */
const placesAndNotes = (job: Job, report: Report) => html`
  <div class="reportColumns">${placeBlock('f', job, report)}${placeBlock('t', job, report)}</div>
  ${notes(job, report)}`;

/**
 * Draws the block about the job in all reports except the short job summary. A report about the condition of a work of
 * art has no addresses and notes.
 */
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

/** Draws the block about the job at the top of a report: the client, the numbers, the staff and the addresses. */
export const reportJobTemplate = (job: Job, report: Report) =>
  html`${report.settings.rpname === 'jobSummary' ? shortJobBlock(job, report) : fullJobBlock(job, report)}`;
