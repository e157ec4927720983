import { measures } from '#session/formats/measures';
import '#styles/work/reports.css';
import { html, nothing } from 'lit';
import type { MoveEnd } from '#core/summary/places';
import { mapLabel } from '#core/summary/summarySettings';
import type { Removal } from '#database/rows';
import { reportAddress } from '#forms/reports/build/addresses';
import { displayDate } from '#forms/reports/build/displayDate';
import type { Report as Whole } from '#forms/reports/build/section';
import { isObjectConditionReport } from '#forms/reports/build/settings';
import { clientName, personName, staffName } from '#records/jobs/jobValues';
import { getBuffer } from '#session/codes';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';
import { varcheck } from '#values/varcheck';
import { type ReportField, reportFields } from './reportFields';

/** A review's PDF has this block too, and knows no more of a report than this. */
type Report = Pick<Whole, 'settings' | 'diary'>;

/** A job made on the device counts down from 999999 until the office has it: nobody could find it by that later. */
const printedNumber = ({ rnumber, rsynctoken }: Removal) =>
  !rsynctoken && /^999\d{3}$/.test(rnumber) ? '' : html`<data>${rnumber}</data>`;

const compact = (job: Removal, { diary, settings }: Report) =>
  reportFields([
    ['Name', clientName(job)],
    ['Job', printedNumber(job)],
    ['Origin', reportAddress('f', job, diary).address],
    ['Destination', reportAddress('t', job, diary).address],
    ['Salesperson', staffName(job.rsalesrep)],
    ['Survey', displayDate(settings, job.rsminspectioniso || job.rsminspection)],
  ]);

function visit(report: Report): ReportField[] {
  const { diary, settings } = report;
  if (!diary) return [];
  if (!isObjectConditionReport(settings)) return [['Service', translate(diary.dddesc)]];
  return [
    ['Date', displayDate(settings, diary.dddateiso)],
    ['Time', html`<time>${measures.displayTime(dates.toShortTime())}</time>`],
    ['Completed By', diary.ddcompletedby],
  ];
}

function survey(job: Removal, report: Report): (ReportField | false)[] {
  const { settings } = report;
  if (settings.rpname === 'JobSummary FA' || isObjectConditionReport(settings)) return [];
  const staff = settings.staffmovemgrsalesrep?.toLowerCase() || 'sales rep';
  return [
    ['Surveyed', displayDate(settings, job.rsminspectioniso || job.rsminspection)],
    ['sales rep', 'both'].includes(staff) && ['Salesperson', staffName(job.rsalesrep)],
    ['move manager', 'both'].includes(staff) && ['Move Manager', getBuffer('Payemp', job.rmanager).record.cdesc],
  ];
}

/** On a narrow paper it breaks behind the "@", not before its last letter. */
function emailText(address: string) {
  const [name, domain] = address.split('@');
  return domain ? html`${name}@<wbr>${domain}` : address;
}

function place(end: MoveEnd, job: Removal, { diary, settings }: Report) {
  const { address, access, isFromDiary } = reportAddress(end, job, diary);
  const isOrigin = end === 'f';
  const isSummary = /jobsummary/i.test(settings.rpname ?? '');
  const details: (ReportField | false)[] = [
    ['Name', personName(job, isOrigin ? job.rname : job.rtname)],
    ['Address', address],
    (isOrigin || !isSummary) && ['Access', access],
    [mapLabel(), isOrigin ? job.rmapref : job.rmapreft],
    ['Email', emailText(isOrigin ? job.remail : job.rtemail)],
    ['Contact', job[`r${end}phone`]],
    ['Mobile', job[`r${end}mobile`]],
  ];
  return html`
    <div>
      <h2 class="reportSection">${translate(isOrigin ? 'Origin Details' : 'Destination Details')}</h2>
      ${reportFields(isSummary && isFromDiary ? [[isOrigin ? 'From' : 'To', address]] : details)}
      ${reportFields([varcheck.match(settings.showorigindestcomments, 'yes') && ['Comments', decodeNote(job[`r${end}comment`])]])}
    </div>`;
}

const places = (job: Removal, report: Report) => html`
  <div class="reportColumns">${place('f', job, report)}${place('t', job, report)}</div>
  ${reportFields([
    varcheck.match(report.settings.showcrewnotes, 'yes') && ['Crew Notes', decodeNote(job.rsmspecial)],
    varcheck.match(report.settings.showinternalnotes, 'yes') && ['Internal Notes', decodeNote(job.rsmcomments)],
  ])}`;

const full = (job: Removal, report: Report) => html`
  <div class="reportColumns">
    <div>
      ${reportFields([
        ['Name', clientName(job)],
        ['Job', printedNumber(job)],
        ['File', job.rfile],
        ['Order', job.rorder],
      ])}
    </div>
    <div>${reportFields([...visit(report), ...survey(job, report)])}</div>
  </div>
  ${isObjectConditionReport(report.settings) ? nothing : places(job, report)}`;

/** Whose move it is, from where and to where. */
export const reportJobTemplate = (job: Removal, report: Report) =>
  html`${report.settings.rpname === 'jobSummary' ? compact(job, report) : full(job, report)}`;
